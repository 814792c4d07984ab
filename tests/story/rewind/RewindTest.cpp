#include "story/rewind/StoryRewindService.h"

#include <gtest/gtest.h>

namespace Code {

TEST(RewindTest, LongerLinesStayLongerButNotAtTheHighestSpeed)
{
    struct Case
    {
        RewindFactor factor;
        std::optional<qsizetype> letters;
        double seconds;
    };
    const Case cases[] = {
        {RewindFactor::Small, 0, 3},              // there is only something to see
        {RewindFactor::Small, std::nullopt, 0.5}, // what was there to read or see is known
        {RewindFactor::Small, 9, 0.5},
        {RewindFactor::Small, 50, 0.5 + 2 * 0.5}, // two and a half twenties: the even neighbour
        {RewindFactor::Small, 70, 0.5 + 4 * 0.5},
        {RewindFactor::Medium, 137, 0.3 + 7 * 0.1},
        {RewindFactor::Medium, 0, 0.3},
        {RewindFactor::Large, 137, 0.05},
    };
    StoryRewindService rewind;
    for (const auto& [factor, letters, seconds] : cases) {
        rewind.Rewind(factor);
        EXPECT_DOUBLE_EQ(rewind.GetPause(letters).count(), seconds) << letters.value_or(-1) << " at " << int(factor);
    }
}

} // namespace Code
