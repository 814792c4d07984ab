#pragma once

#include "platform/Json.h"
#include "story/model/SlideModel.h"

#include <unordered_set>

namespace Code {

// How far the player has come, in percent. A chapter is a graph with several ends: the percentage is measured along the
// branch on which the player is.
class ChapterProgressTracker
{
public:
    // Slide id → slide, the chapter's first slide first.
    using SlidesById = OrderedMap<int, std::shared_ptr<SlideModel>>;

    void Initialize(SlidesById slides);
    int GetPassRate(const SlideModel& currentSlide);
    std::vector<int> GetLastSlides() const;

private:
    // A way from the first slide to one of the last.
    struct Branch
    {
        int LastSlideId = 0;
        int MaxDepth = 0;
    };
    using Way = std::unordered_set<int>; // slides of a branch, without its first and its last

    void DetermineDepthLevel(SlideModel& firstSlide);
    void CreateBranches();
    Way FollowBack(const Branch& branch) const;
    SlideModel* FindParent(const SlideModel& slide, int depth) const;
    const Branch* GetBranch(const SlideModel& slide);
    SlideModel* FindSlide(int id) const;

    SlidesById _slides;
    std::vector<int> _lastSlides;
    std::vector<Branch> _branches; // the longest first
    const Branch* _current = nullptr;
    Way _way; // of the current one
    std::optional<int> _lastDepth;
};

} // namespace Code
