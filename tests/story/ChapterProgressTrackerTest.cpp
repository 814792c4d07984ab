/*
 * Checks the percentage that ChapterProgressTracker gives for a slide, on small chapters made by
 * hand. MakeChapter builds the graph, Initialize takes it in, and GetRates asks for the slides of
 * one way in turn. The tracker is initialized again before another way is measured.
 */
#include "story/gameplay/ChapterProgressTracker.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// {{1, {2, 3}}, ...}: from slide 1 the story can go on with 2 or 3.
Slides MakeChapter(const std::vector<std::pair<int, std::vector<int>>>& slides)
{
    Slides chapter;
    for (const auto& [id, targets] : slides) {
        const auto slide = std::make_shared<SlideModel>();
        chapter.push_back(slide);
        slide->id = id;
        for (const int target : targets)
            slide->choices.emplace_back().slide = target;
    }
    return chapter;
}

std::vector<int> GetRates(ChapterProgressTracker& tracker, const Slides& chapter, const std::vector<int>& way)
{
    std::vector<int> rates;
    for (const int id : way)
        rates.push_back(tracker.GetPassRate(*FindSlide(chapter, id)));
    return rates;
}

TEST(ChapterProgressTrackerTest, MeasuresAlongTheBranchOnWhichThePlayerIs)
{
    ChapterProgressTracker tracker;
    // Slide 99 is not in the chapter and changes nothing: four slides make steps of 25.
    const auto line = MakeChapter({{1, {2}}, {2, {3}}, {3, {4, 99}}, {4, {}}});
    tracker.Initialize(line);
    EXPECT_THAT(GetRates(tracker, line, {1, 2, 3, 4}), ElementsAre(25, 50, 75, 100));

    // The way over 30 has four slides, the one over 41 five. Slides 1 and 2 are measured by the
    // longer one, 1/5 and 2/5, while 30 is the third of four and gives 75.
    const auto fork = MakeChapter({{1, {2}}, {2, {30, 31}}, {30, {5}}, {31, {41}}, {41, {6}}, {5, {}}, {6, {}}});
    tracker.Initialize(fork);
    EXPECT_THAT(tracker.GetLastSlides(), ElementsAre(5, 6));
    EXPECT_THAT(GetRates(tracker, fork, {1, 2, 30, 5}), ElementsAre(20, 40, 75, 100));
    tracker.Initialize(fork);
    EXPECT_THAT(GetRates(tracker, fork, {1, 2, 31, 41, 6}), ElementsAre(20, 40, 60, 80, 100));
}

TEST(ChapterProgressTrackerTest, SurvivesCyclesAndChaptersThatAreHardlyThere)
{
    ChapterProgressTracker tracker;
    const auto cycle = MakeChapter({{1, {2}}, {2, {1, 3}}, {3, {}}});
    tracker.Initialize(cycle);
    // 66 is two of three slides, cut down to a whole number; going back to 1 does not lower the
    // rate.
    EXPECT_THAT(GetRates(tracker, cycle, {2, 1, 3}), ElementsAre(66, 100, 100));

    const auto single = MakeChapter({{1, {}}});
    tracker.Initialize(single);
    EXPECT_THAT(GetRates(tracker, single, {1}), ElementsAre(0));
    tracker.Initialize({});
    EXPECT_EQ(tracker.GetPassRate(SlideModel()), 0);
}

TEST(ChapterProgressTrackerTest, IsMeasuredAnewWhenTheRestOfTheChapterArrives)
{
    auto chapter = MakeChapter({{1, {2}}, {2, {3}}, {3, {4}}, {4, {5}}, {5, {}}});
    ChapterProgressTracker tracker;
    auto beginning = chapter;
    // Only the copy loses its last two slides. If the three that are left still counted
    // afterwards, slide 1 would give 33 instead of 20.
    beginning[3] = beginning[4] = nullptr;
    tracker.Initialize(beginning);
    tracker.Initialize(chapter);
    EXPECT_THAT(GetRates(tracker, chapter, {1, 2, 3, 4, 5}), ElementsAre(20, 40, 60, 80, 100));
}

} // namespace
