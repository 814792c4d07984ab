/*
 * Enters the open chapter in its slot and reads the relation points that go with it. Prepare comes
 * first and notes whether the slot has the chapter already; the wrapped progress and
 * RegisterChapter go by that note. LoadRelations first waits for the new chapter's registration,
 * then asks for the points.
 */
#include "story/gameplay/ChapterRegistration.h"

#include "platform/Log.h"
#include "save/INewChapters.h"
#include "save/ISlotChapters.h"
#include "server/IAccountService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

void ChapterRegistration::Construct(const OpenStory& open, ISlotChapters& slotsService, INewChapters& newChapters,
    IAccountService& account, IRelationController& relations)
{
    _open = &open;
    _slotsService = &slotsService;
    _newChapters = &newChapters;
    _account = &account;
    _relations = &relations;
}

Task<> ChapterRegistration::LoadRelations(Progress progress, std::stop_token token)
{
    co_await Within(_newChapters->UntilRegistered(), token); // what is called off meanwhile reads no points
    co_await Within(_slotsService->AddRelationProgressAsync({_open->Slot()}, std::move(progress)), token);
}

Task<> ChapterRegistration::LoadRelationsOf(std::set<int> storyIds, std::stop_token token)
{
    std::vector<StorySlot> begun;
    // A story whose slot has no last chapter hasn't been begun, and its points aren't asked for.
    for (const int id : storyIds)
        if (const auto slot = _slotsService->GetActiveSlot(id); _slotsService->GetLastChapter(slot) != 0)
            begun.push_back(slot);
    return Within(_relations->LoadRelationsOfOthers(std::move(begun)), token);
}

void ChapterRegistration::Prepare(bool isRead)
{
    const int id = _open->currentChapter->id;
    _registeredId = _slotsService->HasRegisteredChapter(_open->Slot(), id) ? id : 0;
    _isDue = isRead && _registeredId == 0;
}

Progress ChapterRegistration::AskingForRegistration(Progress tell)
{
    constexpr float halfTheWay = 0.5F;
    // The progress keeps a pointer to this object, which therefore has to outlive the loading.
    return [this, tell = std::move(tell)](float part) {
        Report(tell, part);
        // The exchange clears the flag on its first use, so later reports don't ask again. A part
        // of exactly 0.5 is still too early.
        if (part > halfTheWay && std::exchange(_isDue, false))
            _newChapters->LoadForNewChapter(_open->Slot());
    };
}

// A new chapter takes the points over from the one before it only when it is registered. That costs a cup, so it comes
// once the chapter can be read.
Task<bool> ChapterRegistration::RegisterChapter()
{
    const auto chapter = _open->currentChapter;
    if (chapter->id == _registeredId)
        co_return true;
    // The slides must be loaded and not empty by now, as the first one's id is sent along.
    const auto result = co_await _slotsService->SaveNewChapterAsync(
        _open->Slot(), chapter, _open->previousChapter, _open->slides->front()->id);
    Forget(_account->UpdateAccount()); // it has cost a cup
    // Every other result counts as registered and lets the chapter open.
    if (result != ChapterSaveResult::ReadOnElsewhere)
        co_return true;
    Log::Error(QString("Chapter %1 could not be registered").arg(chapter->id));
    co_return false;
}

} // namespace Code
