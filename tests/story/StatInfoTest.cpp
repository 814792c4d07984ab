/*
 * Checks how a price is judged against the points a character has: each case builds a fresh story
 * with one stat, sets the points through the relations and then asks StatInfo whether the price
 * can be written and whether it lets the reader pass.
 */
#include "story/gameplay/StatInfo.h"
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

struct StatInfoTest : StoryRulesTest
{
};

TEST_F(StatInfoTest, TellsHowAStatPriceCanBePaid)
{
    struct
    {
        bool isPersistent, isNotNegative;
        int points;
        std::optional<int> price;
        bool canWrite, canPass;
    } cases[] = {
        {true, false, 5, 3, false, true},
        {true, false, 2, 3, false, false},
        {false, true, 2, 3, false, false},
        {false, true, 3, 3, true, false},
        {false, false, 0, 10, true, false},
        {false, false, 5, std::nullopt, false, false},
    };
    for (const auto& [isPersistent, isNotNegative, points, price, canWrite, canPass] : cases) {
        auto story = MakeStory(1);
        // A persistent stat only gates: 5 points pass a price of 3, 2 don't, and neither can be
        // written. A non-negative one is spent as long as it covers the price, 3 for 3 included. A
        // plain one may sink below zero, so 0 points still pay 10.
        story->stats = {StatModel(StatDto{.id = 1,
                                      .name = {},
                                      .character = 18,
                                      .file = {},
                                      .is_non_negative = isNotNegative,
                                      .is_persistent = isPersistent},
            {})};
        stories.SetStoriesModels({story});
        SetPoints(18, points);
        const StatInfo info(18, price, open, stats, relations);
        EXPECT_EQ(info.IsCanWrite, canWrite) << points;
        EXPECT_EQ(info.IsCanPass, canPass) << points;
        EXPECT_FALSE(StatInfo(19, 1, open, stats, relations).IsCanWrite) << "no such stat";
    }
}

} // namespace
