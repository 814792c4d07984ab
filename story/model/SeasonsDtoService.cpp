/*
 * Requests seasons from the content server, for one story or for all at once. Both methods build a
 * URL with the locale in its query and leave loading and parsing to LoadContent.
 */
#include "story/model/SeasonsDtoService.h"

#include "story/model/ContentRequests.h"

namespace Code {

void SeasonsDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<Shared<std::vector<SeasonDto>>> SeasonsDtoService::GetSeasonsDto(int storyId, QString locale, std::stop_token stop)
{
    // Story 12 with locale "en" gives "/Seasons/12?locale=en".
    const auto url = GetContentUrl(*_appServerService, "/Seasons/" + QString::number(storyId) + "?locale=" + locale);
    return LoadContent<std::vector<SeasonDto>>(*_requestService, url, {}, stop);
}

Task<Shared<OrderedMap<int, std::vector<SeasonDto>>>> SeasonsDtoService::GetAllStoriesSeasonsDto(
    QString locale, std::stop_token stop)
{
    const auto url = GetContentUrl(*_appServerService, "/SeasonsAll/?locale=" + locale);
    // The map's keys are integers, each with its own list of seasons.
    return LoadContent<OrderedMap<int, std::vector<SeasonDto>>>(*_requestService, url, {}, stop);
}

} // namespace Code
