/*
 * Fetches chapters' records, for one story or for all at once. Both methods build an address that
 * carries the locale and return the task of LoadContent, without keeping or changing anything.
 */
#include "story/model/ChaptersDtoService.h"

#include "story/model/ContentRequests.h"

namespace Code {

void ChaptersDtoService::Construct(IRequestService& requestService, IAppServerService& appServerService)
{
    _requestService = &requestService;
    _appServerService = &appServerService;
}

Task<Shared<std::vector<ChapterDto>>> ChaptersDtoService::GetChaptersDto(
    int storyId, QString locale, std::stop_token stop)
{
    // For story 12 and the locale ru the path ends in 12?locale=ru.
    const auto url = GetContentUrl(*_appServerService, "/Chapters/" + QString::number(storyId) + "?locale=" + locale);
    return LoadContent<std::vector<ChapterDto>>(*_requestService, url, {}, stop);
}

Task<Shared<OrderedMap<int, std::vector<ChapterDto>>>> ChaptersDtoService::GetAllStoriesChaptersDto(
    QString locale, std::stop_token stop)
{
    const auto url = GetContentUrl(*_appServerService, "/ChaptersAll/?locale=" + locale);
    // The map's keys are the stories' ids.
    return LoadContent<OrderedMap<int, std::vector<ChapterDto>>>(*_requestService, url, {}, stop);
}

} // namespace Code
