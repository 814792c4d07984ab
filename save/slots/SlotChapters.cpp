#include "save/slots/SlotChapters.h"

#include "platform/FrameLoop.h"
#include "save/IChapterDataManager.h"
#include "save/ILocalStoryProgressService.h"
#include "save/SaveLanes.h"
#include "save/slots/ActiveSlots.h"
#include "save/slots/SlotRestart.h"
#include "save/slots/SlotsProgress.h"
#include "save/slots/StoryModelCache.h"
#include "story/gameplay/IRelationController.h"

namespace Code {

void SlotChapters::Construct(SlotsProgress& progress, ActiveSlots& active, SlotRestart& restart, StoryModelCache& cache,
    IChapterDataManager& chapters, IRelationController& relations, ILocalStoryProgressService& localProgress,
    SaveLanes& lanes)
{
    _progress = &progress;
    _active = &active;
    _restart = &restart;
    _cache = &cache;
    _chapters = &chapters;
    _relations = &relations;
    _localProgress = &localProgress;
    _lanes = &lanes;
}

void SlotChapters::BeginPlayer()
{
    _registration.reset();
    _beforeChapter.reset();
}

void SlotChapters::LoadForNewChapter(StorySlot slot)
{
    _beforeChapter = LoadBeforeChapter(slot);
}

Task<> SlotChapters::UntilRegistered()
{
    if (_registration)
        co_await IsCancelled(*_registration);
}

Task<SlotChapters::BeforeChapter> SlotChapters::LoadBeforeChapter(StorySlot slot)
{
    const auto player = _lanes->Player();
    _active->Choose(slot);
    const auto askedAt = FrameLoop::Current().RealTime();
    // Where no save is listed, none was loaded when the story was opened, and this device may still know chapters that
    // were given up on another one. So the slot itself is loaded, too.
    const bool isNew = _progress->GetLastChapter(slot) == 0;
    const auto loading =
        isNew ? _chapters->GetRemoteChapterProgress(slot) : Finished(std::optional<ChapterProgressData>());
    co_await _progress->Refresh();
    auto last = co_await loading;
    if (!isNew && _progress->GetLastChapter(slot) == 0)
        last = co_await _chapters->GetRemoteChapterProgress(slot);
    ThrowIfStopped(player);
    // Where no save is listed, the answer for the slot alone tells that, too, and it is the newer one.
    co_return BeforeChapter{
        slot, _progress->GetLastChapter(slot) == 0 ? _chapters->AskedAt(slot) : askedAt, last.has_value()};
}

// What was loaded ahead counts once.
Task<SlotChapters::BeforeChapter> SlotChapters::TakeBeforeChapter(StorySlot slot)
{
    const auto player = _lanes->Player();
    if (const auto ahead = std::exchange(_beforeChapter, std::nullopt)) {
        co_await Settled(*ahead);
        ThrowIfStopped(player);
        if (!ahead->IsFailed() && ahead->Result().Slot == slot && _lanes->MayGoBy(ahead->Result().AskedAt))
            co_return ahead->Result();
    }
    co_return co_await LoadBeforeChapter(slot);
}

Task<ChapterSaveResult> SlotChapters::SaveNewChapterAsync(
    StorySlot slot, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int slideId)
{
    const TaskSource<> registration; // ends on every way out
    _registration = registration.GetTask();
    const auto before = co_await TakeBeforeChapter(slot);
    if (_progress->HasRegisteredChapter(slot, currentChapter->id)) // meanwhile, here or on another device
        co_return _relations->GetAllCharactersRelations(slot, currentChapter->id) ? ChapterSaveResult::Taken
                                                                                  : ChapterSaveResult::ReadOnElsewhere;
    const bool isFirst = !previousChapter || previousChapter->id == currentChapter->id;
    const bool isGivenUpElsewhere = !isFirst && _progress->GetLastChapter(slot) == 0;
    if (before.IsBegunElsewhere || isGivenUpElsewhere)
        co_return ChapterSaveResult::ReadOnElsewhere;
    if (!_active->IsOpen(slot)) // a chapter would wake it, and put to rest what is read elsewhere
        throw Cancelled();
    _active->Begin(slot);
    if (_progress->GetLastChapter(slot) == 0 && previousChapter) // so there are no points, either
        _relations->AddChapterRelations(slot, previousChapter->id, {});
    _restart->ForgetLeftovers(slot, currentChapter->order);
    const auto result = co_await _chapters->SaveNewChapter(slot, currentChapter, previousChapter, slideId);
    if (result != ChapterSaveResult::ReadOnElsewhere)
        _progress->Stories().SetChapter(slot, {currentChapter->id, slideId, false});
    co_return result;
}

Task<ChapterSaveResult> SlotChapters::SaveCurrentChapterAsync(
    StorySlot slot, Shared<ChapterModel> chapterModel, int currentChoiceSlide)
{
    RequireProgress(slot);
    _progress->Stories().SetChapter(slot, {chapterModel->id, currentChoiceSlide, false});
    co_return co_await _chapters->SaveCurrentChapter(slot, chapterModel, currentChoiceSlide);
}

Task<ChapterSaveResult> SlotChapters::SaveLastChapterAsync(
    StorySlot slot, Shared<ChapterModel> currentModel, int slideId)
{
    RequireProgress(slot);
    _progress->Stories().SetChapter(
        slot, {currentModel->id, slideId, true}); // the menu may open before the server has it
    co_return co_await _chapters->SaveLastChapter(slot, currentModel, slideId);
}

void SlotChapters::NoteInSave(StorySlot slot, int chapterId, const std::function<void(ChapterPlace&)>& note)
{
    _chapters->NoteInSave(slot, chapterId, note);
}

void SlotChapters::RequireProgress(StorySlot slot) const
{
    if (!_progress->Stories().Find(slot)) // the server may have refused a new one
        _cache->Get(slot);
}

void SlotChapters::SaveSlide(StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom)
{
    if (slideId != GetLastSavedSlide(slot, chapterId)) // else the story was only opened there
        _active->ReadOn(slot);
    _localProgress->AddCurrentSlide(slot, chapterId, slideId, lastSlideWithZoom);
    _progress->Stories().SetSlide(slot, chapterId, slideId);
    _localProgress->SaveLocalProgress();
}

int SlotChapters::GetLastSavedSlide(StorySlot slot, int chapterId) const
{
    const auto slide = _localProgress->GetCurrentSlide(slot, chapterId);
    return slide ? *slide : _relations->GetLastSaveSlideId(slot, chapterId);
}

std::optional<int> SlotChapters::GetLastSlideWithZoom(StorySlot slot, int chapterId) const
{
    return _localProgress->GetLastSlideWithZoom(slot, chapterId);
}

Task<std::optional<ChapterRelations>> SlotChapters::LoadRemoteChapterDataById(StorySlot slot, int chapterId)
{
    RequireProgress(slot);
    // The server needn't be asked for points that are shown, as long as its list of all slots tells of no other save.
    if (chapterId == _progress->GetLastChapter(slot) && _chapters->IsLastPlaceKnown(slot))
        co_return _progress->GetChapterPlace(slot, chapterId).RelationProgress;
    co_return co_await _chapters->LoadRemoteChapterDataById(slot, chapterId);
}

Task<> SlotChapters::ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapterModel,
    int currentChoiceSlide, int charId, QString charName, int points, RelationOperation operation, bool needSave,
    IChangeStatPopup* storyScreen)
{
    RequireProgress(slot);
    co_await _chapters->LoadRelations(slot, chapterModel->id);
    co_await _relations->ApplyRelationOperationToCharacter(
        slot, chapterModel, currentChoiceSlide, charId, charName, points, operation, needSave, storyScreen);
}

