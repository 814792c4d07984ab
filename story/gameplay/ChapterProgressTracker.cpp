#include "story/gameplay/ChapterProgressTracker.h"

#include "platform/Log.h"

#include <algorithm>
#include <deque>

namespace Code {

namespace {

bool Contains(const std::vector<int>& list, int value)
{
    return std::ranges::find(list, value) != list.end();
}

} // namespace

void ChapterProgressTracker::Initialize(SlidesById slides)
{
    _slides = std::move(slides);
    _lastSlides.clear();
    _branches.clear();
    _current = nullptr;
    _lastDepth.reset();
    // Marks of an earlier measuring, when only a part of the chapter was there, would end the walk too soon.
    for (const auto& [id, slide] : _slides) {
        slide->ParentSlidesId.clear();
        slide->Depth.clear();
    }
    if (_slides.empty())
        return Log::Error("First slide is null.");
    DetermineDepthLevel(*_slides.begin()->second);
    CreateBranches();
}

// Breadth first, every slide once; one that is reached again only gains a parent and a depth.
void ChapterProgressTracker::DetermineDepthLevel(SlideModel& firstSlide)
{
    std::unordered_set<qint64> known;
    const auto addDepth = [&](SlideModel& slide, int depth) {
        if (known.insert(qint64(slide.id) << 32 | depth).second)
            slide.Depth.push_back(depth);
    };
    addDepth(firstSlide, 1);
    for (std::deque<SlideModel*> next{&firstSlide}; !next.empty(); next.pop_front()) {
        const auto& slide = *next.front();
        const int depth = std::ranges::max(slide.Depth) + 1;
        for (const int id : slide.Targets()) {
            auto* target = FindSlide(id);
            if (!target)
                continue;
            target->ParentSlidesId.push_back(slide.id);
            if (target->Depth.empty())
                next.push_back(target);
            addDepth(*target, depth);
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
                    _branches.push_back({slide->id, depth + 1});
    }
    std::ranges::stable_sort(_branches, std::greater(), &Branch::MaxDepth);
}

ChapterProgressTracker::Way ChapterProgressTracker::FollowBack(const Branch& branch) const
{
    Way way;
    const auto* slide = FindSlide(branch.LastSlideId);
    for (int depth = branch.MaxDepth - 1; slide && depth >= 2; --depth) {
        slide = FindParent(*slide, depth);
        if (slide && !way.insert(slide->id).second)
            break;
    }
    return way;
}

SlideModel* ChapterProgressTracker::FindParent(const SlideModel& slide, int depth) const
{
    for (const int id : slide.ParentSlidesId)
        if (auto* parent = FindSlide(id); parent && Contains(parent->Depth, depth))
            return parent;
    return nullptr;
}

// The one on which the player was, as long as it passes here; else the longest that does.
const ChapterProgressTracker::Branch* ChapterProgressTracker::GetBranch(const SlideModel& slide)
{
    constexpr size_t mostSteps = 100'000;
    if (_branches.empty())
        return nullptr;
    if (!_current) {
        _current = &_branches.front();
        _way = FollowBack(*_current);
    } else if (!_way.contains(slide.id) && !slide.IsLastSlide()) {
        size_t steps = 0;
        for (const auto& branch : _branches) {
            auto way = FollowBack(branch);
            if (way.contains(slide.id)) {
                _current = &branch;
                _way = std::move(way);
                break;
            }
            steps += way.size() + 1;
            if (steps > mostSteps)
                break;
        }
    }
    return _current;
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
    const bool isOneStepOn = _lastDepth && Contains(currentSlide.Depth, *_lastDepth + 1);
    _lastDepth = isOneStepOn ? *_lastDepth + 1 : std::ranges::max(currentSlide.Depth);
    return int(float(*_lastDepth) / float(branch->MaxDepth) * 100);
}

std::vector<int> ChapterProgressTracker::GetLastSlides() const
{
    return _lastSlides;
}

SlideModel* ChapterProgressTracker::FindSlide(int id) const
{
    const auto found = _slides.find(id);
    return found == _slides.end() ? nullptr : found->second.get();
}

} // namespace Code
