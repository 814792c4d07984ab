/*
 * Checks in what order a restart of a slot has its progress and its log forgotten. Memory takes
 * the part of the slots and of the log at once and writes both kinds of request into one list. The
 * clears it hands out stay open until the test ends them by hand, so overlapping restarts can be
 * stepped through and the list compared in between.
 */
#include "platform/FrameLoop.h"
#include "save/ResetProgressService.h"
#include "story/log/IStoryChronicleService.h"
#include "tests/story/StoryRules.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// Writes down what is forgotten, in its order. The chapters' saves take their time.
struct Memory : FakeSlots, IStoryChronicleService
{
    FrameLoop loop;
    std::vector<QString> forgotten;
    // One source for each call of Forget, in the order of the calls. Clearing forgotten leaves
    // these alone, so their indices go on counting.
    std::vector<TaskSource<>> chapters;

    static QString Name(StorySlot slot) { return QString("slot %1 of story %2").arg(slot.Index).arg(slot.StoryId); }
    Task<> Forget(const QString& what)
    {
        // Written down when asked, not when finished: a name in the list says that the clear has
        // begun.
        forgotten.push_back(what);
        return chapters.emplace_back().GetTask();
    }
    Task<> ClearStoryData(StorySlot slot) override { return Forget(Name(slot)); }
    Task<> ClearToChapterData(StorySlot slot, Shared<ChapterModel> chapter) override
    {
        return Forget(QString("%1 from %2").arg(Name(slot)).arg(chapter->order));
    }
    void SaveReplicaData(StorySlot, int, const SlideModel&) override {}
    void SaveChoiceData(StorySlot, int, const SlideModel&, const ChoiceModel&) override {}
    void SaveItemChoiceData(StorySlot, int, const SlideModel&, int) override {}
    std::map<int, int> GetEarned(StorySlot, const std::set<int>&) const override { return {}; }
    void ClearData(StorySlot slot) override { forgotten.push_back("the log of " + Name(slot)); }
};

TEST(ResetProgressTest, OneRestartOfASlotFollowsAnotherAlsoWhenTheFirstFails)
{
    Memory memory;
    FakeChapterSaves saves;
    ResetProgressService resets;
    resets.Construct(memory, memory, saves, &memory, nullptr);
    const auto chapter = std::make_shared<ChapterModel>(ChapterDto{.id = 9, .order = 3}, nullptr);
    const StorySlot slot{5, 2}, other{5, 1};

    // Nothing is finished yet when all three have been asked for.
    const auto first = resets.ResetProgressToChapter(slot, chapter, Finished(true)),
               second = resets.ResetStoryProgress(slot), elsewhere = resets.ResetStoryProgress(other);
    // Two entries for three restarts: the second one of slot 2 waits, while slot 1 depends on
    // nobody.
    EXPECT_THAT(memory.forgotten, ElementsAre("slot 2 of story 5 from 3", "slot 1 of story 5"));
    memory.forgotten.clear();
    memory.chapters.at(0).Fail(std::runtime_error("the server refuses"));
    EXPECT_TRUE(first.IsFailed());
    // The failure itself lets the waiting restart begin, which becomes index 2.
    EXPECT_THAT(memory.forgotten, ElementsAre("slot 2 of story 5")) << "the log stays with the progress";
    memory.chapters.at(1).Finish();
    EXPECT_FALSE(resets.IsRunning(other));
    EXPECT_TRUE(resets.IsRunning(slot));
    memory.chapters.at(2).Finish();
    EXPECT_TRUE(second.IsDone());
    // Each log goes after the progress of its own slot.
    EXPECT_THAT(memory.forgotten,
        ElementsAre("slot 2 of story 5", "the log of slot 1 of story 5", "the log of slot 2 of story 5"));
}

TEST(ResetProgressTest, WithoutAChapterOrALeaveNothingIsForgotten)
{
    Memory memory;
    FakeChapterSaves saves;
    ResetProgressService resets;
    resets.Construct(memory, memory, saves, &memory, nullptr);
    EXPECT_TRUE(resets.ResetProgressToChapter({5, 1}, nullptr, Finished(true)).IsDone());
    // A missing chapter ends quietly, a refused leave as a failure.
    EXPECT_TRUE(resets.ResetProgressToChapter({5, 1}, std::make_shared<ChapterModel>(), Finished(false)).IsFailed());
    EXPECT_THAT(memory.forgotten, IsEmpty());
}

} // namespace
