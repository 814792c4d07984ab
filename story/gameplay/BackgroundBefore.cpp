/*
 * Searches backwards for a slide with a background, first along the logged choices, then
 * breadth-first over the reversed links between slides.
 */
#include "story/gameplay/BackgroundBefore.h"

#include "story/gameplay/OpenStory.h"
#include "story/log/StoryChronicleService.h"

#include <deque>

namespace Code {

Shared<SlideModel> FindBackgroundBefore(const OpenStory& open, int slideId, const StoryChronicleService* log)
{
    std::map<int, Shared<SlideModel>> known;
    std::map<int, std::vector<int>> before;
    for (const auto& slide : *open.slides) {
        // Of slides that share an id only the first counts, with its links.
        if (!slide || !known.emplace(slide->id, slide).second)
            continue;
        for (const int target : slide->Targets())
            before[target].push_back(slide->id);
    }
    const auto findOwner = [&](int id) {
        const auto slide = known.find(id);
        return slide == known.end() || !slide->second->HasBackground() ? nullptr : slide->second;
    };
    const auto way = log ? log->GetWayTo(open.Slot(), slideId) : std::vector<ChoiceData>();
    int place = slideId;
    // Each step must lead to the place reached so far; the first gap in the log ends this walk,
    // and the search below starts again from slideId.
    for (auto step = way.rbegin(); step != way.rend() && step->Next == place; ++step)
        if (const auto owner = findOwner(place = step->Slide))
            return owner;

    // Slides can form loops; each id is queued once, so the search ends.
    std::set<int> seen{slideId};
    for (std::deque<int> next{slideId}; !next.empty(); next.pop_front())
        for (const int id : before[next.front()]) {
            if (const auto owner = findOwner(id))
                return owner;
            if (seen.insert(id).second)
                next.push_back(id);
        }
    return nullptr;
}

} // namespace Code
