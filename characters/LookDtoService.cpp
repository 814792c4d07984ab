#include "characters/LookDtoService.h"

#include "story/model/OriginalTexts.h"

namespace Code {

// `path` ends in the language.
template <class T>
Task<LookRecords<T>> LookDtoService::GetNamed(const char* path, const StoryContent& content) const
{
    const auto get = [=, this](const QString& language, std::stop_token stop) {
        return _content.GetSpareList<T>(QString(path).arg(content.storyId).arg(language), {}, stop);
    };
    return WithAllTexts<std::vector<T>>(content.locale, content.token, get);
}

void LookDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _content = {appServerService, requestService};
}

Task<LookRecords<MakeupDto>> LookDtoService::GetMakeupDto(const StoryContent& content)
{
    return GetNamed<MakeupDto>("/Makeups/%1?locale=%2", content);
}

Task<LookRecords<HairStylesDto>> LookDtoService::GetHairStylesDto(const StoryContent& content)
{
    return GetNamed<HairStylesDto>("/Hairstyles/%1?locale=%2", content);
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
    return GetNamed<AppearanceDto>("/Appearance/%1/?locale=%2", content);
}

Task<LookRecords<AccessoryDto>> LookDtoService::GetAccessoriesDto(const StoryContent& content)
{
    return GetNamed<AccessoryDto>("/Accessories/%1?locale=%2", content);
}

Task<LookRecords<CostumesDto>> LookDtoService::GetCostumesDto(const StoryContent& content)
{
    return GetNamed<CostumesDto>("/Costumes/%1?locale=%2", content);
}

Task<LookRecords<CompositePartCharacterDto>> LookDtoService::GetCompositeCostumesDto(const StoryContent& content)
{
    return GetNamed<CompositePartCharacterDto>("/outfits/%1?locale=%2", content);
}

Task<LookRecords<CharacterDto>> LookDtoService::GetCharactersDto(const StoryContent& content)
{
    return _content.GetList<CharacterDto>(
        QString("/Characters/%1/?locale=%2").arg(content.storyId).arg(content.locale), {}, content.token);
}

} // namespace Code
