/*
 * Turns the graph of slides into numbered branches and reads a percentage off them as the player
 * moves. Initialize has to run first: it gives the slides that can be reached their depths and
 * parents, creates branches from the last slides, and walks these backwards to mark the slides on
 * them. GetPassRate then divides the player's depth by the length of the current branch. Both are
 * remembered between calls, so its result depends on the slides it was asked about before.
 */
#include "story/gameplay/ChapterProgressTracker.h"

#include "platform/Log.h"

#include <algorithm>
#include <deque>

namespace Code {

void ChapterProgressTracker::Initialize(const Slides& slides)
{
    _slides.clear();
    for (const auto& slide : slides)
        if (slide)
            _slides.try_emplace(slide->id, slide);
    _marks.clear();
    _lastSlides.clear();
    _branches.clear();
    _currentBranch = _longBranch = 0;
    _lastDepth.reset();
    if (_slides.empty())
        return Log::Error("First slide is null.");
    const int firstSlide = _slides.begin()->first;
    DetermineDepths(firstSlide);
    CreateBranches();
    FillBranches(firstSlide);
}

// Breadth first, every slide once; one that is reached again only gains a parent and a depth.
void ChapterProgressTracker::DetermineDepths(int firstSlide)
{
    _marks[firstSlide].Depths.insert(1);
    for (std::deque<int> next{firstSlide}; !next.empty(); next.pop_front()) {
        const int slide = next.front();
        // Only the greatest depth known by now is passed on. If 1 leads to 2 and 3, 2 to 3, and 3
        // to 4, slide 3 gets the depths 2 and 3, but slide 4 only gets 4.
        const int depth = std::ranges::max(_marks[slide].Depths) + 1;
        for (const int id : _slides.at(slide)->Targets()) {
            if (!_slides.contains(id))
                continue;
            auto& target = _marks[id];
            target.Parents.insert(slide);
            if (target.Depths.empty())
                next.push_back(id);
            target.Depths.insert(depth);
        }
    }
}

// One for each combination of last slide, parent and depth of the parent. A chapter with more than `most` is measured
// along the first ones.
void ChapterProgressTracker::CreateBranches()
{
    constexpr size_t most = 100'000;
    for (const auto& [id, slide] : _slides) {
        if (!slide->IsLastSlide())
            continue;
        _lastSlides.push_back(id);
        // In that example, parent 3 has the depths 2 and 3, so slide 4 ends two branches, of 3 and
        // 4 slides. A last slide that can't be reached has no parents and gets no branch.
        for (const int parent : _marks[id].Parents)
            for (const int depth : _marks[parent].Depths)
                if (_branches.size() < most)
                    _branches.push_back({int(_branches.size()) + 1, id, depth + 1});
    }
}

// Where thousands of branches are thousands of slides long, the last ones aren't followed to their beginning.
void ChapterProgressTracker::FillBranches(int firstSlide)
{
    size_t stepsLeft = 500'000;
    for (auto& branch : _branches) {
        branch.Slides.insert(branch.LastSlideId);
        int slide = branch.LastSlideId;
        for (int depth = branch.MaxDepth - 1; depth >= 2 && stepsLeft > 0; --depth) {
            const auto parent = FindParent(slide, depth, stepsLeft);
            // A slide that is in the branch already means that the walk has run into a loop, so it
            // ends here.
            if (!parent || !branch.Slides.insert(*parent).second)
                break;
            slide = *parent;
            _marks[slide].Branches.insert(branch.Index);
            MarkLongest(_marks[slide], branch);
        }
        branch.Slides.insert(firstSlide);
    }
    const auto longest = std::ranges::max_element(_branches, {}, &Branch::MaxDepth);
    _longBranch = longest == _branches.end() ? 0 : longest->Index;
}

std::optional<int> ChapterProgressTracker::FindParent(int slide, int depth, size_t& stepsLeft) const
{
    for (const int id : _marks.at(slide).Parents) {
        if (stepsLeft == 0)
            break;
        --stepsLeft;
        if (_marks.at(id).Depths.contains(depth))
            return id;
    }
    return std::nullopt;
}

void ChapterProgressTracker::MarkLongest(Marks& slide, const Branch& branch) const
{
    const auto* known = FindBranch(slide.LongestBranch);
    // On a tie the earlier branch stays.
    if (!known || known->MaxDepth < branch.MaxDepth)
        slide.LongestBranch = branch.Index;
}

const ChapterProgressTracker::Branch* ChapterProgressTracker::GetBranch(const Marks& slide)
{
    // The player keeps their branch as long as it holds the slide, so that the length measured
    // against changes only when it must.
    if (_currentBranch == 0 || _branches.size() == 1)
        _currentBranch = _longBranch;
    else if (!slide.Branches.contains(_currentBranch) && FindBranch(slide.LongestBranch))
        _currentBranch = slide.LongestBranch;
    return FindBranch(_currentBranch);
}

int ChapterProgressTracker::GetPassRate(const SlideModel& currentSlide)
{
    const auto marks = _marks.find(currentSlide.id);
    if (marks == _marks.end() || marks->second.Depths.empty())
        return 0;
    const auto& depths = marks->second.Depths;
    const auto* branch = GetBranch(marks->second);
    if (!branch)
        return 0;
    if (currentSlide.IsLastSlide())
        return 100;
    // Tells by which way the player came. In the example above, slide 3 straight after slide 1 is
    // at 2 of 4, so 50 percent; by way of slide 2 it is at 3 of 4, so 75.
    const bool isOneStepOn = _lastDepth && depths.contains(*_lastDepth + 1);
    _lastDepth = isOneStepOn ? *_lastDepth + 1 : std::ranges::max(depths);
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

} // namespace Code
