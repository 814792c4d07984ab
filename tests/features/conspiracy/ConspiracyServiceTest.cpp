/*
 * Checks the rules of the card game on the service alone, without screens or a server. Cards,
 * marks and the state are all points of characters, so a test deals cards with SetPoints, lets the
 * service change its state and reads the marks, the state, the saves and the logged errors back.
 */
#include "features/conspiracy/ConspiracyService.h"
#include "economy/IInGamePurchasesService.h"
#include "story/gameplay/ChapterSteps.h"
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

// Five people who need 4 cards each; 101 to 105 hold these, 201 to 205 the marks of the four, 300 the state.
struct ConspiracyServiceTest : StoryRulesTest
{
    static constexpr int State = 300;
    ConspiracyConfig config{.StoryId = 1, .StateCharacterRelation = {State, "state"}};
    ChapterSteps steps;
    ConspiracyService game;

    ConspiracyServiceTest()
    {
        for (int i = 1; i <= 5; ++i)
            config.Conspirators.push_back(
                {.PointsCharacterRelation = {100 + i, "cards"}, .ConspiratorFlagCharacterRelation = {200 + i, "mark"}});
        // The slots service points at the same relations that the game is given below.
        slotsService.relations = &relations;
        game.Construct(config, open, relations, slotsService, steps);
    }
    void Deal(std::array<int, 5> cards)
    {
        for (int i = 0; i < 5; ++i)
            SetPoints(101 + i, cards[i]);
    }
    // Gives the places of those marked, counted from 1 in the order of the config.
    std::vector<int> Joined() const
    {
        std::vector<int> joined;
        for (int i = 1; i <= 5; ++i)
            if (game.IsConspiratorFlagSet(config.Conspirators[i - 1]))
                joined.push_back(i);
        return joined;
    }
};

TEST_F(ConspiracyServiceTest, TheFirstFourWithEnoughCardsAreTheConspiracy)
{
    // In the first case the second person has 3 cards and is passed over. In the second all five
    // have enough, and the order of the config leaves the fifth out. In the third only three have
    // enough, however many cards they hold.
    const struct
    {
        std::array<int, 5> cards;
        std::vector<int> joined;
    } cases[] = {
        {{4, 3, 4, 9, 4}, {1, 3, 4, 5}},
        {{4, 4, 4, 4, 4}, {1, 2, 3, 4}},
        {{99, 99, 99, 3, 3}, {}},
    };
    for (const auto& [cards, joined] : cases) {
        // The case before has written marks and the state; left in place they would pass for
        // results of this one.
        for (const int character : {201, 202, 203, 204, 205, State})
            SetPoints(character, 0);
        slotsService.saves.clear();
        Deal(cards);
        EXPECT_EQ(game.CheckConspiracyHappened(), !joined.empty());
        // Called also when the check said no: then nothing may be saved, and the one error
        // expected at the end is logged.
        Wait(game.SetConspiracyHappenedState(77));
        EXPECT_EQ(Joined(), joined);
        EXPECT_EQ(game.GetConspiracyState() == ConspiracyState::ConspiracyHappened, !joined.empty());
        EXPECT_THAT(slotsService.saves, SizeIs(joined.empty() ? 0 : 1));
    }
    EXPECT_THAT(errors, ElementsAre("[ConspiracyService] Should be 4 conspirators!"));
}

TEST_F(ConspiracyServiceTest, ItFailsWhenOneOfTheFourLosesACard)
{
    Deal({4, 4, 4, 4, 0});
    Wait(game.SetConspiracyFirstPointsReceivedState(77));
    SetPoints(101, 3);
    EXPECT_FALSE(game.CheckConspiracyFailed()) << "there is none yet";
    // With 3 cards here only three people would have enough, and the next call would found no
    // conspiracy.
    SetPoints(101, 4);
    Wait(game.SetConspiracyHappenedState(77));
    EXPECT_FALSE(game.CheckConspiracyFailed()) << "the fifth doesn't count";
    SetPoints(103, 3);
    EXPECT_TRUE(game.CheckConspiracyFailed());
}

TEST_F(ConspiracyServiceTest, OnlyCardsThatCanBeSeenAreADifference)
{
    // More than 4 cards look like 4, fewer than none like none, and 109 is nobody in the config;
    // so 5 to 6 and -2 to 0 show no change. Below, 5 to 3 does, as 4 becomes 3.
    EXPECT_FALSE(game.CheckConspiratorsPointsAreDifferent({{101, 5}, {102, -2}, {109, 1}}, {{101, 6}, {102, 0}}));
    EXPECT_TRUE(game.CheckConspiratorsPointsAreDifferent({{101, 5}}, {{101, 3}}));
    EXPECT_TRUE(game.CheckConspiratorsPointsAreDifferent({}, {{101, 1}})) << "somebody new";
    Deal({0, -1, 0, 0, 0});
    EXPECT_FALSE(game.HasAnyNonZeroPoints());
}

TEST_F(ConspiracyServiceTest, AnUnknownStateIsTheBeginning)
{
    // Neither value is a known state, and each reading logs an error of its own, hence two.
    for (const int value : {3, -1}) {
        SetPoints(State, value);
        EXPECT_EQ(game.GetConspiracyState(), ConspiracyState::Initial);
    }
    EXPECT_THAT(errors, SizeIs(2));
}

} // namespace
