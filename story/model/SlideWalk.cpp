/*
 * Follows ways between slides level by level. The depths outlast a call, so later walks don't
 * return a slide again. The records must outlive the walk.
 */
#include "story/model/SlideWalk.h"

namespace Code {

namespace {
// Greater than any depth, so the first visit passes the comparison in Visit.
constexpr int NotVisited = std::numeric_limits<int>::max();
}

SlideWalk::SlideWalk(const std::vector<SlideDto>& slides) : _slides(slides), _depths(slides.size(), NotVisited)
{
    _indexes.reserve(slides.size());
    for (size_t i = 0; i < slides.size(); ++i)
        _indexes.try_emplace(slides[i].id, i);
}

std::optional<size_t> SlideWalk::Find(int slideId) const
{
    const auto found = _indexes.find(slideId);
    return found == _indexes.end() ? std::nullopt : std::optional(found->second);
}

// The nearest first, so each is come to only once.
std::vector<size_t> SlideWalk::Visit(size_t index, int depth, int limit)
{
    std::vector<size_t> found;
    for (std::vector<size_t> level{index}; !level.empty(); ++depth) {
        std::vector<size_t> next;
        for (const size_t slide : level) {
            // A slide reached by a shorter way is followed anew, as its ways now lead further
            // within the limit, but isn't returned twice.
            if (_depths[slide] <= depth)
                continue;
            if (std::exchange(_depths[slide], depth) == NotVisited)
                found.push_back(slide);
            if (depth + 1 < limit)
                for (const auto& child : _slides[slide].childs)
                    if (const auto led = Find(child.id))
                        next.push_back(*led);
        }
        level = std::move(next);
    }
    return found;
}

} // namespace Code
