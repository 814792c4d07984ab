#include "economy/ads/AdRewards.h"

#include "content/IMainAudioSource.h"
#include "economy/ICurrencyService.h"
#include "economy/ITimersService.h"
#include "economy/ads/AdsApi.h"
#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "save/PlayerPreferences.h"
#include "server/IAccountService.h"

namespace Code {

namespace {

const QString OwedKey = "OwedAdRewards";
constexpr Seconds FirstPause = 5s, LongestPause = 5min;

} // namespace

void AdRewards::Construct(IAdsApi& adsApi, ITimersService& timersService, ICurrencyService& currencyService,
    IAccountService& accountService, PlayerPreferences& preferences, IMainAudioSource* sounds)
{
    _adsApi = &adsApi;
    _timersService = &timersService;
    _currencyService = &currencyService;
    _accountService = &accountService;
    _preferences = &preferences;
    _sounds = sounds;
}

Task<> AdRewards::Owe(Owed reward)
{
    auto owed = Read();
    owed.push_back(std::move(reward));
    Write(owed);
    _pause.request_stop();
    return GiveAll();
}

Task<> AdRewards::GiveAll()
{
    if (!_giving || _giving->IsDone())
        _giving = GiveUntilNothingIsOwed();
    return *_giving;
}

Task<> AdRewards::GiveUntilNothingIsOwed()
{
    for (auto pause = FirstPause;; pause = std::min(2 * pause, LongestPause)) {
        co_await GiveWhatTheServerGives();
        if (Read().empty())
            co_return;
        _pause = {};
        if (co_await IsCancelled(Delay(pause, _pause.get_token()))) {
            if (!_pause.stop_requested())
                co_return; // the game ends
            pause = FirstPause; // another one has been watched
        }
    }
}

Task<> AdRewards::GiveWhatTheServerGives()
{
    const auto player = _accountService->GetUId();
    bool isMenuAdOpen = false; // the server's count can tell of one only
    for (const auto owed = Read(); const auto& reward : owed) {
        if (!reward.chapter && isMenuAdOpen)
            continue;
        const bool isGiven = co_await TryToGive(reward);
        if (player != _accountService->GetUId())
            co_return; // what is owed now is somebody else's
        if (!isGiven) {
            isMenuAdOpen |= !reward.chapter;
            continue;
        }
        auto left = Read();
        left.erase(FindSame(left, reward));
        Write(left);
        co_await Delay(1s); // the account follows a moment later
        co_await OrLogged(_accountService->UpdateAccount());
        if (_sounds)
            _sounds->PlayPaymentSound();
    }
}

Task<bool> AdRewards::TryToGive(Owed reward)
{
    if (!reward.chapter)
        co_return co_await TryToGiveForMenuAd();
    const auto [storyId, slot, chapterId, _] = *reward.chapter;
    co_return (co_await _currencyService->AccrualAdBonusRequest(storyId, slot, chapterId)).has_value();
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
    co_return (co_await _adsApi->ConfirmSeeAd()).IsCompleted();
}

// All that the menu owes is alike.
std::vector<AdRewards::Owed>::iterator AdRewards::FindSame(std::vector<Owed>& owed, const Owed& reward)
{
    return std::ranges::find_if(
        owed, [&](const Owed& one) { return Json::Write(one.chapter) == Json::Write(reward.chapter); });
}

std::vector<AdRewards::Owed> AdRewards::Read() const
{
    try {
        return Json::Read<std::vector<Owed>>(_preferences->GetString(OwedKey)).value_or(std::vector<Owed>());
    } catch (const JsonError& error) {
        Log::Error(error.what());
        return {};
    }
}

void AdRewards::Write(const std::vector<Owed>& owed)
{
    _preferences->SetString(OwedKey, QString::fromUtf8(Json::Write(owed)));
}

} // namespace Code
