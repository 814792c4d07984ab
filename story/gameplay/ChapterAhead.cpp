/*
 * Sends content requests early and drops their results, so that later calls for the same records
 * may find them under way. It acts only when content comes from the server. Ask requests slides
 * and chapters first and then hands over to AskForPeople, which can also be called alone and so
 * checks the delivery itself.
 */
#include "story/gameplay/ChapterAhead.h"

#include "characters/LookDtoService.h"
#include "core/ILocalizationManager.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "story/model/IStoriesServices.h"
#include "story/model/ItemModel.h"
#include "story/model/SlideDto.h"
#include "story/model/StatGroups.h"

namespace Code {

void ChapterAhead::Construct(const AppSettingsConfig& settings, const ILocalizationManager& localization,
    ISlidesDtoService& slides, IChaptersDtoService& chapters, LookDtoService& looks, IItemsDtoService& items,
    IStatGroupsDtoService& statGroups)
{
    _settings = &settings;
    _localization = &localization;
    _slides = &slides;
    _chapters = &chapters;
    _looks = &looks;
    _items = &items;
    _statGroups = &statGroups;
}

// The Russian slides come first, as they name the files that are needed.
void ChapterAhead::Ask(const StoryModel& story, const ChapterModel& chapter) const
{
    if (_settings->ContentDelivery != ContentDelivery::Server)
        return;
    // Both codes are read before the requests start: the Russian one for the files' names, the
    // current one for the reader's texts.
    const auto locale = _localization->CurrentLocaleCode(), original = _localization->RuLocaleCode();
    ContentRequests::AskAhead([&] {
        Forget(_slides->GetSlidesDto(chapter.ContentId(), original));
        Forget(_chapters->GetChaptersDto(story.id, original));
        // With Russian as the current language this would repeat the first request.
        if (locale != original)
            Forget(_slides->GetSlidesDto(chapter.ContentId(), locale));
    });
    AskForPeople(story, chapter);
}

void ChapterAhead::AskForPeople(const StoryModel& story, const ChapterModel& chapter) const
{
    if (_settings->ContentDelivery != ContentDelivery::Server)
        return;
    const auto locale = _localization->CurrentLocaleCode();
    // Shared by the look requests below, all in the current language; only the characters are
    // asked for in Russian.
    const StoryContent content{.storyId = story.id, .chapterId = chapter.ContentId(), .locale = locale};
    ContentRequests::AskAhead([&] {
        if (StoryModelsLoader::HasPeople(story.isCompositeWardrobe, story.migratedFromLegacyHeight))
            Forget(_looks->GetCharactersDto({.storyId = story.id, .locale = _localization->RuLocaleCode()}));
        // The two wardrobe kinds use different records: a composite one is put together from
        // bodies, costumes and hair, with optional parts only where the story has them, while the
        // other kind needs its costumes alone.
        if (story.isCompositeWardrobe) {
            Forget(_looks->GetEmotionsDto(content));
            Forget(_looks->GetBodiesDto(content));
            Forget(_looks->GetCompositeCostumesDto(content));
            Forget(_looks->GetHairStylesDto(content));
            if (story.hasChoiceAppearance)
                Forget(_looks->GetAppearancesDto(content));
            if (story.supportsAccessories)
                Forget(_looks->GetAccessoriesDto(content));
            if (story.supportsMakeup)
                Forget(_looks->GetMakeupDto(content));
        } else {
            Forget(_looks->GetCostumesDto(content));
        }
        Forget(_items->GetItemsDto(story.id, {}, locale));
        Forget(_statGroups->GetStatGroupsDto(story.id, {}));
    });
}

} // namespace Code
