#pragma once

#include "menu/cards/StoryCardData.h"

namespace Code {

class ChaptersModelsStorage;
class ISlotsService;
struct AppSettingsConfig;

// Tells how far the player got with each story.
class NovelStatusesService
{
public:
    void Construct(ISlotsService& slotsService, ChaptersModelsStorage& chapters, const AppSettingsConfig& settings);
    StoryUserStatusEnum GetStatusNovel(const StoryModel& story) const;

private:
    ISlotsService* _slotsService = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    const AppSettingsConfig* _settings = nullptr;
};

} // namespace Code
