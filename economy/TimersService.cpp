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
    const auto url = _appServerService->GetBackendURL() + ADDITIVE_TIMERS_URL.arg(int(type));
    return AskQuietly<TimerData>(*_requestService, RequestData::Get(url));
}

} // namespace Code
