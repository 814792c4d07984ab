#pragma once

#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/ContentRequests.h"

namespace Code {

class ILocalizationManager;
class IStorySaves;

// What the hero is called in a save that isn't open.
class SavedHeroNames
{
public:
    void Construct(
        IStorySaves& saves, IAppServerService& server, IRequestService& requests, ILocalizationManager& localization);

    // As the player has named her, else as this chapter does. Empty when it doesn't tell.
    Task<QString> Find(StorySlot slot, Shared<ChapterModel> chapter, std::stop_token stop) const;

private:
    IStorySaves* _saves = nullptr;
    ContentRequests _content;
    ILocalizationManager* _localization = nullptr;
};

} // namespace Code
