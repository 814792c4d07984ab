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
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/OpenStory.h"
#include "story/widgets/choices/StoryStore.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

constexpr Seconds Patience = 15s;

} // namespace

void ChapterReplay::Construct(IGameplayService& gameplayService, const OpenStory& open,
    ICurrencyService& currencyService, IAccountService& accountService, StoryStore& store, ISaverService& saverService,
    IResetProgressService& resetProgressService, ISlotsProgress& slotsService, IPopupBuilderService& popups,
    IScenes& scenes)
{
    _gameplayService = &gameplayService;
    _open = &open;
    _currencyService = &currencyService;
    _accountService = &accountService;
    _store = &store;
    _saverService = &saverService;
    _resetProgressService = &resetProgressService;
    _slotsService = &slotsService;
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
    const bool isReset = _reset && _reset->IsDone() && !_reset->IsFailed();
    if (const char* const failure = isReset ? nullptr : co_await PrepareCoffee())
        co_return failure;
    if (const char* const failure = co_await ResetProgress())
        co_return failure;
    co_return co_await ReloadChapter();
}

// Reads the account, which tells how much coffee there is by now. False when the server doesn't answer.
Task<bool> ChapterReplay::IsAccountRead()
{
    const auto account = _accountService->UpdateAccount();
    co_await SettledWithin(Patience, account);
    co_return account.IsDone() && !account.IsFailed();
}

Task<const char*> ChapterReplay::PrepareCoffee()
{
    if (!co_await IsAccountRead())
        co_return "RestartProgress.Untouched";
    if (_currencyService->softCurrencyProperty() > 0)
        co_return nullptr;
    const TaskSource<> closed;
    const auto closing = _store->ClosedEvent.Subscribe([closed] { closed.Finish(); });
    if (!_store->Open(StoreButtonType::Coffee)) {
        Log::Error("Store screen is null!");
        co_return "Conspiracy.NoCoffee";
    }
    co_await closed.GetTask();
    co_await IsAccountRead();
    co_return _currencyService->softCurrencyProperty() > 0 ? nullptr : "Conspiracy.NoCoffee";
}

Task<const char*> ChapterReplay::ResetProgress()
{
    if (!_reset || (_reset->IsDone() && _reset->IsFailed()))
        _reset = Reset();
    const auto reset = *_reset;
    co_await SettledWithin(Patience, reset);
    if (!reset.IsDone())
        co_return "RestartProgress.Uncertain";
    co_return reset.IsFailed() ? "RestartProgress.Untouched" : nullptr;
}

// Begins the chapter again on the server. After a failure the saves tell whether the server has done it all the same.
Task<> ChapterReplay::Reset()
{
    const auto slot = _open->Slot();
    const auto chapter = _open->currentChapter;
    const auto reset = _resetProgressService->ResetProgressToChapter(slot, chapter);
    co_await Settled(reset);
    if (!reset.IsFailed())
        co_return;
    co_await OrLogged(_saverService->UpdateSaveData());
    if (_slotsService->HasRegisteredChapter(slot, chapter->id))
        reset.Result();
}

Task<const char*> ChapterReplay::ReloadChapter()
{
    try {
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
        ThrowIfStopped(LifeOf(*this));
        _gameplayService->HideLoadingScreen(); // the player waits no longer
        throw;
    } catch (const std::exception& error) {
        ThrowIfStopped(LifeOf(*this));
        Log::Error(QString("The chapter didn't open: ") + error.what());
    }
    _gameplayService->HideLoadingScreen();
    co_return "StoryLoading.Failed";
}

} // namespace Code
