/*
 * Treats a chapter's slides as a graph whose links are the ways on and the answers. The
 * constructor indexes the slides and follows the links from the first one; FindEndings and
 * FindCircles then look only at what was reached.
 */
#include "builder/checks/SlideWays.h"

#include <algorithm>
#include <set>

namespace Code {

SlideWays::SlideWays(const std::vector<SlideDto>& slides)
{
    // try_emplace leaves the entry that is there, so the first slide with an id wins.
    for (const auto& slide : slides)
        _slides.try_emplace(slide.id, &slide);
    if (!slides.empty())
        _reached = FollowFrom({slides.front().id});
}

std::vector<int> SlideWays::TargetsOf(const SlideDto& slide)
{
    // A target can occur more than once, for example when two answers lead to the same slide.
    std::vector<int> targets;
    for (const auto& child : slide.childs)
        targets.push_back(child.id);
    for (const auto& choice : slide.choices)
        targets.push_back(choice.slide);
    for (const auto& choice : slide.items_choices)
        targets.push_back(choice.slide);
    return targets;
}

std::map<int, const SlideDto*> SlideWays::FollowFrom(const std::vector<int>& first) const
{
    std::map<int, const SlideDto*> followed;
    for (auto ahead = first; !ahead.empty();) {
        const auto slide = _slides.find(ahead.back());
        ahead.pop_back();
        // A slide's targets are added only when it is new, which ends the walk in a circle; ids
        // without a slide are dropped.
        if (slide != _slides.end() && followed.insert(*slide).second)
            std::ranges::copy(TargetsOf(*slide->second), std::back_inserter(ahead));
    }
    return followed;
}

std::vector<int> SlideWays::FindEndings() const
{
    std::vector<int> endings;
    for (const auto& [id, slide] : _reached)
        if (TargetsOf(*slide).empty())
            endings.push_back(id);
    return endings;
}

std::vector<int> SlideWays::FindCircles() const
{
    // Goes back from the slides where the chapter stops and marks each one that can get there.
    // With ways 1 to 2, 2 to 3, 3 to 2 and 1 to 4, slide 4 marks 1, while 2 and 3 stay unmarked.
    std::map<int, std::vector<int>> sources;
    std::vector<int> ahead; // backwards, from where the chapter ends or breaks off
    for (const auto& [id, slide] : _reached) {
        auto targets = TargetsOf(*slide);
        // A slide whose links all lead to missing slides counts as a way out here, though
        // FindEndings doesn't name it.
        std::erase_if(targets, [&](int target) { return !_slides.contains(target); });
        for (const int target : targets)
            sources[target].push_back(id);
        if (targets.empty())
            ahead.push_back(id);
    }
    std::set<int> hasWayOut(ahead.begin(), ahead.end());
    while (!ahead.empty()) {
        const int slide = ahead.back();
        ahead.pop_back();
        for (const int source : sources[slide])
            if (hasWayOut.insert(source).second)
                ahead.push_back(source);
    }
    std::vector<int> circles;
    // Lacking a way out isn't enough: a slide that merely leads into a circle can't come back to
    // itself, and isn't told.
    for (const auto& [id, slide] : _reached)
        if (!hasWayOut.contains(id) && FollowFrom(TargetsOf(*slide)).contains(id))
            circles.push_back(id);
    return circles;
}

} // namespace Code
