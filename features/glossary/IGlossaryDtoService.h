#pragma once

#include "platform/Task.h"
#include "story/model/Models.h"

#include <QString>

namespace Code {

struct GlossaryArticleDto;

// The glossaries of the stories, as the content server tells them.
class IGlossaryDtoService
{
public:
    virtual ~IGlossaryDtoService() = default;
    // For whoever builds bundles. Null when the server didn't answer, or nothing that can be read.
    virtual Task<Shared<std::vector<GlossaryArticleDto>>> GetArticles(
        int storyId, QString locale, std::stop_token stop = {}) = 0;
    // For players who wait for it: asks the server once, and only for what nobody has looked at for five minutes.
    virtual Task<Shared<std::vector<GlossaryArticleDto>>> GetArticlesFromCache(
        int storyId, QString locale, std::stop_token stop = {}) = 0;
};

} // namespace Code
