#include "characters/LookDtoService.h"

namespace Code {

void LookDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _content = {appServerService, requestService};
}

Task<LookRecords<MakeupDto>> LookDtoService::GetMakeupDto(int storyId, Progress progress, QString locale)
{
    return _content.GetList<MakeupDto>(QString("/Makeups/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<HairStylesDto>> LookDtoService::GetHairStylesDto(int storyId, Progress progress, QString locale)
{
    return _content.GetList<HairStylesDto>(QString("/Hairstyles/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<EmotionDto>> LookDtoService::GetEmotionsDto(int chapterId, Progress progress)
{
    return _content.GetList<EmotionDto>(QString("/Emotions?chapterId=%1").arg(chapterId), progress);
}

Task<LookRecords<BodyDto>> LookDtoService::GetBodiesDto(int chapterId, Progress progress)
{
    return _content.GetList<BodyDto>(QString("/Bodies?chapterId=%1").arg(chapterId), progress);
}

Task<LookRecords<AppearanceDto>> LookDtoService::GetAppearancesDto(int storyId, Progress progress, QString locale)
{
    return _content.GetList<AppearanceDto>(QString("/Appearance/%1/?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<AccessoryDto>> LookDtoService::GetAccessoriesDto(int storyId, Progress progress, QString locale)
{
    return _content.GetList<AccessoryDto>(QString("/Accessories/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<CostumesDto>> LookDtoService::GetCostumesDto(int storyId, Progress progress, QString locale)
{
    return _content.GetList<CostumesDto>(QString("/Costumes/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<CompositePartCharacterDto>> LookDtoService::GetNewCostumesDto(
    int storyId, Progress progress, QString locale)
{
    return _content.GetList<CompositePartCharacterDto>(
        QString("/outfits/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<CharacterDto>> LookDtoService::GetCharactersDto(int storyId, Progress progress, QString locale)
{
    return _content.GetList<CharacterDto>(QString("/Characters/%1/?locale=%2").arg(storyId).arg(locale), progress);
}

} // namespace Code
