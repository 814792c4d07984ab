#include "characters/LookDtoService.h"

#include "story/model/ContentRequests.h"

namespace Code {

void LookDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
}

template <class T>
Task<LookRecords<T>> LookDtoService::Load(const QString& path, Progress progress)
{
    return LoadContent<std::vector<T>>(
        *_requestService, GetContentUrl(*_appServerService, path), std::move(progress), {});
}

Task<LookRecords<MakeupDto>> LookDtoService::GetMakeupDto(int storyId, Progress progress, QString locale)
{
    return Load<MakeupDto>(QString("/Makeups/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<HairStylesDto>> LookDtoService::GetHairStylesDto(int storyId, Progress progress, QString locale)
{
    return Load<HairStylesDto>(QString("/Hairstyles/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<EmotionDto>> LookDtoService::GetEmotionsDto(int chapterId, Progress progress)
{
    return Load<EmotionDto>(QString("/Emotions?chapterId=%1").arg(chapterId), progress);
}

Task<LookRecords<BodyDto>> LookDtoService::GetBodiesDto(int chapterId, Progress progress)
{
    return Load<BodyDto>(QString("/Bodies?chapterId=%1").arg(chapterId), progress);
}

Task<LookRecords<AppearanceDto>> LookDtoService::GetAppearancesDto(int storyId, Progress progress, QString locale)
{
    return Load<AppearanceDto>(QString("/Appearance/%1/?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<AccessoryDto>> LookDtoService::GetAccessoriesDto(int storyId, Progress progress, QString locale)
{
    return Load<AccessoryDto>(QString("/Accessories/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<CostumesDto>> LookDtoService::GetCostumesDto(int storyId, Progress progress, QString locale)
{
    return Load<CostumesDto>(QString("/Costumes/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<CompositePartCharacterDto>> LookDtoService::GetNewCostumesDto(
    int storyId, Progress progress, QString locale)
{
    return Load<CompositePartCharacterDto>(QString("/outfits/%1?locale=%2").arg(storyId).arg(locale), progress);
}

Task<LookRecords<CharacterDto>> LookDtoService::GetCharactersDto(int storyId, Progress progress, QString locale)
{
    return Load<CharacterDto>(QString("/Characters/%1/?locale=%2").arg(storyId).arg(locale), progress);
}

} // namespace Code
