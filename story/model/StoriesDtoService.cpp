#include "story/model/StoriesDtoService.h"

#include "story/model/ContentRequests.h"

namespace Code {

void StoriesDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<Shared<std::vector<StoryDto>>> StoriesDtoService::GetStoriesDto(
    Progress progress, QString locale, std::stop_token stop)
{
    const auto url = _appServerService->GetAdminPanelUrl() + '/' + GetUrlPrefix() + "?locale=" + locale;
    return LoadContent<std::vector<StoryDto>>(*_requestService, url, std::move(progress), stop);
}

QString StoriesDtoService::GetUrlPrefix() const
{
    return NameOf(_appServerService->AdminPanelRout()) + "/Stories";
}

} // namespace Code