Task<> SlotChapters::AddRelationProgressAsync(std::vector<StorySlot> slots_, Progress progress)
{
    co_await UntilRegistered();
    auto missing = co_await LoadRelations(slots_, progress);
    if (!missing.Outdated.empty()) {
        co_await OrLogged(_progress->Refresh()); // if that fails, the second loading tells what is missing
        missing = co_await LoadRelations(slots_, progress);
    }
    auto& all = missing.NotLoaded;
    std::ranges::copy(missing.Outdated, std::back_inserter(all));
    if (!all.empty())
        throw RelationsNotLoaded(std::move(all));
}

Task<SlotChapters::MissingRelations> SlotChapters::LoadRelations(std::vector<StorySlot> slots_, Progress progress)
{
    std::vector<StoryProgressModel> stories;
    for (const auto& slot : slots_)
        if (const auto* story = _progress->Stories().Find(slot))
            stories.push_back(*story);
        else
            stories.push_back({.StoryId = slot.StoryId, .SaveSlot = slot.Index});
    // Stories without any progress are asked for as well: else the points of another slot would stay in memory.
    MissingRelations missing;
    try {
        co_await _relations->LoadRelationProgress(std::move(stories), progress);
    } catch (const RelationsNotLoaded& error) {
        missing.NotLoaded = error.storyIds;
    }
    Report(progress, 1);
    co_await NextFrame();
    for (const auto& slot : slots_) {
        const int last = _progress->GetLastChapter(slot);
        const bool isLoaded = std::ranges::find(missing.NotLoaded, slot.StoryId) == missing.NotLoaded.end();
        if (isLoaded && last != 0 && !_relations->GetAllCharactersRelations(slot, last))
            missing.Outdated.push_back(slot.StoryId);
    }
    co_return missing;
}

} // namespace Code
