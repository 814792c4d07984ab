#pragma once

#include "platform/Task.h"
#include "server/RequestData.h"

namespace Code {

class IAppServerService;
class IRequestService;

class IAdsApi
{
public:
    virtual ~IAdsApi() = default;
    // The player has watched the menu's advertisement. Each call that arrives pays: it is sent once.
    virtual Task<RequestResponse> ConfirmSeeAd() = 0;
};

class AdsApi : public IAdsApi
{
public:
    void Construct(IRequestService& requestService, IAppServerService& appServerService);
    Task<RequestResponse> ConfirmSeeAd() override;

private:
    IRequestService* _requestService = nullptr;
    IAppServerService* _appServerService = nullptr;
};

} // namespace Code
