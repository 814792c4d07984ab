#include "story/model/SlideWalk.h"

namespace Code {

SlideWalk::SlideWalk(const std::vector<SlideDto>& slides) : _slides(slides)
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
    const auto [known, isNew] = _depths.try_emplace(index, depth);
    if (isNew)
        found.push_back(index);
    else if (known->second <= depth)
        return;
    known->second = depth;
    if (depth + 1 >= limit)
        return;
    for (const auto& child : _slides[index].childs)
        if (const auto next = _indexes.find(child.id); next != _indexes.end())
            Visit(next->second, depth + 1, limit, found);
}

} // namespace Code
