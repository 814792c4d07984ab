#pragma once

#include "story/model/SlideDto.h"

#include <optional>
#include <unordered_map>

namespace Code {

// The order in which a chapter's slides are built, and what its links lead to.
class SlideWalk
{
public:
    explicit SlideWalk(const std::vector<SlideDto>& slides);

    bool Exists(int slideId) const { return _indexes.contains(slideId); }
    std::optional<size_t> Find(int slideId) const;
    // Of several slides with the same id only the first counts.
    bool IsRepeated(size_t index) const { return _indexes.at(_slides[index].id) != index; }

    // Follows the slides' ways from a record on, up to `limit` steps from the beginning of the walk; `depth` is the
    // distance of this record from there. Returns it and what it leads to, without those that an earlier call has
    // returned.
    std::vector<size_t> Visit(size_t index, int depth, int limit);

private:
    const std::vector<SlideDto>& _slides;
    std::unordered_map<int, size_t> _indexes;
    std::vector<int> _depths; // the smallest so far, by index
};

} // namespace Code
