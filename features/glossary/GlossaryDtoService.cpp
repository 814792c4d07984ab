#include "features/glossary/GlossaryDtoService.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr int CacheLifetime = 5 * 60; // seconds

} // namespace

void GlossaryDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

Task<GlossaryDtoService::Articles> GlossaryDtoService::GetArticles(int storyId, QString locale, std::stop_token stop)
{
    auto request =
        RequestData::Get(QString("%1/%2/GlossaryArticles/%3?locale=%4")
                             .arg(_appServerService->GetAdminPanelUrl(), NameOf(_appServerService->AdminPanelRout()))
                             .arg(storyId)
                             .arg(locale));
    request.IsResendAfterError = false;
    request.FailedBefore = 0; // the player looks on, and hears within seconds
    request.Source = stop;
    try {
        if (auto articles = Json::Read<std::vector<GlossaryArticleDto>>(co_await _requestService->SendRequest(request)))
            co_return std::make_shared<std::vector<GlossaryArticleDto>>(std::move(*articles));
    } catch (const JsonError& error) {
        Log::Error(error.what());
    }
    co_return nullptr;
}

Task<GlossaryDtoService::Articles> GlossaryDtoService::GetArticlesFromCache(
    int storyId, QString locale, std::stop_token stop)
{
    const auto now = [] { return FrameLoop::Current().Now(); };
    auto& known = _cache[storyId];
    if (known.Values && known.LocaleCode == locale && now() <= known.UpdateTime.addSecs(CacheLifetime)) {
        known.UpdateTime = now();
        co_return known.Values;
    }
    const auto articles = co_await GetArticles(storyId, locale, stop);
    if (articles)
        _cache[storyId] = {locale, now(), articles};
    co_return articles;
}

} // namespace Code
