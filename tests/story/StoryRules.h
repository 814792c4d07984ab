/*
 * Gives story tests a running chapter without a server: real stats and relation services on top of
 * fake saves, slots and account. The fixture wires the services together and opens story 1 with
 * chapter 10; a test then changes points through its helpers and looks at the services or at the
 * collected errors. The stories storage starts without models, so a test that needs stats has to
 * hand its own story over first. Tasks that take frames are driven by stepping the fixture's loop.
 */
#pragma once

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/IChapterDataManager.h"
#include "save/SaveError.h"
#include "story/gameplay/RelationController.h"
#include "story/model/StatsService.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/story/FakeGameplay.h"
#include "tests/story/FakeSlots.h"
#include "tests/support/FakeServer.h"
#include "tests/ui/FakeLocalization.h"

#include <gmock/gmock.h>

namespace Code::inline StoryTests {

// The chapter saves of the server, by story.
struct FakeChapterSaves : IChapterDataManager
{
    // Looked up by story id alone; the slot number makes no difference here.
    std::map<int, ChapterProgressData> saved;
    // Filled by the tests. A chapter missing here has no place at all, which callers see as
    // nullopt.
    std::map<int, ChapterPlace> places; // by chapter
    std::set<int> failing;              // stories
    // The answer to all three kinds of chapter save; a test changes it to have them end
    // differently.
    ChapterSaveResult result = ChapterSaveResult::Taken;
    int asked = 0;

    Task<ChapterSaveResult> SaveNewChapter(StorySlot, Shared<ChapterModel>, Shared<ChapterModel>, int) override
    {
        return Finished(result);
    }
    Task<ChapterSaveResult> SaveCurrentChapter(StorySlot, Shared<ChapterModel>, int) override
    {
        return Finished(result);
    }
    Task<ChapterSaveResult> SaveLastChapter(StorySlot, Shared<ChapterModel>, int) override { return Finished(result); }
    void NoteInSave(StorySlot, int, const std::function<void(ChapterPlace&)>&) override {}
    Task<> LoadRelations(StorySlot, int) override { return Finished(); }
    Task<> ResetChapterData(StorySlot, int) override { return Finished(); }
    // Pretends that the chapter was saved right above the given number, so 1 gives 2.
    Task<int> SaveAbove(StorySlot, int savedAs) override { return Finished(savedAs + 1); }
    std::optional<ChapterPlace> GetChapterPlace(StorySlot, int chapterId) const override
    {
        return places.contains(chapterId) ? std::optional(places.at(chapterId)) : std::nullopt;
    }
    Task<> LoadPlaces(StorySlot, std::vector<int>) override { return Finished(); }
    Task<> LoadLastPlace(StorySlot, Question) override { return Finished(); }
    bool IsSettled(StorySlot) const override { return true; }
    Task<> SettleReading(StorySlot, Question) override { return Finished(); }
    Task<> RecallPlaces() override { return Finished(); }
    bool IsLastPlaceKnown(StorySlot) const override { return true; }
    std::optional<Seconds> AskedAt(StorySlot) const override { return FrameLoop::Current().RealTime(); }
    // Answers one frame later, so callers meet a task that isn't done yet and somebody has to step
    // the loop. The request is counted before the wait, so failing ones count too. A story in
    // failing throws, while one that simply has no save gives nullopt.
    Task<std::optional<ChapterProgressData>> GetRemoteChapterProgress(StorySlot slot) override
    {
        ++asked;
        co_await NextFrame();
        if (failing.contains(slot.StoryId))
            throw SaveError("no answer");
        co_return saved.contains(slot.StoryId) ? std::optional(saved[slot.StoryId]) : std::nullopt;
    }
    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot, int) override
    {
        return Finished(std::optional<ChapterRelations>());
    }
    Task<bool> SendUnsent() override { return Finished(false); }
};

// The rules of a running chapter on real relation points: story 1 with chapter 10 is open.
struct StoryRulesTest : testing::Test
{
    // Declared first and so destroyed last: the members below may still use the loop while they
    // go.
    FrameLoop loop;
    FakeLocalization localization;
    FakeChapterSaves saves;
    FakeSlots slotsService;
    FakeAccount account;
    OpenStory open;
    StoriesModelsStorage stories;
    StatsService stats;
    RelationController relations;
    std::vector<std::string> errors;
    // Must stay below errors. Members are destroyed in reverse order, so the listener is gone
    // before the vector it writes to.
    Subscription logging = Log::Listen([this](const Log::Line& line) {
        if (line.level == LogLevel::Error)
            errors.push_back(line.text.toStdString());
    });

    StoryRulesTest()
    {
        // The order matters: stats is built on the stories, and relations on stats, so each is
        // ready before the next one takes it.
        stats.Construct(stories);
        stats.Initialize();
        relations.Construct(saves, stats, localization, account);
        relations.Initialize();
        open.currentStoryModel = MakeStory(1);
        SetChapter(open, MakeChapter(10));
    }
    // Fills in the id only and registers the story nowhere; for its stats to be found a test
    // passes it to SetStoriesModels.
    static std::shared_ptr<StoryModel> MakeStory(int id)
    {
        auto story = std::make_shared<StoryModel>();
        story->id = id;
        return story;
    }
    static Shared<ChapterModel> MakeChapter(int id, int order = 1)
    {
        return std::make_shared<ChapterModel>(ChapterDto{.id = id, .order = order, .enabled = true}, nullptr);
    }
    void SetPoints(int characterId, int points, int chapterId = 10)
    {
        Change(characterId, points, RelationOperation::Set, chapterId);
    }
    // Applies the operation in slot 1 of story 1, whatever story is open. Each call makes a new
    // chapter model, so chapters are told apart by id and not by pointer.
    void Change(int characterId, int points, RelationOperation operation, int chapterId = 10, bool needSave = false,
        IChangeStatPopup* popup = nullptr)
    {
        relations
            .ApplyRelationOperationToCharacter(
                {1, 1}, MakeChapter(chapterId), 0, characterId, "Osip", points, operation, needSave, popup)
            .Result();
    }
    // Gives up stepping after 1000 frames, so a task that never ends can't hang the test run in
    // this loop.
    template <class T>
    auto Wait(const Task<T>& task)
    {
        for (int i = 0; i < 1000 && !task.IsDone(); ++i)
            loop.Step();
        return task.Result();
    }
};

} // namespace Code::inline StoryTests
