#pragma once

#include "story/model/ContentRequests.h"

namespace Code {

class ILocalizationManager;

// Tells in which language somebody reads a chapter that comes in single files: not every one is translated.
class ChapterLanguages
{
public:
    void Construct(IAppServerService& server, IRequestService& requests, ILocalizationManager& localization);

    // The chosen language, unless the server answers with the chapter in another one.
    Task<QString> Find(int chapterId, QString chosen, std::stop_token stop) const;

private:
    ContentRequests _content;
    ILocalizationManager* _localization = nullptr;
};

} // namespace Code
