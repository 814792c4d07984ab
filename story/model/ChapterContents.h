#pragma once

#include "core/AppSettingsConfig.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/ContentRequests.h"

namespace Code {

class ChaptersModelsStorage;
class ILocalizationManager;
class ISlotsService;

// Looks into the chapter that comes next in a slot before it is offered for a cup: it may be empty, or have been read
// under another name.
class ChapterContents
{
public:
    void Construct(const AppSettingsConfig& settings, IAppServerService& server, IRequestService& requests,
        const ChaptersModelsStorage& chapters, const ISlotsService& slotsService,
        const ILocalizationManager& localization);

    // True when another one comes next than was offered, or nothing.
    Task<bool> LookAhead(StorySlot slot, std::stop_token stop) const;

private:
    ContentRequests _content;
    const AppSettingsConfig* _settings = nullptr;
    const ChaptersModelsStorage* _chapters = nullptr;
    const ISlotsService* _slotsService = nullptr;
    const ILocalizationManager* _localization = nullptr;
};

} // namespace Code
