#include "menu/description/StoryRestart.h"

#include "economy/ICurrencyService.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "platform/AppLife.h"
#include "platform/Container.h"
#include "platform/SettledWithin.h"
#include "save/IResetProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsProgress.h"
#include "server/IAccountService.h"
#include "server/IServerWatch.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

constexpr Seconds Patience = 15s, PatienceWithASlowServer = 45s;
constexpr int Answers = 8;     // that a restart takes, one after another
constexpr Seconds Glance = 2s; // a server that was away gets so long, too: it may be back, and nobody has asked since
constexpr Seconds LongestPause = 30s; // the player may be waiting for the answer

constexpr auto Untouched = "RestartProgress.Untouched";

// Nothing where they know it.
const char* Explain(const Task<>& failed)
{
    try {
        failed.Result();
    } catch (const ReadOnElsewhere&) {
        return "RestartProgress.ReadOnElsewhere";
    } catch (const SaveRests&) {
        return nullptr;
    } catch (...) { // the player needn't know more
    }
    return Untouched;
}

} // namespace

void StoryRestart::Construct(IResetProgressService& resetProgressService, IAccountService& accountService,
    const IServerWatch& server, const AppLife& life, ICurrencyService& currencyService, ISaverService& saverService,
    ISlotsProgress& slotsService, StoryCardDataFactory& storyCardDataFactory, IPopupBuilderService& popupBuilderService)
{
    _resetProgressService = &resetProgressService;
    _accountService = &accountService;
    _server = &server;
    _life = &life;
    _currencyService = &currencyService;
    _saverService = &saverService;
    _slotsService = &slotsService;
    _storyCardDataFactory = &storyCardDataFactory;
    _popupBuilderService = &popupBuilderService;
}

Task<StoryRestart::Outcome> StoryRestart::Restart(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter)
{
    if (IsUncertain(card->Slot)) {
        TellUncertain();
        co_return Outcome::Failed;
    }
    _running.insert(card->Slot);
    const auto askedAt = FrameLoop::Current().RealTime();
    bool wasAway = false; // and may have read on elsewhere meanwhile
    const auto breaks = _life->PauseChanged.Subscribe([&](bool) { wasAway = true; });
    const bool isServerThere = co_await IsServerThere() && !wasAway;
    if (!isServerThere || _currencyService->softCurrencyProperty() <= 0) {
        _running.erase(card->Slot);
        if (!isServerThere)
            Tell(Untouched);
        co_return isServerThere ? Outcome::NoCoffee : Outcome::Failed;
    }
    const auto answerTook = FrameLoop::Current().RealTime() - askedAt;
    const auto reset = Reset(card, chapter);
    co_await SettledWithin(std::clamp(Answers * answerTook, Patience, PatienceWithASlowServer), reset);
    if (!reset.IsDone())
        TellUncertain();
    Forget(TellFailure(reset));
    co_return reset.IsDone() && !reset.IsFailed() ? Outcome::Restarted : Outcome::Failed;
}

Task<Shared<ChapterModel>> StoryRestart::FindBeginning(StorySlot slot, Shared<ChapterModel> chapter) const
{
    return _resetProgressService->FindBeginning(slot, std::move(chapter));
}

// Tells the player if the restart fails, even long after they have heard that it isn't certain yet.
Task<> StoryRestart::TellFailure(Task<> reset)
{
    co_await Settled(reset);
    if (const char* const why = reset.IsFailed() ? Explain(reset) : nullptr)
        Tell(why);
}

// A restart that began before the menu was left may still run.
bool StoryRestart::IsUncertain(StorySlot slot) const
{
    return _running.contains(slot) || _resetProgressService->IsRunning(slot);
}

void StoryRestart::TellUncertain() const
{
    Tell("RestartProgress.Uncertain");
}

// Whether the server answers. It also tells how much coffee there is by now.
Task<bool> StoryRestart::IsServerThere()
{
    const auto account = _accountService->UpdateAccount();
    co_await SettledWithin(Glance, account);
    co_await _server->WaitFor(account, Patience - Glance, {});
    co_return account.IsDone();
}

Task<> StoryRestart::Reset(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter)
{
    const auto reset = ResetOnServer(card, chapter);
    co_await Settled(reset);
    _running.erase(card->Slot);
    Ended(co_await _storyCardDataFactory->Renew(card));
    reset.Result();
}

Task<> StoryRestart::ResetOnServer(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter)
{
    const auto reset = chapter ? _resetProgressService->ResetProgressToChapter(card->Slot, chapter)
                               : _resetProgressService->ResetStoryProgress(card->Slot);
    try {
        co_return co_await reset;
    } catch (const NeverSent&) {
        throw;
    } catch (...) { // only the saves tell what has become of it
    }
    if (!co_await IsResetAllTheSame(card->Slot, card->CurrentChapter->id))
        reset.Result();
}

// A part of the restart may have failed after the server had begun the story again. Only the server knows, so it is
// asked until it answers.
Task<bool> StoryRestart::IsResetAllTheSame(StorySlot slot, int chapterId)
{
    for (Seconds pause = 2s;; pause = std::min(2 * pause, LongestPause)) {
        const auto reading = _saverService->UpdateSaveData();
        co_await Settled(reading);
        if (!reading.IsFailed())
            break;
        co_await DelayRealtime(pause);
    }
    co_return !_slotsService->HasRegisteredChapter(slot, chapterId);
}

void StoryRestart::Tell(const char* what) const
{
    Forget(NewSimpleErrorOkPopup(*_popupBuilderService, "Settings.Error.Exclamation", what, "GameUpdateWidget.Ok")
            .CreateAndShow());
}

} // namespace Code
