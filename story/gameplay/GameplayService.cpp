/*
 * Opens a chapter for reading, or only for its wardrobe, by running its helpers in a fixed order
 * around the shared OpenStory. InitStory puts the story there, ShowLoadingScreen covers the wait,
 * and LoadStory finds the reader's chapter, loads it, checks it against what the player was
 * offered and registers it. A load runs under the stop token of the shown LoadedStory, through
 * which CallOff ends it. The story read before stays available until the new chapter is ready.
 */
#include "story/gameplay/GameplayService.h"

#include "core/AppSignals.h"
#include "platform/Log.h"
#include "save/ISlotsProgress.h"
#include "save/IStorySaves.h"
#include "server/IGameUpdateService.h"
#include "story/gameplay/ChapterAhead.h"
#include "story/gameplay/ChapterLoading.h"
#include "story/gameplay/ChapterRegistration.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/gameplay/StoryHero.h"
#include "story/gameplay/StoryLoadingScreen.h"
#include "story/gameplay/StoryTranslation.h"
#include "ui/parts/IconsService.h"

namespace Code {

void GameplayService::Construct(OpenStory& open, LoadedStories& stories, ReadersChapter& readersChapter,
    const ChapterAhead& ahead, StoryLoadingScreen& loadingScreen, ChapterLoading& loading,
    ChapterRegistration& registration, StoryTranslation& translation, StoryHero& hero, const ISlotsProgress& progress,
    IStorySaves& saves, SignalBus& signalBus, IGameUpdateService* gameUpdateService, IconsService* iconsService)
{
    _open = &open;
    _stories = &stories;
    _readersChapter = &readersChapter;
    _ahead = &ahead;
    _loadingScreen = &loadingScreen;
    _loading = &loading;
    _registration = &registration;
    _translation = &translation;
    _hero = &hero;
    _progress = &progress;
    _saves = &saves;
    _signalBus = &signalBus;
    _gameUpdateService = gameUpdateService;
    _iconsService = iconsService;
}

void GameplayService::Initialize()
{
    const auto stop = [this](const auto&) { CallOff(); };
    _needUpdate = _signalBus->Subscribe<NeedUpdateSignal>(stop);
    _calledOff = _signalBus->Subscribe<LoadingCalledOffSignal>(stop);
}

void GameplayService::Dispose()
{
    _needUpdate.End();
    _calledOff.End();
}

// Not a plain question: when the answer is true, the update popup has already been asked for, so
// callers just back out.
bool GameplayService::IsUpdateNeeded() const
{
    if (!_gameUpdateService || !_gameUpdateService->IsNeedUpdate())
        return false;
    Log::Error("Trying to load story, but need to update the game!");
    Forget(_gameUpdateService->CreatePopup());
    return true;
}

// Stops loading a story that can't be read yet. One that can goes on loading its rest.
void GameplayService::CallOff()
{
    if (const auto& story = _stories->Shown(); !story->IsRead)
        story->Loading.Stop();
}

Task<> GameplayService::InitStory(Shared<StoryModel> story, StorySlot slot)
{
    if (IsUpdateNeeded())
        co_return;
    // Comes before the icons, because Begin fills OpenStory, from which the id for them is read.
    _stories->Begin(story, slot);
    if (_iconsService)
        co_await _iconsService->PreloadStoryIcons(_open->GetStoryIdOfUsedUi());
}

void GameplayService::ResetStory()
{
    if (const auto& story = _stories->Shown(); !story->IsRead)
        story->End();
}

void GameplayService::GoOn()
{
    // Fired while the unread story is still the shown one, since CallOff leaves a read one alone.
    // The next call needs a story kept aside, so MayGoOn must have been true.
    _signalBus->Fire(LoadingCalledOffSignal());
    _stories->GoOn();
}

Task<bool> GameplayService::LoadStory(ToLoad what)
{
    if (IsUpdateNeeded())
        throw Cancelled(); // the player has been told why
    const auto story = _stories->Shown();
    const auto token = story->Loading.Restart();
    story->Translating.Stop();
    // Until NoteRead the story counts as unread, so CallOff may stop it, even when this is the
    // next chapter of a story already being read.
    story->IsRead = false;
    const bool isOffered = what.Costs != ToLoad::Price::Whatever;
    auto warning = _loadingScreen->WarnWhenOffline();
    // Held here and awaited only when the name is taken. Where the name can't be changed, an empty
    // save lets the same await serve both cases.
    const auto save = _open->CanChangeHeroName() ? _saves->LoadUserStoryGameDataAsync(_open->Slot())
                                                 : Finished(Optional<StorySave>());
    // Reading the points makes certain in which chapter the slot is.
    const auto relations = _registration->LoadRelations(_loadingScreen->Part(0.1F, 0.3F), token);
    co_await _readersChapter->LoadChapters(token);
    co_await relations;
    const bool isThere = co_await _readersChapter->Find(!what.IsWardrobe, token);
    // CallOffWithNews ends in a throw, so nothing below runs for an offer that no longer holds. If
    // nobody was asked, having read everything doesn't stop the load here.
    if (isOffered && (!isThere || _readersChapter->IsAllRead()))
        co_await CallOffWithNews(token);
    if (!isThere)
        co_return false;
    if (!what.IsWardrobe)
        Forget(_saves->SaveStoryAndGameData(_open->Slot()));
    _registration->Prepare(!what.IsWardrobe);
    if (!co_await LoadChapter(what.IsWardrobe, isOffered, token))
        co_return false;
    warning.End();
    if (!_hero->Find()) {
        Log::Error(QString("Couldn't find a main character on slides for chapter %1!").arg(_open->currentChapterId));
        co_return false;
    }
    const bool isNamed = what.Costs == ToLoad::Price::Cup && IsStill(*what.Chapter);
    // An unregistered chapter passes only if nobody was asked or the cup was named for this very
    // one. Offered for Nothing, it is called off before RegisterChapter; a registered one passes
    // at any price.
    if (isOffered && !isNamed && !_progress->HasRegisteredChapter(_open->Slot(), _open->currentChapter->id))
        co_await CallOffWithNews(token);
    if (!what.IsWardrobe) {
        co_await _registration->LoadRelationsOf(_readersChapter->OtherStories(), token);
        Forget(_readersChapter->LearnFollowing());
        if (!co_await Within(_registration->RegisterChapter(), token))
            co_return false;
    }
    _hero->TakeName(co_await Within(save, token));
    if (!what.IsWardrobe)
        co_await _loadingScreen->ClearBanners();
    _loadingScreen->Fill();
    // Drops the story kept aside, so it comes after the last step that can fail. A wardrobe visit
    // skips it and keeps the way back.
    if (!what.IsWardrobe)
        _stories->NoteRead();
    co_return true;
}

// The studio may have given it another id since a button has named it: then nothing has the old one any more.
bool GameplayService::IsStill(const ChapterModel& named) const
{
    const auto& now = *_open->currentChapter;
    // Say 12 was named and the current chapter has 15: with the same order and name it is still
    // the same one, unless the list also has a 12, which makes them two chapters.
    return now.ContentId() == named.ContentId() ||
           (!FindChapter(_open->chapters, &ChapterModel::id, named.ContentId()) && now.order == named.order &&
               now.name == named.name);
}

Task<> GameplayService::CallOffWithNews(std::stop_token token)
{
    co_await _readersChapter->LoadNews(token);
    throw Cancelled();
}

// Loads the chapter in which the reader seems to be. Only its slides tell whether theirs is among them, or whether
// there are any at all; if not, the search goes on with what is known by then.
Task<bool> GameplayService::LoadChapter(bool isWardrobe, bool isOffered, std::stop_token token)
{
    const auto slot = _open->Slot();
    while (true) {
        // Held by its own pointer, since Find below may put another chapter into OpenStory. Say 7
        // is loaded and its slides show that the reader is in 8: the ids differ, and the next
        // round loads 8.
        const auto chapter = _open->currentChapter;
        co_await _translation->TakeTitles(token);
        if (!co_await _loading->LoadContent(_stories->Shown(), _readersChapter->ContentOfChapter(token), isWardrobe))
            co_return false;
        _readersChapter->FindFollowing(*chapter);
        _readersChapter->LearnSlides(*chapter);
        if (!co_await _readersChapter->Find(!isWardrobe, token))
            co_return false;
        const bool isAllRead =
            !_readersChapter->IsPublished(*_open->currentChapter) || (!isWardrobe && _readersChapter->IsAllRead());
        if (isOffered && isAllRead)
            co_await CallOffWithNews(token);
        if (_open->currentChapter->ContentId() == chapter->ContentId()) {
            _open->currentChapterId = _open->currentChapter->id; // it may have turned out to be a part of the last one
            co_return !chapter->IsEmpty();
        }
        // An empty chapter that the slot hasn't registered ends the search, as does having read
        // everything; otherwise the loop tries the chapter found last.
        const bool isNotOut = chapter->IsEmpty() && !_progress->HasRegisteredChapter(slot, chapter->id);
        if (isNotOut || isAllRead) {
            _open->nextChapter = nullptr;
            co_return false;
        }
    }
}

void GameplayService::ShowLoadingScreen(Shared<ChapterModel> chapter)
{
    if (IsUpdateNeeded())
        return;
    if (!chapter)
        return Log::Error("chapter is null.");
    _ahead->Ask(*_open->currentStoryModel, *chapter);
    const auto story = _stories->Shown();
    story->Loading.Stop();
    _loadingScreen->Show(_open->currentStoryModel, chapter->season);
    if (!_open->currentChapter) // else the story's bundles are open already
        _loading->BeginStoryBundles(*story);
}

void GameplayService::HideLoadingScreen()
{
    _loadingScreen->Hide();
}

void GameplayService::CompleteFirstChapter()
{
    // Set before the event, so that its handlers already see the flag.
    _open->IsFirstChapterCompleted = true;
    OnFirstChapterComplete(_open->currentStoryId());
}

} // namespace Code
