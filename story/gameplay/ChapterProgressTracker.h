#pragma once

#include "platform/Json.h"
#include "story/model/SlideModel.h"

#include <tsl/ordered_set.h>

#include <unordered_map>

namespace Code {

// How far the player has come, in percent. A chapter is a graph with several ends: the percentage is measured along the
// branch on which the player is.
class ChapterProgressTracker
{
public:
    void Initialize(const Slides& slides);
    int GetPassRate(const SlideModel& currentSlide);
    std::vector<int> GetLastSlides() const;

private:
    // Each once, in the order in which they came.
    using DistinctNumbers =
        tsl::ordered_set<int, std::hash<int>, std::equal_to<int>, std::allocator<int>, std::vector<int>>;
    // Where a slide lies among the others.
    struct Marks
    {
        DistinctNumbers Parents{}, Depths{}, Branches{};
        int LongestBranch = 0;
    };
    // A way from the first slide to one of the last.
    struct Branch
    {
        int Index = 0; // from 1, in the order of their creation
        int LastSlideId = 0;
        int MaxDepth = 0;
        DistinctNumbers Slides{}; // from the last back to the first
    };

    void DetermineDepths(int firstSlide);
    void CreateBranches();
    void FillBranches(int firstSlide);
    std::optional<int> FindParent(int slide, int depth, size_t& stepsLeft) const;
    void MarkLongest(Marks& slide, const Branch& branch) const;
    const Branch* GetBranch(const Marks& slide);
    const Branch* FindBranch(int index) const;

    OrderedMap<int, Shared<SlideModel>> _slides; // the first one first
    std::unordered_map<int, Marks> _marks;       // of those that can be reached
    std::vector<int> _lastSlides;
    std::vector<Branch> _branches;
    int _currentBranch = 0; // an index, 0 for none
    int _longBranch = 0;
    std::optional<int> _lastDepth;
};

} // namespace Code
