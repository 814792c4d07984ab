#pragma once

#include "menu/cards/StoryCardData.h"

namespace Code {

class ChaptersModelsStorage;
class ISlotsService;
struct AppSettingsConfig;

// Tells how far the player got with a story in one of its slots.
class NovelStatusesService
{
public:
    void Construct(ISlotsService& slotsService, ChaptersModelsStorage& chapters, const AppSettingsConfig& settings);
    StoryUserStatusEnum GetStatusNovel(const StoryModel& story, StorySlot slot) const;

private:
    ISlotsService* _slotsService = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    const AppSettingsConfig* _settings = nullptr;
};

} // namespace Code
