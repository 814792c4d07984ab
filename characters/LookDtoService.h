#pragma once

#include "characters/CharacterModel.h"
#include "story/model/ContentRequests.h"

namespace Code {

template <class T>
using LookRecords = Shared<std::vector<T>>;

// The look records of a story, or of a chapter, as the content server has them now. Empty when it sent nothing.
class LookDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);

    Task<LookRecords<MakeupDto>> GetMakeupDto(int storyId, Progress progress, QString locale);
    Task<LookRecords<HairStylesDto>> GetHairStylesDto(int storyId, Progress progress, QString locale);
    Task<LookRecords<EmotionDto>> GetEmotionsDto(int chapterId, Progress progress);
    Task<LookRecords<BodyDto>> GetBodiesDto(int chapterId, Progress progress);
    Task<LookRecords<AppearanceDto>> GetAppearancesDto(int storyId, Progress progress, QString locale);
    Task<LookRecords<AccessoryDto>> GetAccessoriesDto(int storyId, Progress progress, QString locale);
    Task<LookRecords<CostumesDto>> GetCostumesDto(int storyId, Progress progress, QString locale);
    Task<LookRecords<CompositePartCharacterDto>> GetNewCostumesDto(int storyId, Progress progress, QString locale);
    Task<LookRecords<CharacterDto>> GetCharactersDto(int storyId, Progress progress, QString locale);

private:
    ContentRequests _content;
};

} // namespace Code
