/*
 * Two services are tested without the game around them: one picks the slide that follows, the
 * other offers answers, prices them and runs their clock. Slides are written as JSON and go
 * through SlideDto, so the field names and defaults of the content are tested along with the
 * rules. The fixtures stand in for what the services ask: NavigationTest tells what somebody wears
 * at the beginning, and ChoicesTest tells what has been bought. Points and worn things are set on
 * the shared state of StoryRulesTest, and the same slide is then asked about again.
 */
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/model/KeepFirstAnswers.h"
#include "tests/story/FakePurchases.h"
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

SlideModel ReadSlide(const char* json)
{
    // The result of the parse is dereferenced unchecked, so the text has to be valid JSON.
    return SlideModel(*Json::Read<SlideDto>(QByteArray(json)));
}

struct NavigationTest : StoryRulesTest, IMainCharacterWornItems, INonMainCharactersWornItems
{
    NavigationSlidesService navigation;
    std::map<std::pair<int, WornItemKind>, int> first; // in which somebody begins; 0 is the hero
    // The fixture is passed twice at the end, once for each of the two interfaces that it
    // implements.
    NavigationTest() { navigation.Construct(open, slotsService, slotsService, relations, this, this); }
    std::optional<int> GetFromSaveOrDefault(WornItemKind kind, bool) const override
    {
        // The hero is looked up as number 0 in the same map, and the flag makes no difference
        // here.
        return GetFromSaveOrDefault(0, kind);
    }
    std::optional<int> GetFromSaveOrDefault(int who, WornItemKind kind) const override
    {
        const auto found = first.find({who, kind});
        // Without an entry the answer is nullopt, which differs from an entry of 0.
        return found == first.end() ? std::nullopt : std::optional(found->second);
    }
    // The id of the slide that follows, 0 for none.
    int Next(const char* childs)
    {
        // Only the edges matter to these tests, so the rest of the slide is left to its defaults.
        const auto slide = ReadSlide((R"({"childs": )" + std::string(childs) + "}").c_str());
        const auto* next = navigation.CalcNextSlide(slide);
        return next ? next->id : 0;
    }
};

TEST_F(NavigationTest, TheFirstEdgeWhoseConditionsHoldGoesBeforeThoseWithout)
{
    SetPoints(7, 5);
    SetPoints(8, 4);
    // In the third case 7 has 5 points: "gt" 5 fails for edge 1 and "ge" 5 holds for edge 3, which
    // therefore wins over edge 2, though that one stands earlier and has no condition. Where no
    // condition holds, the first edge without one is taken. A comparison of two characters that
    // lacks the second doesn't hold.
    const std::pair<const char*, int> cases[] = {
        {"[]", 0},
        {R"([{"id": 1, "condition": {"charId": 7, "operation": "gt", "points": 5}}])", 0},
        {R"([{"id": 1, "condition": {"charId": 7, "operation": "gt", "points": 5}}, {"id": 2},
             {"id": 3, "condition": {"charId": 7, "operation": "ge", "points": 5}}, {"id": 4}])",
            3},
        {R"([{"id": 1, "condition": {"charId": 7, "operation": "gt", "points": 5}}, {"id": 2}, {"id": 3}])", 2},
        // A list makes the single condition void; all of it must hold.
        {R"([{"id": 1, "condition": {"charId": 7, "operation": "lt"},
              "conditions": [{"charId": 7, "operation": "eq", "points": 5}]}])",
            1},
        {R"([{"id": 1, "conditions": [{"charId": 7, "operation": "eq", "points": 5}, {"charId": 8, "operation": "gt", "points": 4}]}])",
            0},
        {R"([{"id": 1, "character_conditions": [{"charId": 7, "operation": "gt", "charId_two": 8}]}])", 1},
        {R"([{"id": 1, "character_conditions": [{"charId": 7, "operation": "lt"}]}])", 0},
        {R"([{"id": 1, "condition": {}}])", 1},
        {R"([{"id": 1, "condition": {"charId": 99, "operation": "eq"}}])", 1},
    };
    for (const auto& [childs, next] : cases)
        EXPECT_EQ(Next(childs), next) << childs;
}

