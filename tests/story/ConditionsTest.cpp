/*
 * Checks which answers, slides and layers the conditions of a story let through. The first tests
 * compare points directly and then ask IsAlwaysOneOpen whether a set of ways leaves some reader
 * without one. The layer tests read a JSON tree, build groups from it and list what
 * GetValidLayerModels keeps. LayersTest reports the worn items itself, so a test can change them,
 * the points or the current story and look at the same tree again.
 */
#include "story/model/Choices.h"
#include "story/model/IsAlwaysOneOpen.h"
#include "story/model/LayerSelection.h"
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

// Which of 4, 5 and 6 points pass against a threshold of 5: "-xx" means 5 and 6.
template <class Condition>
std::string PassingPoints(const Condition& condition)
{
    std::string passing;
    for (const int points : {4, 5, 6})
        passing += condition.IsPassCondition(points) ? 'x' : '-';
    return passing;
}

TEST(ConditionsTest, ComparePointsWithTheThreshold)
{
    struct Case
    {
        const char* word;
        const char* passing;
        const char* passingOnSlide; // an edge without a word means less than...
        const char* passingGreater; // ...or, marked as greater, at least
    };
    // The words of the last two rows are unknown, as case counts. The slide's condition then falls
    // back on isGreater: with a threshold of 5 it passes 4, or 5 and 6 when marked. The other
    // conditions pass nobody.
    for (const auto& [word, passing, onSlide, greater] : {Case{"gt", "--x", "--x", "--x"}, {"lt", "x--", "x--", "x--"},
             {"ge", "-xx", "-xx", "-xx"}, {"le", "xx-", "xx-", "xx-"}, {"eq", "-x-", "-x-", "-x-"},
             {"neq", "x-x", "x-x", "x-x"}, {"", "---", "x--", "-xx"}, {"GT", "---", "x--", "-xx"}})
    {
        SCOPED_TRACE(word);
        EXPECT_EQ(PassingPoints(ConditionModel({.operation = word, .points = 5})), passing);
        EXPECT_EQ(PassingPoints(SlideOtherStoryConditionModel({.operation = word, .points = 5})), passing);
        EXPECT_EQ(PassingPoints(ChoiceConditionModel({.points = 5, .operation = word})), passing);
        EXPECT_EQ(PassingPoints(SlideConditionModel({.operation = word, .points = 5})), onSlide);
        EXPECT_EQ(PassingPoints(SlideConditionModel({.isGreater = true, .operation = word, .points = 5})), greater);
    }
    // Without a threshold ge passes nobody and neq everybody. It is not taken as 0, since 4 would
    // then pass ge.
    EXPECT_EQ(PassingPoints(ChoiceConditionModel({.operation = "ge"})), "---");
    EXPECT_EQ(PassingPoints(ChoiceConditionModel({.operation = "neq"})), "xxx");
}

TEST(ConditionsTest, EqualPointsOfTwoCharactersOnlyPassWhenMarkedAsGreater)
{
    for (const bool isGreater : {true, false}) {
        const SlideConditionTwoRelationsModel condition({.isGreater = isGreater});
        EXPECT_TRUE(condition.IsPassCondition(6, 5));
        // Six against five passes without the mark as well; the mark only decides the tie.
        EXPECT_EQ(condition.IsPassCondition(5, 5), isGreater);
        EXPECT_FALSE(condition.IsPassCondition(4, 5));
    }
}

TEST(ConditionsTest, SomeWaysLeaveNobodyBehind)
{
    // Points are whole numbers, so less, between and more cover everything below 3, 3 to 5, and 6
    // upwards without a gap. In the same way first and second cover all pairs, as a tie falls to
    // second.
    const QString less = R"({"charId": 7, "operation": "lt", "points": 3})",
                  more = R"({"charId": 7, "operation": "ge", "points": 6})",
                  between =
                      R"({"charId": 7, "operation": "ge", "points": 3}, {"charId": 7, "operation": "lt", "points": 6})",
                  first = R"({"charId": 7, "operation": "gt", "charId_two": 8})",
                  second = R"({"charId": 8, "operation": "ge", "charId_two": 7})", red = R"({"costumes": [1]})";
    struct Case
    {
        QStringList Points, People; // the conditions of each way
        bool IsOneOpen;
    };
    // The points of the third case leave out 3 to 5, but the comparison of people catches those
    // readers. A costume may not be worn, so red closes no gap here.
    const std::vector<Case> cases{
        {{less, between, more}, {}, true},
        {{less, more}, {}, false},
        {{less, more}, {first, second}, true},
        {{}, {first, R"({"charId": 8, "operation": "gt", "charId_two": 7})"}, false}, // who has the same?
        {{red, between, more}, {}, false},
        {{red, less, between, more}, {}, true},
    };
    for (const auto& [points, people, isOneOpen] : cases) {
        QStringList ways;
        for (const auto& conditions : points)
            ways += R"({"id": 1, "conditions": [)" + conditions + "]}";
        for (const auto& conditions : people)
            ways += R"({"id": 1, "character_conditions": [)" + conditions + "]}";
        // Children and answers are read from the same text, since both models have to judge the
        // ways alike.
        const QByteArray json = '[' + ways.join(',').toUtf8() + ']';
        const auto childs = Json::Read<std::vector<ChildDto>>(json).value();
        EXPECT_EQ(IsAlwaysOneOpen(std::vector<ChildModel>(childs.begin(), childs.end())), isOneOpen) << json.data();
        if (json.contains("costumes"))
            continue;
        std::vector<ChoiceModel> choices;
        const auto answers = Json::Read<std::vector<ChoiceDto>>(json).value();
        std::ranges::transform(answers, std::back_inserter(choices), [](auto& one) { return ChoiceModel(one, 0); });
        EXPECT_EQ(IsAlwaysOneOpen(choices), isOneOpen) << json.data();
    }
}

