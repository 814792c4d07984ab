#include "economy/ads/AdRewards.h"

#include "content/IMainAudioSource.h"
#include "economy/IChapterIds.h"
#include "economy/ICurrencyService.h"
#include "economy/ITimersService.h"
#include "economy/ads/AdsApi.h"
#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "save/PlayerPreferences.h"
#include "server/IAccountService.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

const QString OwedKey = "OwedAdRewards", PaidChaptersKey = "ChaptersWithPaidAds";
constexpr Seconds FirstPause = 5s, LongestPause = 5min;

} // namespace

void AdRewards::Construct(IAdsApi& adsApi, ITimersService& timersService, ICurrencyService& currencyService,
    IAccountService& accountService, PlayerPreferences& preferences, IMainAudioSource* sounds, IChapterIds* chapterIds,
    IPopupBuilderService* popups)
{
    _adsApi = &adsApi;
    _timersService = &timersService;
    _currencyService = &currencyService;
    _accountService = &accountService;
    _preferences = &preferences;
    _sounds = sounds;
    _chapterIds = chapterIds;
    _popups = popups;
}

void AdRewards::Owe(Owed reward)
{
    auto owed = Read();
    owed.push_back(reward);
    Write(owed);
    Begin(reward.chapter).pause.request_stop();
}

Task<> AdRewards::GiveAll()
{
    for (const auto owed = Read(); const auto& reward : owed)
        Begin(reward.chapter);
    co_return;
}

Task<> AdRewards::BeginDay()
{
    MenuAdsChanged();
    return Finished();
}

AdRewards::Lane& AdRewards::Begin(Chapter chapter)
{
    auto& lane = _lanes[Json::Write(chapter)];
    if (!lane.giving || lane.giving->IsDone())
        Forget(*(lane.giving = GiveWhatIsOwed(chapter)));
    return lane;
}

Task<> AdRewards::GiveWhatIsOwed(Chapter chapter)
{
    auto& lane = _lanes[Json::Write(chapter)];
    auto pause = FirstPause;
    for (auto owed = Read(); FindSame(owed, chapter) != owed.end(); owed = Read()) {
        const auto player = _accountService->GetUId();
        const auto answer = co_await TryToGive(chapter);
        if (player != _accountService->GetUId())
            co_return; // what is owed now is somebody else's
        if (answer != Answer::None) {
            owed = Read();
            owed.erase(FindSame(owed, chapter));
            Write(owed);
            if (chapter)
                NoteChapterPaid(FindContentId(*chapter));
            else
                MenuAdsChanged();
            co_await ShowOnBalance(answer);
            pause = FirstPause;
            continue;
        }
        lane.pause = {};
        const bool isCutShort = co_await IsCancelled(Delay(pause, lane.pause.get_token()));
        const bool isAnotherOwed = lane.pause.stop_requested();
        if (isCutShort && !isAnotherOwed)
            co_return; // the game ends
        pause = isAnotherOwed ? FirstPause : std::min(2 * pause, LongestPause);
    }
}

Task<> AdRewards::ShowOnBalance(Answer answer)
{
    co_await Delay(1s); // the account follows a moment later
    co_await OrLogged(_accountService->UpdateAccount());
    if (_sounds && answer == Answer::Paid)
        _sounds->PlayPaymentSound();
    if (_popups && answer == Answer::PaidBefore)
        Forget(NewSimpleOkPopup(
            *_popups, "Resrart.Attention", "ChapterEnd.AdPaid", "GameUpdateWidget.Ok", "ChapterEnd.AdPaid")
                .CreateAndShow(Life()));
}

Task<AdRewards::Answer> AdRewards::TryToGive(Chapter chapter)
{
    if (!chapter)
        co_return co_await TryToGiveForMenuAd() ? Answer::Paid : Answer::None;
    const auto bonus =
        co_await _currencyService->AccrualAdBonusRequest(chapter->storyID, chapter->saveSlot, FindContentId(*chapter));
    co_return !bonus ? Answer::None : bonus->Donuts > 0 ? Answer::Paid : Answer::PaidBefore;
}

int AdRewards::FindContentId(const ChapterBonusDto& chapter) const
{
    return _chapterIds ? _chapterIds->FindContentId(chapter) : chapter.chapterID;
}

// The server gives each time it is told. So it is told once, and after an unclear answer its timer tells what came of
// it.
Task<bool> AdRewards::TryToGiveForMenuAd()
{
    const auto player = _accountService->GetUId();
    const auto timer = co_await _timersService->GetTimerStatus(TimerType::Adds);
    if (!timer || player != _accountService->GetUId())
        co_return false;
    const int left = timer->timerData.value_or(0);
    auto owed = Read();
    auto& reward = *FindSame(owed, {});
    if (reward.adsLeft && left != *reward.adsLeft) // fewer: it was given; more: a new day, and nobody can tell
        co_return true;
    reward.adsLeft = left;
    Write(owed);
    const auto answer = co_await _adsApi->ConfirmSeeAd();
    // If nothing was given, whatever changes the timer from now on isn't this one.
    const bool isNothingGiven = answer.IsRefused() || answer.Status == RequestProcessStatus::Unsent;
    if (isNothingGiven && player == _accountService->GetUId()) {
        owed = Read();
        FindSame(owed, {})->adsLeft.reset();
        Write(owed);
    }
    co_return answer.IsCompleted();
}

int AdRewards::CountUntold(int adsLeft) const
{
    return int(std::ranges::count_if(
        Read(), [&](const Owed& reward) { return !reward.chapter && reward.adsLeft.value_or(adsLeft) == adsLeft; }));
}

bool AdRewards::IsChapterPaid(int chapterId) const
{
    const auto isForIt = [=, this](const Owed& reward) {
        return reward.chapter && FindContentId(*reward.chapter) == chapterId;
    };
    return std::ranges::any_of(Read(), isForIt) || std::ranges::count(ReadList<int>(PaidChaptersKey), chapterId) > 0;
}

void AdRewards::NoteChapterPaid(int chapterId)
{
    auto paid = ReadList<int>(PaidChaptersKey);
    paid.push_back(chapterId);
    _preferences->SetString(PaidChaptersKey, QString::fromUtf8(Json::Write(paid)));
}

// The first reward that is owed for this chapter, or for the menu.
std::vector<AdRewards::Owed>::iterator AdRewards::FindSame(std::vector<Owed>& owed, const Chapter& chapter)
{
    return std::ranges::find(owed, Json::Write(chapter), [](const Owed& one) { return Json::Write(one.chapter); });
}

template <class T>
std::vector<T> AdRewards::ReadList(const QString& key) const
{
    try {
        return Json::Read<std::vector<T>>(_preferences->GetString(key)).value_or(std::vector<T>());
    } catch (const JsonError& error) {
        Log::Error(error.what());
        return {};
    }
}

std::vector<AdRewards::Owed> AdRewards::Read() const
{
    return ReadList<Owed>(OwedKey);
}

void AdRewards::Write(const std::vector<Owed>& owed)
{
    _preferences->SetString(OwedKey, QString::fromUtf8(Json::Write(owed)));
}

} // namespace Code
