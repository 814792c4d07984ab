/*
 * Turns the posters into their order of display: disabled ones drop out, fixed ones take their
 * places, and the rest are shuffled into the gaps.
 */
#include "menu/posters/PosterModel.h"

#include "platform/ScreenBudget.h"

#include <random>

namespace Code {

Posters ApplyDisplayOrder(const Posters& posters, unsigned seed)
{
    std::vector<const PosterDto*> shown, others;
    for (const auto& poster : posters)
        if (poster.Enabled)
            shown.push_back(&poster);
    ScreenBudget::KeepFirst(shown, ScreenBudget::SideBySide, "posters");
    std::vector<const PosterDto*> places(shown.size());
    for (const auto* poster : shown) {
        // With three places, a fixed poster of order 0 or 4, or a second one of order 2, joins the
        // lots instead.
        const bool hasPlace = poster->Fixed && poster->Order >= 1 && poster->Order <= int(places.size());
        if (hasPlace && !places[poster->Order - 1])
            places[poster->Order - 1] = poster;
        else
            others.push_back(poster);
    }
    std::ranges::shuffle(others, std::mt19937(seed));

    Posters ordered;
    // Whatever has no place is in others, so there are as many gaps as others and next can't run
    // past the end.
    for (auto next = others.begin(); const auto* poster : places)
        ordered.push_back(poster ? *poster : **next++);
    return ordered;
}

} // namespace Code
