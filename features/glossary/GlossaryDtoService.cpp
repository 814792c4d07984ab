/*
 * Gets a story's glossary articles from the server, either afresh or through a cache with one
 * entry for each story. Both ways build the request in MakeRequest and send it with Ask; the
 * cached one leaves the choice of language to Translated, which gets a function to ask with. A
 * null result means that no articles came.
 */
#include "features/glossary/GlossaryDtoService.h"

#include "platform/FrameLoop.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "story/model/TranslatedRecords.h"

namespace Code {

namespace {

constexpr int CacheLifetime = 5 * 60; // seconds

} // namespace

void GlossaryDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

RequestData GlossaryDtoService::MakeRequest(int storyId, const QString& locale, std::stop_token stop) const
{
    auto request = RequestData::Get(QString("%1/%2/GlossaryArticles/%3?locale=%4")
            .arg(_appServerService->GetAdminPanelUrl(), NameOf(_appServerService->AdminPanelRout()))
            .arg(storyId)
            .arg(locale));
    request.Source = std::move(stop);
    return request;
}

Task<GlossaryDtoService::Articles> GlossaryDtoService::Ask(RequestData request) const
{
    const auto answer = co_await _requestService->Ask<std::vector<GlossaryArticleDto>>(std::move(request));
    // Null tells a failed request from a story whose list is empty.
    co_return answer.Record ? std::make_shared<std::vector<GlossaryArticleDto>>(*answer.Record) : nullptr;
}

Task<GlossaryDtoService::Articles> GlossaryDtoService::GetArticles(int storyId, QString locale, std::stop_token stop)
{
    return Ask(MakeRequest(storyId, locale, std::move(stop)));
}

Task<GlossaryDtoService::Articles> GlossaryDtoService::GetArticlesFromCache(
    int storyId, QString locale, std::stop_token stop)
{
    // A function, because time passes while the answer is awaited and the entry needs the time
    // after it.
    const auto now = [] { return FrameLoop::Current().Now(); };
    auto& known = _cache[storyId];
    if (known.Values && known.LocaleCode == locale && now() <= known.UpdateTime.addSecs(CacheLifetime)) {
        // Each look prolongs the entry: read at 12:00 and looked at again at 12:04, it lasts until
        // 12:09.
        known.UpdateTime = now();
        co_return known.Values;
    }
    const auto ask = [=, this](const QString& language, std::stop_token stop) {
        auto request = MakeRequest(storyId, language, std::move(stop));
        if (language == "ru")
            request.FailedBefore = 0; // the player is waiting, and hears of a failure within seconds
        request.IsEndedByRefusal = true;
        return Ask(std::move(request));
    };
    const auto articles = co_await Translated<Articles>(locale, stop, ask);
    // A failure isn't stored, so the next call asks again. Success replaces the story's entry,
    // even one in another language.
    if (articles)
        _cache[storyId] = {locale, now(), articles};
    co_return articles;
}

} // namespace Code
