#include "platform/FrameLoop.h"
#include "save/ResetProgressService.h"
#include "story/log/IStoryChronicleService.h"
#include "tests/story/FakeSlots.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// Writes down what is forgotten, in its order. The chapters' saves take their time.
struct Memory : FakeSlots, IStoryChronicleService
{
    FrameLoop loop;
    std::vector<QString> forgotten;
    std::vector<TaskSource<>> chapters;

    Task<> Forget(const QString& what)
    {
        forgotten.push_back(what);
        return chapters.emplace_back().GetTask();
    }
    Task<> ClearStoryData(int storyId) override { return Forget(QString("story %1").arg(storyId)); }
    Task<> ClearToChapterData(int storyId, Shared<ChapterModel> chapter) override
    {
        return Forget(QString("story %1 from %2").arg(storyId).arg(chapter->order));
    }
    void SaveReplicaData(int, int, int, const SlideModel&) override {}
    void SaveChoiceData(int, int, int, const SlideModel&, const ChoiceModel&) override {}
    void SaveItemChoiceData(int, int, int, const SlideModel&, int) override {}
    void ClearData(int storyId, int slot) override
    {
        forgotten.push_back(QString("log %1 of slot %2").arg(storyId).arg(slot));
    }
};

TEST(ResetProgressTest, OneRestartFollowsAnotherAlsoWhenTheFirstFails)
{
    Memory memory;
    memory.activeSlot = 2;
    ResetProgressService resets;
    resets.Construct(memory, &memory);
    const auto chapter = std::make_shared<ChapterModel>(ChapterDto{.id = 9, .order = 3}, nullptr);

    const auto first = resets.ResetStoryProgress(5), second = resets.ResetProgressToChapter(5, chapter),
               third = resets.ResetStoryProgress(6);
    EXPECT_THAT(memory.forgotten, ElementsAre("story 5"));
    memory.chapters.at(0).Finish();
    EXPECT_TRUE(first.IsDone());
    EXPECT_THAT(memory.forgotten, ElementsAre("story 5", "log 5 of slot 2", "story 5 from 3"));
    memory.forgotten.clear();
    memory.chapters.at(1).Fail(std::runtime_error("the server refuses"));
    EXPECT_TRUE(second.IsFailed());
    EXPECT_THAT(memory.forgotten, ElementsAre("story 6")) << "the log stays with the progress";
    memory.chapters.at(2).Finish();
    EXPECT_TRUE(third.IsDone());
}

TEST(ResetProgressTest, WithoutAChapterNothingIsForgotten)
{
    Memory memory;
    ResetProgressService resets;
    resets.Construct(memory, &memory);
    EXPECT_TRUE(resets.ResetProgressToChapter(5, nullptr).IsDone());
    EXPECT_THAT(memory.forgotten, IsEmpty());
}

} // namespace
