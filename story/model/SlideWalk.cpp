#include "story/model/SlideWalk.h"

namespace Code {

namespace {
constexpr int NotVisited = std::numeric_limits<int>::max();
}

SlideWalk::SlideWalk(const std::vector<SlideDto>& slides) : _slides(slides), _depths(slides.size(), NotVisited)
{
    _indexes.reserve(slides.size());
    for (size_t i = 0; i < slides.size(); ++i)
        _indexes.try_emplace(slides[i].id, i);
}

std::vector<size_t> SlideWalk::Visit(size_t index, int depth, int limit)
{
    std::vector<size_t> found;
    Visit(index, depth, limit, found);
    return found;
}

void SlideWalk::Visit(size_t index, int depth, int limit, std::vector<size_t>& found)
{
    if (_depths[index] <= depth)
        return;
    if (std::exchange(_depths[index], depth) == NotVisited)
        found.push_back(index);
    if (depth + 1 >= limit)
        return;
    for (const auto& child : _slides[index].childs)
        if (const auto next = _indexes.find(child.id); next != _indexes.end())
            Visit(next->second, depth + 1, limit, found);
}

} // namespace Code
