/*
 * Declares the service that gets glossary articles from the server and remembers them by story.
 */
#pragma once

#include "content/GlossaryArticleDto.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "server/RequestData.h"

namespace Code {

class IAppServerService;
class IRequestService;

class GlossaryDtoService : public IGlossaryDtoService
{
public:
    using Articles = Shared<std::vector<GlossaryArticleDto>>;

    void Construct(IAppServerService& appServerService, IRequestService& requestService);

    // Asks the server each time and neither reads nor fills the cache.
    Task<Articles> GetArticles(int storyId, QString locale, std::stop_token stop) override;
    Task<Articles> GetArticlesFromCache(int storyId, QString locale, std::stop_token stop) override;

private:
    RequestData MakeRequest(int storyId, const QString& locale, std::stop_token stop) const;
    Task<Articles> Ask(RequestData request) const;

    // Counts only for the locale it was asked in; a look in another one loads anew.
    struct CachedItem
    {
        QString LocaleCode;
        QDateTime UpdateTime; // when it was read, or last looked at
        // Null in an entry that was made by a look but not yet filled.
        Articles Values;
    };

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    std::map<int, CachedItem> _cache; // by story
};

} // namespace Code
