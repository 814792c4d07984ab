#include "characters/LookDtoService.h"

namespace Code {

void LookDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _content = {appServerService, requestService};
}

Task<LookRecords<MakeupDto>> LookDtoService::GetMakeupDto(const StoryContent& content)
{
    return _content.GetSpareList<MakeupDto>(
        QString("/Makeups/%1?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

Task<LookRecords<HairStylesDto>> LookDtoService::GetHairStylesDto(const StoryContent& content)
{
    return _content.GetSpareList<HairStylesDto>(
        QString("/Hairstyles/%1?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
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
    return _content.GetSpareList<AppearanceDto>(
        QString("/Appearance/%1/?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

Task<LookRecords<AccessoryDto>> LookDtoService::GetAccessoriesDto(const StoryContent& content)
{
    return _content.GetSpareList<AccessoryDto>(
        QString("/Accessories/%1?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

Task<LookRecords<CostumesDto>> LookDtoService::GetCostumesDto(const StoryContent& content)
{
    return _content.GetSpareList<CostumesDto>(
        QString("/Costumes/%1?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

Task<LookRecords<CompositePartCharacterDto>> LookDtoService::GetCompositeCostumesDto(const StoryContent& content)
{
    return _content.GetSpareList<CompositePartCharacterDto>(
        QString("/outfits/%1?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

Task<LookRecords<CharacterDto>> LookDtoService::GetCharactersDto(const StoryContent& content)
{
    return _content.GetList<CharacterDto>(
        QString("/Characters/%1/?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

} // namespace Code
