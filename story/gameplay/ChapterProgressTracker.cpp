#include "story/gameplay/ChapterProgressTracker.h"

#include "platform/Log.h"

#include <algorithm>
#include <deque>

namespace Code {

void ChapterProgressTracker::Initialize(SlidesById slides)
{
    _slides = std::move(slides);
    _lastSlides.clear();
    _branches.clear();
    _currentBranch = _longBranch = 0;
    _lastDepth.reset();
    // Marks of an earlier measuring, when only a part of the chapter was there, would end the walk too soon.
    for (const auto& [id, slide] : _slides) {
        slide->ParentSlidesId.clear();
        slide->Depth.clear();
        slide->BranchesIndex.clear();
        slide->LongBranchIndex = 0;
    }
    if (_slides.empty())
        return Log::Error("First slide is null.");
    auto& firstSlide = *_slides.begin()->second;
    DetermineDepthLevel(firstSlide);
    CreateBranches();
    FillBranches(firstSlide);
}

// Breadth first, every slide once; one that is reached again only gains a parent and a depth.
void ChapterProgressTracker::DetermineDepthLevel(SlideModel& firstSlide)
{
    firstSlide.TryAddDepth(1);
    for (std::deque<SlideModel*> next{&firstSlide}; !next.empty(); next.pop_front()) {
        const auto& slide = *next.front();
        const int depth = std::ranges::max(slide.Depth) + 1;
        for (const int id : slide.Targets()) {
            auto* target = FindSlide(id);
            if (!target)
                continue;
            target->TryAddParentSlide(slide.id);
            if (target->TryAddDepth(depth))
                next.push_back(target);
        }
    }
}

// One for each combination of last slide, parent and depth of the parent. A chapter that has more is measured along
// these.
void ChapterProgressTracker::CreateBranches()
{
    constexpr size_t most = 100'000;
    for (const auto& [id, slide] : _slides) {
        if (!slide->IsLastSlide())
            continue;
        _lastSlides.push_back(slide->id);
        for (const int parentId : slide->ParentSlidesId)
            for (const int depth : FindSlide(parentId)->Depth)
                if (_branches.size() < most)
                    _branches.push_back({int(_branches.size()) + 1, slide->id, depth + 1});
    }
}

// Where thousands of branches are thousands of slides long, the last ones aren't followed to their beginning.
void ChapterProgressTracker::FillBranches(const SlideModel& firstSlide)
{
    size_t stepsLeft = 500'000;
    for (auto& branch : _branches) {
        branch.Slides.insert(branch.LastSlideId);
        const auto* slide = FindSlide(branch.LastSlideId);
        for (int depth = branch.MaxDepth - 1; depth >= 2 && stepsLeft > 0; --depth) {
            auto* parent = FindParent(*slide, depth, stepsLeft);
            if (!parent || !branch.Slides.insert(parent->id).second)
                break;
            parent->TryAddBranchIndex(branch.Index);
            MarkLongest(*parent, branch);
            slide = parent;
        }
        branch.Slides.insert(firstSlide.id);
    }
    const auto longest = std::ranges::max_element(_branches, {}, &Branch::MaxDepth);
    _longBranch = longest == _branches.end() ? 0 : longest->Index;
}

SlideModel* ChapterProgressTracker::FindParent(const SlideModel& slide, int depth, size_t& stepsLeft) const
{
    for (const int id : slide.ParentSlidesId) {
        if (stepsLeft == 0)
            break;
        --stepsLeft;
        if (auto* parent = FindSlide(id); parent && parent->Depth.contains(depth))
            return parent;
    }
    return nullptr;
}

void ChapterProgressTracker::MarkLongest(SlideModel& slide, const Branch& branch) const
{
    const auto* known = FindBranch(slide.LongBranchIndex);
    if (!known || known->MaxDepth < branch.MaxDepth)
        slide.LongBranchIndex = branch.Index;
}

const ChapterProgressTracker::Branch* ChapterProgressTracker::GetBranch(const SlideModel& slide)
{
    if (_currentBranch == 0 || _branches.size() == 1)
        _currentBranch = _longBranch;
    else if (!slide.BranchesIndex.contains(_currentBranch) && FindBranch(slide.LongBranchIndex))
        _currentBranch = slide.LongBranchIndex;
    return FindBranch(_currentBranch);
}

int ChapterProgressTracker::GetPassRate(const SlideModel& currentSlide)
{
    if (currentSlide.Depth.empty())
        return 0;
    const auto* branch = GetBranch(currentSlide);
    if (!branch)
        return 0;
    if (currentSlide.IsLastSlide())
        return 100;
    const bool isOneStepOn = _lastDepth && currentSlide.Depth.contains(*_lastDepth + 1);
    _lastDepth = isOneStepOn ? *_lastDepth + 1 : std::ranges::max(currentSlide.Depth);
    return int(float(*_lastDepth) / float(branch->MaxDepth) * 100);
}

std::vector<int> ChapterProgressTracker::GetLastSlides() const
{
    return _lastSlides;
}

const ChapterProgressTracker::Branch* ChapterProgressTracker::FindBranch(int index) const
{
    return index < 1 || index > int(_branches.size()) ? nullptr : &_branches[index - 1];
}

SlideModel* ChapterProgressTracker::FindSlide(int id) const
{
    const auto found = _slides.find(id);
    return found == _slides.end() ? nullptr : found->second.get();
}

} // namespace Code