TEST_F(NavigationTest, LooksAtWhatIsWornAndAtOtherStories)
{
    const auto costume = R"([{"id": 1, "condition": {"costumes": [0, 5]}}])";
    EXPECT_EQ(Next(costume), 0);
    // The table is there now, but nothing has been put on.
    slotsService.costumes.emplace();
    EXPECT_EQ(Next(costume), 0) << "0 means that nothing is worn";
    // With nothing chosen, what she began with decides, and 5 is in the list.
    first[{0, WornItemKind::Costume}] = 5;
    EXPECT_EQ(Next(costume), 1);
    slotsService.costumes.reset();
    EXPECT_EQ(Next(costume), 1) << "she wears it since the story began";
    // A choice goes before the beginning: she began in 5 and has put on 6, so the condition fails.
    slotsService.costumes.emplace().CurrentCostumeId = 6;
    EXPECT_EQ(Next(costume), 0) << "what was put on counts, also when its table has lost it";
    slotsService.costumes->CurrentCostumeId = 5;
    EXPECT_EQ(Next(costume), 1);

    const auto friendsCostume = R"([{"id": 1, "condition": {"favourite_id": 12, "favourite_costumes": [3]}}])";
    first[{12, WornItemKind::Costume}] = 3;
    EXPECT_EQ(Next(friendsCostume), 1);
    // Takes away what the friend began with, so that from here on the table of the friends'
    // costumes has to give the answer.
    first.clear();
    EXPECT_EQ(Next(friendsCostume), 0);
    slotsService.friendsCostumes.emplace().CurrentCostumeId = 3;
    EXPECT_EQ(Next(friendsCostume), 1);
    EXPECT_EQ(Next(R"([{"id": 1, "condition": {"favourite_id": 12, "favourite_costumes": [4]}}])"), 0);
    // Without favourite_id nobody is meant, and the condition doesn't bar the way, though 4 isn't
    // worn.
    EXPECT_EQ(Next(R"([{"id": 1, "condition": {"favourite_costumes": [4]}}])"), 1);

    const auto otherStory =
        R"([{"id": 1, "other_stories_conditions": [{"story_id": 2, "charId": 7, "operation": "eq", "points": 9}]}])";
    // These points belong to chapter 21. They don't count for story 2 until that story is known to
    // have this chapter, two lines below.
    SetPoints(7, 9, 21);
    EXPECT_EQ(Next(otherStory), 0);
    slotsService.chapters[2] = {20, 21};
    EXPECT_EQ(Next(otherStory), 1);
}

