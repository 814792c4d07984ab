#include "economy/TimersService.h"

#include "economy/SendQuietly.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {
const QString ADDITIVE_TIMERS_URL = "user/timer/check?timerType=%1";
}

void TimersService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<std::optional<TimerData>> TimersService::GetTimerStatus(TimerType type)
{
    auto request = RequestData::Get(_appServerService->GetBackendURL() + ADDITIVE_TIMERS_URL.arg(int(type)));
    request.IsPatient = type == TimerType::Adds;
    request.IsUnhurried = type == TimerType::Coffee || type == TimerType::NewbiePackage; // nobody has tapped on them
    return AskQuietly<TimerData>(*_requestService, request);
}

} // namespace Code
