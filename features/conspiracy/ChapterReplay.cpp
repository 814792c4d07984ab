/*
 * Restarts the open chapter in two stages: the server resets the progress, then the saves are read
 * and the story scene is loaded anew. The reset is handed to ChapterSteps, so a later attempt can
 * find the chapter given up and go straight to waiting for the result. Each stage returns the key
 * of a text when it fails, and RestartChapter shows that text in a popup. The waits for the server
 * are limited, but those for the store and for loading the story are not.
 */
#include "features/conspiracy/ChapterReplay.h"

#include "economy/ICurrencyService.h"
#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SettledWithin.h"
#include "save/IResetProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsProgress.h"
#include "server/IAccountService.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/OpenStory.h"
#include "story/widgets/choices/StoryStore.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

// Running out of patience ends only the wait, not the task, so IsDone has to be asked before a
// result is used.
constexpr Seconds Patience = 15s;

// Whether there is coffee by now. Ends with the account rather than with the story: whoever goes to the menu finds the
// chapter begun anew there.
Task<bool> HasCoffee(IAccountService& accounts, const ICurrencyService* currencies)
{
    const auto account = accounts.UpdateAccount();
    co_await SettledWithin(Patience, account);
    // Too late and failed count alike. The type matters: Reset passes NeverSent on without looking
    // into the saves.
    if (!account.IsDone() || account.IsFailed())
        throw NeverSent("nobody knows how much coffee there is");
    co_return currencies->softCurrencyProperty() > 0;
}

} // namespace

void ChapterReplay::Construct(IGameplayService& gameplayService, const OpenStory& open,
    ICurrencyService& currencyService, IAccountService& accountService, StoryStore& store, ISaverService& saverService,
    IResetProgressService& resetProgressService, ISlotsProgress& slotsService, ChapterSteps& steps,
    IPopupBuilderService& popups, IScenes& scenes)
{
    _gameplayService = &gameplayService;
    _open = &open;
    _currencyService = &currencyService;
    _accountService = &accountService;
    _store = &store;
    _saverService = &saverService;
    _resetProgressService = &resetProgressService;
    _slotsService = &slotsService;
    _steps = &steps;
    _popups = &popups;
    _scenes = &scenes;
}

Task<> ChapterReplay::RestartChapter()
{
    if (const char* const failure = co_await Restart())
        Forget(NewSimpleErrorOkPopup(*_popups, "Settings.Error.Exclamation", failure, "GameUpdateWidget.Ok")
                .CreateAndShow());
}

Task<const char*> ChapterReplay::Restart()
{
    if (const char* const failure = co_await ResetProgress()) {
        Forget(_steps->SavePlace()); // perhaps the reader was away meanwhile
        co_return failure;
    }
    co_return co_await ReloadChapter();
}

Task<const char*> ChapterReplay::ResetProgress()
{
    // A chapter that is already given up needs no second look at the coffee and no visit to the
    // store.
    if (!_steps->IsGivenUp()) {
        const auto hasCoffee = HasCoffee(*_accountService, _currencyService);
        // The reset gets the same coffee task that is awaited below, so the account is asked only
        // once for both.
        _steps->GiveUp(Reset(hasCoffee));
        co_await Settled(hasCoffee);
        if (hasCoffee.IsFailed())
            co_return "RestartProgress.Untouched";
        if (!hasCoffee.Result()) {
            if (!co_await BuyCoffee())
                co_return "Conspiracy.NoCoffee";
            // The first reset was tied to an answer of "no coffee". After the purchase a new one
            // takes its place, with the answer already given.
            _steps->GiveUp(Reset(Finished(true)));
        }
    }
    const auto reset = *_steps->Restart();
    co_await SettledWithin(Patience, reset);
    // Still under way: the server may yet carry it out, so the player is told that the outcome is
    // uncertain, not that nothing has changed.
    if (!reset.IsDone())
        co_return "RestartProgress.Uncertain";
    co_return reset.IsFailed() ? "RestartProgress.Untouched" : nullptr;
}

Task<bool> ChapterReplay::BuyCoffee()
{
    const TaskSource<> closed;
    // Subscribed before the store opens, so that its closing can't be missed. The subscription
    // lasts until this coroutine ends.
    const auto closing = _store->ClosedEvent.Subscribe([closed] { closed.Finish(); });
    if (!_store->Open(StoreButtonType::Coffee)) {
        Log::Error("Store screen is null!");
        co_return false;
    }
    co_await closed.GetTask();
    // Whether this update succeeds isn't asked. The balance known afterwards decides, even if it
    // is the old one.
    co_await Settled(HasCoffee(*_accountService, _currencyService));
    co_return _currencyService->softCurrencyProperty() > 0;
}

// Begins the chapter again on the server. After a failure the saves tell whether the server has done it all the same.
Task<> ChapterReplay::Reset(Task<bool> hasCoffee)
{
    // Taken before the first wait, so that the check at the end asks about the same slot and
    // chapter.
    const auto slot = _open->Slot();
    const auto chapter = _open->currentChapter;
    const auto reset = _resetProgressService->ResetProgressToChapter(slot, chapter, std::move(hasCoffee));
    try {
        co_return co_await reset;
    } catch (const NeverSent&) {
        throw;
    } catch (...) {
    }
    // This stands after the handlers because co_await isn't allowed inside one. If the saves can't
    // be read, the slots are asked as they are.
    co_await OrLogged(_saverService->UpdateSaveData());
    // A chapter that is still registered hasn't been reset, so Result() throws the first error
    // again. Otherwise the reset counts as done.
    if (_slotsService->HasRegisteredChapter(slot, chapter->id))
        reset.Result();
}

Task<const char*> ChapterReplay::ReloadChapter()
{
    try {
        // The saves come first, so that the story is loaded from the state after the reset.
        const auto reading = _saverService->UpdateSaveData();
        co_await SettledWithin(Patience, reading);
        if (!reading.IsDone())
            co_return "StoryLoading.Failed";
        reading.Result();
        _gameplayService->ShowLoadingScreen(_open->currentChapter);
        if (co_await _gameplayService->LoadStory()) {
            co_await _scenes->Load("Scenes/StoryScene");
            co_return nullptr;
        }
    } catch (const Cancelled&) {
        // If this object's own life has ended, this throws and the services below aren't touched
        // any more.
        ThrowIfStopped(LifeOf(*this));
        _gameplayService->HideLoadingScreen(); // the player waits no longer
        throw;
    } catch (const std::exception& error) {
        ThrowIfStopped(LifeOf(*this));
        Log::Error(QString("The chapter didn't open: ") + error.what());
    }
    // Reached when LoadStory says no and after each logged error, even one that came before the
    // loading screen was shown.
    _gameplayService->HideLoadingScreen();
    co_return "StoryLoading.Failed";
}

} // namespace Code