// Everybody wears something else.
TEST_F(NavigationTest, EachPieceIsLookedForOnWhoeverIsMeant)
{
    auto& clothes = slotsService;
    // Each row ties a JSON key to its owner, its kind and the number in the slot's table. The
    // references point into the optionals filled here, so none of these may be emplaced again or
    // reset while the rows are in use.
    const struct
    {
        const char* key;
        int who;
        WornItemKind kind;
        int& chosen;
    } pieces[] = {
        {"costumes", 0, WornItemKind::Costume, clothes.costumes.emplace().CurrentCostumeId},
        {"hairstyles", 0, WornItemKind::HairStyle, clothes.hairStyles.emplace().CurrentCostumeId},
        {"appearances", 0, WornItemKind::Appearance, clothes.appearances.emplace().CurrentId},
        {"accessories", 0, WornItemKind::Accessory, clothes.accessories.emplace().CurrentId},
        {"makeups", 0, WornItemKind::Makeup, clothes.makeup.emplace().CurrentId},
        {"favourite_costumes", 12, WornItemKind::Costume, clothes.friendsCostumes.emplace().CurrentCostumeId},
        {"favourite_hairstyles", 12, WornItemKind::HairStyle, clothes.friendsHairStyles.emplace().CurrentCostumeId},
        {"favourite_accessories", 12, WornItemKind::Accessory, clothes.friendsAccessories.emplace().CurrentId},
        {"favourite_makeup", 12, WornItemKind::Makeup, clothes.friendsMakeup.emplace().CurrentId},
    };
    // The first round puts the numbers into the tables, the second into what everybody began with.
    // The other source is 0 each time, which must not hide the one that counts.
    for (const bool isChosen : {true, false}) {
        // The pieces get the numbers 1 to 9, all different, so a look at the wrong piece or the
        // wrong person can't give the right answer by chance.
        for (int id = 1; const auto& piece : pieces) {
            piece.chosen = isChosen ? id : 0;
            first[{piece.who, piece.kind}] = isChosen ? 0 : id;
            ++id;
        }
        for (int worn = 1; const auto& piece : pieces) {
            for (int id = 1; id <= int(std::size(pieces)); ++id) {
                const auto way = QString(R"([{"id": 1, "condition": {"favourite_id": 12, "%1": [%2]}}])");
                // The edge leads to slide 1 and no edge gives 0, so the comparison serves as the
                // expected id: for "hairstyles", the second piece, 2 gives 1 and the other eight
                // numbers give 0.
                EXPECT_EQ(Next(way.arg(piece.key).arg(id).toUtf8()), id == worn) << piece.key << ' ' << isChosen;
            }
            ++worn;
        }
    }
}

struct ChoicesTest : StoryRulesTest, FakePurchases
{
    ChoicesService choices;
    // The fixture itself answers for purchases, so setting purchased in a test takes effect at
    // once.
    ChoicesTest() { choices.Construct(open, *this, relations); }
    void Pass(Seconds time)
    {
        // Rounded rather than cut off, so that a quotient just below a whole number loses no tick:
        // 1.5 s are 30 steps.
        for (auto ticks = std::lround(time / 50ms); ticks > 0; --ticks)
            loop.Step(50ms);
    }
};

TEST_F(ChoicesTest, OffersThoseWhoseConditionsHold)
{
    // A slide without choices gives no list at all, rather than an empty one.
    EXPECT_FALSE(choices.GetValidChoices(ReadSlide("{}")));
    SetPoints(7, 3);
    // With 3 points, "gt" 3 drops the first and "ge" 3 keeps the second. The third compares 3 with
    // the points of 8, who was given none, and is dropped.
    const auto offered = choices.GetValidChoices(ReadSlide(R"({"choices": [
        {"id": 1, "conditions": [{"charId": 7, "operation": "gt", "points": 3}]},
        {"id": 2, "conditions": [{"charId": 7, "operation": "ge", "points": 3}]},
        {"id": 3, "character_conditions": [{"charId": 7, "charId_two": 8, "operation": "le"}]},
        {"id": 4, "character_conditions": [{"charId": 7, "operation": "le"}]}]})"));
    ASSERT_EQ(offered->size(), 2);
    EXPECT_EQ(offered->at(0).id, 2);
    // The number is the place in the slide's own list, counted from 0, and not the place among
    // those offered.
    EXPECT_EQ(offered->at(0).num, 1);
    EXPECT_EQ(offered->at(1).id, 4);
    // An answer whose second character is missing is still offered, unlike an edge with the same
    // gap, but an error is logged for it.
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Choice id: 4.")));
}

