#include "economy/ads/AdsApi.h"

#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {
constexpr auto ADDITIVE_URL = "user/timer/ads";
}

void AdsApi::Construct(IRequestService& requestService, IAppServerService& appServerService)
{
    _requestService = &requestService;
    _appServerService = &appServerService;
}

Task<RequestResponse> AdsApi::ConfirmSeeAd()
{
    auto request = RequestData::Get(_appServerService->GetBackendURL() + ADDITIVE_URL);
    request.IsChange = true;
    request.FailedBefore = 0; // whoever owes it tries again, and has to know whether it has left
    request.Timeout = 60;     // a late one would still count
    return _requestService->SendWebRequest(std::move(request));
}

} // namespace Code
