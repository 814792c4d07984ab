#pragma once

#include "story/model/ContentRequests.h"

namespace Code {

class ILocalizationManager;

// Tells in which language somebody reads a chapter that comes in single files: not every one is translated.
class ChapterLanguages
{
public:
    void Construct(IAppServerService& server, IRequestService& requests, ILocalizationManager& localization);

    // The one that they have chosen, unless the content says otherwise.
    Task<QString> Find(int chapterId, QString chosen, std::stop_token stop) const;

private:
    ContentRequests _content;
    ILocalizationManager* _localization = nullptr;
};

} // namespace Code