TEST_F(ChoicesTest, AsksForDonutsOnlyWhereSomethingThatIsntOwnedCostsThem)
{
    // The kind of purchase counts as well as the id: 8 was bought as an item, so an ordinary
    // choice with the id 8 still asks for donuts.
    purchased = {{Choice, 9}, {ItemChoice, 8}};
    const std::pair<const char*, bool> cases[] = {
        {R"({"choices": [{"id": 1, "price": 0, "currency_type": 1}, {"id": 2, "price": 15, "currency_type": 1}]})",
            true},
        {R"({"choices": [{"id": 9, "price": 15, "currency_type": 1}]})", false},
        {R"({"choices": [{"id": 8, "price": 15, "currency_type": 1}]})", true},
        {R"({"choices": [{"id": 1, "price": 1, "currency_type": 2}, {"id": 2, "price": 3, "currency_type": 3}]})",
            false},
        {R"({"items_choices": [{"id": 1, "price": 5, "currency_type": 1}]})", true},
        {R"({"items_choices": [{"id": 8, "price": 5, "currency_type": 1}, {"id": 1, "price": 2, "currency_type": 3}]})",
            false},
        {"{}", false},
    };
    for (const auto& [slide, isAsked] : cases)
        EXPECT_EQ(choices.AsksForDonuts(ReadSlide(slide)), isAsked) << slide;
}

TEST_F(ChoicesTest, OfFarTooManyOffersTheFirstAndOneThatCostsNothing)
{
    SlideModel slide;
    for (int id = 0; id < 20'000; ++id) {
        ChoiceDto choice{.id = id, .price = id == 15'000 ? 0 : 10};
        // Nobody has points here, so the even ids fail, except 15000, which wants 0. That leaves
        // 10,000 odd ones that cost 10 and a single free one far behind them.
        if (id % 2 == 0)
            choice.conditions = {{.charId = 7, .points = id == 15'000 ? 0 : 1, .operation = "eq"}};
        slide.choices.emplace_back(choice, id);
    }
    const auto offered = *choices.GetValidChoices(slide);
    ASSERT_EQ(offered.size(), MostAnswers);
    // The list is cut from the front, so 1 and 3 come first. The free answer must survive the cut,
    // or there would be nothing to take when the time is up.
    EXPECT_EQ(offered[1].id, 3);
    EXPECT_EQ(choices.GetSelectedChoice(offered)->id, 15'000);
}

TEST_F(ChoicesTest, TakesTheFirstThatCostsNothingWhenTheTimeIsUp)
{
    const auto slide = ReadSlide(R"({"choices": [{"id": 1, "price": 10}, {"id": 2, "price": 0}, {"id": 3}]})");
    EXPECT_EQ(choices.GetSelectedChoice(slide.choices)->id, 2);
    // What has been bought costs nothing any more, so the first answer now goes before the second.
    purchased = {{Choice, 1}};
    EXPECT_EQ(choices.GetSelectedChoice(slide.choices)->id, 1);
    EXPECT_EQ(choices.GetSelectedChoice({slide.choices[0]})->id, 1);
    purchased = {};
    // Nothing is taken on the player's behalf if it would have to be paid for.
    EXPECT_EQ(choices.GetSelectedChoice({slide.choices[0]}), nullptr);
}

TEST_F(ChoicesTest, CountsDownAndGoesOnWhereItWasStopped)
{
    choices.SetDelay(3);
    choices.StartTimer(77);
    Pass(1.5s);
    EXPECT_NEAR(choices.Seconds, 1.5, 0.01);
    // Stopping under another number has no effect, so the next half second still counts, up to 2.
    choices.StopTimer(88);
    Pass(0.5s);
    choices.StopTimer(77);
    Pass(5s);
    EXPECT_NEAR(choices.Seconds, 2, 0.01);
    choices.StartTimer(77);
    // Starting twice under one number must not double the pace: 0.9 s later it is 2.9, not 3.8.
    choices.StartTimer(77);
    Pass(0.9s);
    EXPECT_NEAR(choices.Seconds, 2.9, 0.01);
    Pass(0.1s);
    // At the full 3 seconds the count goes back to 0.
    EXPECT_EQ(choices.Seconds, 0);
}

TEST_F(ChoicesTest, ASecondCountdownEndsTheFirst)
{
    choices.SetDelay(10);
    choices.StartTimer(1);
    choices.StartTimer(2);
    // If both ran, this second would count twice.
    Pass(1s);
    EXPECT_NEAR(choices.Seconds, 1, 0.01);
}

} // namespace
