/*
 * Keeps the speed of auto-advance, tells listeners of each Rewind call, and works out how long a
 * slide stays.
 */
#include "story/rewind/StoryRewindService.h"

#include <cmath>

namespace Code {

void StoryRewindService::Rewind(RewindFactor factor)
{
    _factor = factor;
    OnRewindSetActive(IsRewindActive());
}

Seconds StoryRewindService::GetPause(std::optional<qsizetype> letters) const
{
    struct Pace
    {
        Seconds forTwentyLetters, beforeNextSlide;
    };
    constexpr Seconds toLook = 3s; // where there is nothing to read
    if (letters == 0 && _factor == RewindFactor::Small)
        return toLook;
    static constexpr Pace paces[] = {{100s, 100s}, {0.5s, 0.5s}, {0.1s, 0.3s}, {0s, 0.05s}};
    const auto& pace = paces[int(_factor)];
    // At Medium, 50 letters give 2.5, rounded to 2: 2 * 0.1 s + 0.3 s = 0.5 s.
    return std::nearbyint(double(letters.value_or(0)) / 20) * pace.forTwentyLetters +
           pace.beforeNextSlide; // halves to even
}

} // namespace Code
