/*
 * Asks the server for the slide records of one chapter in one language.
 */
#include "story/model/SlidesDtoService.h"

#include "story/model/ContentRequests.h"

namespace Code {

void SlidesDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<Shared<std::vector<SlideDto>>> SlidesDtoService::GetSlidesDto(int chapterId, QString locale, std::stop_token stop)
{
    // Chapter 12 in "ru" becomes "/Slides/12?locale=ru", which GetContentUrl turns into the url to
    // load.
    const auto url = GetContentUrl(*_appServerService, "/Slides/" + QString::number(chapterId) + "?locale=" + locale);
    return LoadContent<std::vector<SlideDto>>(*_requestService, url, {}, stop);
}

} // namespace Code