// A tree as the content server sends it; every layer is named by its depth.
struct LayersTest : StoryRulesTest, IMainCharacterWornItems
{
    std::map<WornItemKind, int> worn;
    std::optional<int> GetFromSaveOrDefault(WornItemKind kind, bool) const override
    {
        return worn.contains(kind) ? std::optional(worn.at(kind)) : std::nullopt;
    }
    std::vector<int> Visible(const char* tree)
    {
        std::vector<SlideLayerModelPtr> all;
        const auto groups =
            SlideNodesDtoExtensions::BuildFromNodes(*Json::Read<std::vector<SlideNodeDto>>(QByteArray(tree)), all);
        std::vector<int> depths;
        // The story is looked up at each call and must be set, so a test may replace it between
        // two calls.
        const LayerConditionsContext context{relations, this, nullptr, *open.currentStoryModel, 10};
        for (const auto& layer : SlideGroupModelExtensions::GetValidLayerModels(groups, context))
            depths.push_back(layer->Z);
        return depths;
    }
};

TEST_F(LayersTest, FallBackOnMarkedSiblingsOnlyWhenNobodyElsePasses)
{
    // Layer 2 passes at first, while 111 has no points. At one point it fails, and its marked
    // sibling 1 steps in although its own condition asks for 9. Layer 0 stands in another group
    // and does not count as a sibling; 77, a group deeper, is not shown.
    const auto lamps = R"([{"type": 1, "nodes": [
        {"type": 3, "z": 2, "conditions": [{"charId": 111, "operation": "eq", "points": 0}]},
        {"type": 3, "z": 1, "other_conditions_off": true, "conditions": [{"charId": 111, "operation": "eq", "points": 9}]},
        {"type": 1, "nodes": [{"type": 3, "z": 0}, {"type": 1, "nodes": [{"type": 3, "z": 77}]}]}]}])";
    EXPECT_THAT(Visible(lamps), ElementsAre(0, 2));
    SetPoints(111, 1);
    EXPECT_THAT(Visible(lamps), ElementsAre(0, 1));
}

TEST_F(LayersTest, LookAtWhatIsWornWhereTheStoryHasSuchItems)
{
    const auto tree = R"([{"type": 1, "nodes": [
        {"type": 3, "z": 1, "main_wardrobe_condition": {"costumes": [5, 6]}},
        {"type": 3, "z": 2, "main_wardrobe_condition": {"accessories": [9]}},
        {"type": 3, "z": 3, "main_wardrobe_condition": {"favourite_id": 4}}]}])";
    // Nothing is worn, so the costume layer is hidden. The story does not support accessories yet,
    // so layer 2 passes without 9 being worn.
    EXPECT_THAT(Visible(tree), ElementsAre(2, 3));
    worn = {{WornItemKind::Costume, 6}, {WornItemKind::Accessory, 8}};
    EXPECT_THAT(Visible(tree), ElementsAre(1, 2, 3));
    const auto withAccessories = MakeStory(1);
    withAccessories->supportsAccessories = true;
    open.currentStoryModel = withAccessories;
    // Accessory 8 is worn and 9 is asked for, which counts now.
    EXPECT_THAT(Visible(tree), ElementsAre(1, 3));
}

TEST(LayerTreeTest, ListsTheLayersBelowALayerWithoutShowingThem)
{
    const auto tree = R"([{"type": 1, "nodes": [
        {"type": 3, "name": "second", "order": 2, "nodes": [{"type": 3, "name": "below"}]},
        {"type": 3, "name": "first", "order": 1, "spine_data": {"speed": 2000}}]}, {"type": 3, "name": "root"}])";
    std::vector<SlideLayerModelPtr> all;
    const auto groups =
        SlideNodesDtoExtensions::BuildFromNodes(*Json::Read<std::vector<SlideNodeDto>>(QByteArray(tree)), all);
    std::vector<QString> names;
    for (const auto& layer : all)
        names.push_back(layer->Name);
    // Siblings go by their order, not by their place in the text, and what lies below a layer is
    // listed before it. The group itself keeps only first and second.
    EXPECT_THAT(names, ElementsAre("first", "below", "second", "root"));
    ASSERT_EQ(groups.size(), 1);
    ASSERT_EQ(groups[0].Layers.size(), 2);
    EXPECT_EQ(groups[0].Layers[0], all[0]);
    EXPECT_EQ(groups[0].Layers[0]->SpineSettings->GetTimeScale(), 10);
}

} // namespace
