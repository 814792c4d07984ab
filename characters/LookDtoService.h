/*
 * Declares one asynchronous fetch for each kind of look record. The StoryContent passed in says
 * which story or chapter is meant, and the result is a shared list of raw records that
 * LookModelsService turns into models.
 */
#pragma once

#include "characters/CharacterModel.h"
#include "story/model/ContentRequests.h"
#include "story/model/StoryContent.h"

namespace Code {

// Null and an empty list are different answers. BuildModels logs an error and gives nothing for
// null, while an empty list becomes an empty list of models; for appearances GetAppearancesModels
// turns an empty list into null first.
template <class T>
using LookRecords = Shared<std::vector<T>>;

// The look records of a story, or of a chapter, as the content server has them now. Empty when it sent nothing.
class LookDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);

    Task<LookRecords<MakeupDto>> GetMakeupDto(const StoryContent& content);
    Task<LookRecords<HairStylesDto>> GetHairStylesDto(const StoryContent& content);
    Task<LookRecords<EmotionDto>> GetEmotionsDto(const StoryContent& content);
    Task<LookRecords<BodyDto>> GetBodiesDto(const StoryContent& content);
    Task<LookRecords<AppearanceDto>> GetAppearancesDto(const StoryContent& content);
    Task<LookRecords<AccessoryDto>> GetAccessoriesDto(const StoryContent& content);
    Task<LookRecords<CostumesDto>> GetCostumesDto(const StoryContent& content);
    Task<LookRecords<CompositePartCharacterDto>> GetCompositeCostumesDto(const StoryContent& content);
    Task<LookRecords<CharacterDto>> GetCharactersDto(const StoryContent& content);

private:
    template <class T>
    Task<LookRecords<T>> GetNamed(const char* path, const StoryContent& content) const;

    ContentRequests _content;
};

} // namespace Code
