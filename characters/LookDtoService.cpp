/*
 * Asks the content server for look records, each method giving the path and the record type of its
 * kind. GetNamed serves the kinds that go by story and take the locale beside the path; emotions
 * and bodies go by chapter without a locale, and the characters write theirs into the path. The
 * requests all go through _content, so Construct has to run first, and each carries the content's
 * token.
 */
#include "characters/LookDtoService.h"

#include "story/model/TranslatedRecords.h"

namespace Code {

// The story's id replaces %1: for story 12, "/Makeups/%1?locale=" becomes "/Makeups/12?locale=".
// The path has to end in the open locale parameter, as the locale is handed over separately.
template <class T>
Task<LookRecords<T>> LookDtoService::GetNamed(const char* path, const StoryContent& content) const
{
    return _content.GetSpareTranslated<std::vector<T>>(
        QString(path).arg(content.storyId), content.locale, {}, content.token);
}

void LookDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _content = {appServerService, requestService};
}

Task<LookRecords<MakeupDto>> LookDtoService::GetMakeupDto(const StoryContent& content)
{
    return GetNamed<MakeupDto>("/Makeups/%1?locale=", content);
}

Task<LookRecords<HairStylesDto>> LookDtoService::GetHairStylesDto(const StoryContent& content)
{
    return GetNamed<HairStylesDto>("/Hairstyles/%1?locale=", content);
}

Task<LookRecords<EmotionDto>> LookDtoService::GetEmotionsDto(const StoryContent& content)
{
    return _content.GetSpareList<EmotionDto>(
        QString("/Emotions?chapterId=%1").arg(content.chapterId), {}, content.token);
}

Task<LookRecords<BodyDto>> LookDtoService::GetBodiesDto(const StoryContent& content)
{
    return _content.GetSpareList<BodyDto>(QString("/Bodies?chapterId=%1").arg(content.chapterId), {}, content.token);
}

Task<LookRecords<AppearanceDto>> LookDtoService::GetAppearancesDto(const StoryContent& content)
{
    return GetNamed<AppearanceDto>("/Appearance/%1/?locale=", content);
}

Task<LookRecords<AccessoryDto>> LookDtoService::GetAccessoriesDto(const StoryContent& content)
{
    return GetNamed<AccessoryDto>("/Accessories/%1?locale=", content);
}

Task<LookRecords<CostumesDto>> LookDtoService::GetCostumesDto(const StoryContent& content)
{
    return GetNamed<CostumesDto>("/Costumes/%1?locale=", content);
}

Task<LookRecords<CompositePartCharacterDto>> LookDtoService::GetCompositeCostumesDto(const StoryContent& content)
{
    return GetNamed<CompositePartCharacterDto>("/outfits/%1?locale=", content);
}

Task<LookRecords<CharacterDto>> LookDtoService::GetCharactersDto(const StoryContent& content)
{
    // Each arg fills the lowest number still open, so the order counts: story 12 in "en" gives
    // "/Characters/12/?locale=en".
    return _content.GetList<CharacterDto>(
        QString("/Characters/%1/?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

} // namespace Code
