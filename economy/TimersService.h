#pragma once

#include "economy/ITimersService.h"

namespace Code {

class IAppServerService;
class IRequestService;

class TimersService : public ITimersService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);
    Task<std::optional<TimerData>> GetTimerStatus(TimerType type) override;

private:
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
};

} // namespace Code
