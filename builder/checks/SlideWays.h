#pragma once

#include "story/model/SlideDto.h"

#include <map>

namespace Code {

// Where a chapter's slides lead. Links to slides that aren't there lead nowhere, and of several slides with the same
// id only the first counts, as in the game. It keeps pointers to the slides, so they must outlive it.
class SlideWays
{
public:
    explicit SlideWays(const std::vector<SlideDto>& slides);

    // What a reader can come to, in the order of the ids.
    const std::map<int, const SlideDto*>& Reached() const { return _reached; }
    // Reached slides that lead nowhere.
    std::vector<int> FindEndings() const;
    // Reached slides from which the reader only comes back to them.
    std::vector<int> FindCircles() const;

    // All slides that this one leads to, also those that aren't there.
    static std::vector<int> TargetsOf(const SlideDto& slide);

private:
    std::map<int, const SlideDto*> FollowFrom(const std::vector<int>& first) const;

    std::map<int, const SlideDto*> _slides, _reached;
};

} // namespace Code
