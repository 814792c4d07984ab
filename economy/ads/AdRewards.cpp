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
constexpr Seconds PauseAfterFailure = 5s;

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
    return GiveAll();
}

Task<> AdRewards::GiveAll()
{
    if (!_giving || _giving->IsDone())
        _giving = GiveOneByOne();
    return *_giving;
}

Task<> AdRewards::GiveOneByOne()
{
    for (auto owed = Read(); !owed.empty(); owed = Read()) {
        const auto player = _accountService->GetUId();
        const bool isGiven = co_await TryToGive(owed.front());
        if (player != _accountService->GetUId())
            continue; // what is owed now is somebody else's
        if (!isGiven) {
            co_await Delay(PauseAfterFailure);
            continue;
        }
        owed = Read();
        owed.erase(owed.begin());
        Write(owed);
        co_await Delay(1s); // the account follows a moment later
        co_await OrLogged(_accountService->UpdateAccount());
        if (_sounds)
            _sounds->PlayPaymentSound();
    }
}

// False when there was no clear answer.
Task<bool> AdRewards::TryToGive(Owed reward)
{
    try {
        if (!reward.chapter)
            co_return co_await TryToGiveForMenuAd(reward);
        const auto [storyId, slot, chapterId, _] = *reward.chapter;
        co_return (co_await _currencyService->AccrualAdBonusRequest(storyId, slot, chapterId)).has_value();
    } catch (const JsonError& error) {
        Log::Error(error.what());
    }
    co_return false;
}

// The server gives each time it is told. So it is told once, and after an unclear answer its timer tells what came of
// it.
Task<bool> AdRewards::TryToGiveForMenuAd(Owed reward)
{
    const auto player = _accountService->GetUId();
    const auto timer = co_await _timersService->GetTimerStatus(TimerType::Adds);
    if (!timer || player != _accountService->GetUId())
        co_return false;
    const int left = timer->timerData.value_or(0);
    if (reward.adsLeft && left != *reward.adsLeft) // fewer: it was given; more: a new day, and nobody can tell
        co_return true;
    auto owed = Read();
    owed.front().adsLeft = left;
    Write(owed);
    const auto response = co_await _adsApi->ConfirmSeeAd();
    co_return response.IsCompleted() || response.IsRefused();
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
