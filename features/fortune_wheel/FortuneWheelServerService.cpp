/*
 * Sends the wheel's three requests and sorts out what their answers mean. Callers of a check share
 * one TaskSource in _check, which is finished by the request with the latest number. Spins and
 * choices are built by Once, which turns resending off, so a lost answer is reported as Unclear
 * instead of being sent again. The two sides meet in _spin: a check first waits for the spin kept
 * there.
 */
#include "features/fortune_wheel/FortuneWheelServerService.h"

#include "features/fortune_wheel/FortuneWheelPrizes.h"
#include "platform/StopAfter.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr auto CHECK = "user/fortune/check";
constexpr auto SPIN = "user/fortune/spin";
constexpr auto SELECT = "user/fortune/select_image";
constexpr int VERSION = 4; // of the answers that this game can read
constexpr Seconds CheckPatience = 5s, BackgroundPatience = 1min;
constexpr Seconds LongestDoubt = 8s; // for the answer to something that is sent only once

struct SpinDto
{
    int count = 0;
    int version = VERSION;
};
BOOST_DESCRIBE_STRUCT(SpinDto, (), (count, version))

struct SelectDto
{
    int image = 0;
};
BOOST_DESCRIBE_STRUCT(SelectDto, (), (image))

FortuneOutcome OutcomeOf(const RequestResponse& response)
{
    if (response.IsCompleted())
        return FortuneOutcome::Done;
    return response.IsRefused() ? FortuneOutcome::Refused : FortuneOutcome::Unclear;
}

} // namespace

void FortuneWheelServerService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<std::optional<FortuneWheelCheckResponseDto>> FortuneWheelServerService::CheckFortuneWheelAsync(bool isPatient)
{
    if (!_check)
        _check.emplace();
    // The task has to be taken before AskForCheck starts, because that empties _check when it
    // finishes it.
    const auto answer = _check->GetTask();
    Forget(AskForCheck(++_checks, isPatient));
    return answer;
}

Task<> FortuneWheelServerService::AskForCheck(int number, bool isPatient)
{
    if (_spin) // what the server says before it has heard of the spin is soon wrong
        co_await Settled(*_spin);
    auto request = RequestData::Get(_appServerService->GetBackendURL() + CHECK);
    request.IsResendAfterError = false;
    request.IsPatient = isPatient;
    // The limit is set up after the wait for the spin, so that this wait doesn't use up the time
    // meant for the check.
    request.Source = StopAfter(isPatient ? BackgroundPatience : CheckPatience);
    auto check = (co_await _requestService->Ask<FortuneWheelCheckResponseDto>(request)).Record;
    // A later question has been asked meanwhile, and its answer will serve all who wait. If checks
    // 1 and 2 are both under way, number 1 finds _checks at 2 and leaves _check untouched.
    if (number != _checks)
        co_return;
    // Keeps the value below the last mark of 100: 99 stays 99, 100 becomes 0 and 130 becomes 30.
    if (check)
        check->rage_value %= FortuneRageMax;
    // Emptied before finishing, so that a caller who wakes up and asks again gets a new source and
    // not the one just used.
    const auto waiting = std::exchange(_check, std::nullopt);
    waiting->Finish(std::move(check));
}

template <class Body>
RequestData FortuneWheelServerService::Once(const char* path, const Body& body) const
{
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, body);
    request.IsResendAfterError = false;
    request.Source = StopAfter(LongestDoubt);
    return request;
}

Task<FortuneSpinAnswer> FortuneWheelServerService::SpinFortuneWheelAsync(FortuneWheelSpinType type)
{
    // Kept in the member and not in a local, so that AskForCheck can wait for it. It stays there
    // after it has ended, until the next spin replaces it.
    _spin = _requestService->Ask<std::vector<FortuneWheelSpinResponseDto>>(Once(SPIN, SpinDto{GetSpinCount(type)}));
    const auto answer = co_await *_spin;
    // A readable answer without any turn isn't Done, because there would be no prize to show.
    if (answer.Record && !answer.Record->empty())
        co_return FortuneSpinAnswer{FortuneOutcome::Done, *answer.Record};
    co_return FortuneSpinAnswer{answer.IsRefused() ? FortuneOutcome::Refused : FortuneOutcome::Unclear};
}

Task<FortuneOutcome> FortuneWheelServerService::SelectAsync(int outfitId)
{
    co_return OutcomeOf(co_await _requestService->SendWebRequest(Once(SELECT, SelectDto{outfitId})));
}

} // namespace Code
