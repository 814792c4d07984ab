#include "menu/description/StoryRestart.h"

#include "economy/ICurrencyService.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "platform/Container.h"
#include "platform/SettledWithin.h"
#include "save/IResetProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "server/IAccountService.h"
#include "ui/popups/IPopupBuilderService.h"

#include <QScopeGuard>

namespace Code {

namespace {

constexpr Seconds Patience = 15s;
constexpr Seconds LongestPause = 30s; // the player may be waiting for the answer

constexpr auto Untouched = "RestartProgress.Untouched";

} // namespace

void StoryRestart::Construct(IResetProgressService& resetProgressService, IAccountService& accountService,
    ICurrencyService& currencyService, ISaverService& saverService, ISlotsService& slotsService,
    StoryCardDataFactory& storyCardDataFactory, IPopupBuilderService& popupBuilderService, Container& scene)
{
    _life = scene.Life();
    _resetProgressService = &resetProgressService;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _saverService = &saverService;
    _slotsService = &slotsService;
    _storyCardDataFactory = &storyCardDataFactory;
    _popupBuilderService = &popupBuilderService;
}

Task<StoryRestart::Outcome> StoryRestart::Restart(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter)
{
    if (IsUncertain(card->StoryModel->id)) {
        TellUncertain();
        co_return Outcome::Failed;
    }
    if (!co_await IsServerThere()) {
        Tell(Untouched);
        co_return Outcome::Failed;
    }
    if (_currencyService->softCurrencyProperty() <= 0)
        co_return Outcome::NoCoffee;
    const auto reset = Reset(card, chapter);
    co_await SettledWithin(Patience, reset);
    if (!reset.IsDone())
        TellUncertain();
    else if (reset.IsFailed())
        Tell(Untouched);
    co_return reset.IsDone() && !reset.IsFailed() ? Outcome::Restarted : Outcome::Failed;
}

void StoryRestart::TellUncertain() const
{
    Tell("RestartProgress.Uncertain");
}

// Also tells how much coffee there is by now.
Task<bool> StoryRestart::IsServerThere()
{
    const auto account = _accountService->UpdateAccount();
    co_await SettledWithin(Patience, account);
    co_return account.IsDone();
}

Task<> StoryRestart::Reset(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter)
{
    const int storyId = card->StoryModel->id;
    _running.insert(storyId);
    const auto ended = qScopeGuard([=, this] { _running.erase(storyId); });
    const auto reset = chapter ? _resetProgressService->ResetProgressToChapter(storyId, chapter)
                               : _resetProgressService->ResetStoryProgress(storyId);
    co_await Settled(reset);
    if (reset.IsFailed() && !co_await IsResetAllTheSame(storyId, (chapter ? chapter : card->CurrentChapter)->id))
        reset.Result();
    Restarted(co_await _storyCardDataFactory->Renew(card));
}

// What belongs to a restart may have failed after the server had begun the story again. Only the server knows.
Task<bool> StoryRestart::IsResetAllTheSame(int storyId, int chapterId)
{
    for (Seconds pause = 2s;; pause = std::min(2 * pause, LongestPause)) {
        const auto reading = _saverService->UpdateSaveData();
        co_await Settled(reading);
        if (!reading.IsFailed())
            break;
        co_await DelayRealtime(pause);
    }
    co_return !_slotsService->HasRegisteredChapter(storyId, chapterId);
}

void StoryRestart::Tell(const char* what) const
{
    Forget(NewSimpleErrorOkPopup(*_popupBuilderService, "Settings.Error.Exclamation", what, "GameUpdateWidget.Ok")
               .CreateAndShow());
}

} // namespace Code
