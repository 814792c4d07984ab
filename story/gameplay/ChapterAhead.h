#pragma once

#include "story/model/ChapterModel.h"
#include "story/model/StoryModel.h"

namespace Code {

class IChaptersDtoService;
class IItemsDtoService;
class ILocalizationManager;
class ISlidesDtoService;
class IStatGroupsDtoService;
class LookDtoService;
struct AppSettingsConfig;

// Requests the records of the chapter that will probably open, while the saves that decide it are still being read.
class ChapterAhead
{
public:
    void Construct(const AppSettingsConfig& settings, const ILocalizationManager& localization,
        ISlidesDtoService& slides, IChaptersDtoService& chapters, LookDtoService& looks, IItemsDtoService& items,
        IStatGroupsDtoService& statGroups);

    void Ask(const StoryModel& story, const ChapterModel& chapter) const;
    // Requests only its people, clothes and things: a story's page does so as soon as it offers the chapter.
    void AskForPeople(const StoryModel& story, const ChapterModel& chapter) const;

private:
    const AppSettingsConfig* _settings = nullptr;
    const ILocalizationManager* _localization = nullptr;
    ISlidesDtoService* _slides = nullptr;
    IChaptersDtoService* _chapters = nullptr;
    LookDtoService* _looks = nullptr;
    IItemsDtoService* _items = nullptr;
    IStatGroupsDtoService* _statGroups = nullptr;
};

} // namespace Code
