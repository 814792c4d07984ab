#pragma once

#include "platform/Json.h"
#include "story/model/SlideModel.h"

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
        int Index = 0; // from 1, in the order of their creation
        int LastSlideId = 0;
        int MaxDepth = 0;
        DistinctNumbers Slides{}; // from the last back to the first
    };

    void DetermineDepthLevel(SlideModel& firstSlide);
    void CreateBranches();
    void FillBranches(const SlideModel& firstSlide);
    SlideModel* FindParent(const SlideModel& slide, int depth, size_t& stepsLeft) const;
    void MarkLongest(SlideModel& slide, const Branch& branch) const;
    const Branch* GetBranch(const SlideModel& slide);
    const Branch* FindBranch(int index) const;
    SlideModel* FindSlide(int id) const;

    SlidesById _slides;
    std::vector<int> _lastSlides;
    std::vector<Branch> _branches;
    int _currentBranch = 0; // an index, 0 for none
    int _longBranch = 0;
    std::optional<int> _lastDepth;
};

} // namespace Code
