#pragma once

#include "characters/ILookDtoServices.h"

namespace Code {

class IAppServerService;
class IRequestService;

class LookDtoService : public IMakeupDtoService,
                       public IHairStylesDtoService,
                       public IEmotionsDtoService,
                       public IBodiesDtoService,
                       public IAppearancesDtoService,
                       public IAccessoriesDtoService,
                       public ICostumesDtoService,
                       public ICharactersDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);

    Task<LookRecords<MakeupDto>> GetMakeupDto(int storyId, Progress progress, QString locale) override;
    Task<LookRecords<HairStylesDto>> GetHairStylesDto(int storyId, Progress progress, QString locale) override;
    Task<LookRecords<EmotionDto>> GetEmotionsDto(int chapterId, Progress progress) override;
    Task<LookRecords<BodyDto>> GetBodiesDto(int chapterId, Progress progress) override;
    Task<LookRecords<AppearanceDto>> GetAppearancesDto(int storyId, Progress progress, QString locale) override;
    Task<LookRecords<AccessoryDto>> GetAccessoriesDto(int storyId, Progress progress, QString locale) override;
    Task<LookRecords<CostumesDto>> GetCostumesDto(int storyId, Progress progress, QString locale) override;
    Task<LookRecords<CompositePartCharacterDto>> GetNewCostumesDto(
        int storyId, Progress progress, QString locale) override;
    Task<LookRecords<CharacterDto>> GetCharactersDto(int storyId, Progress progress, QString locale) override;

private:
    template <class T>
    Task<LookRecords<T>> Load(const QString& path, Progress progress);

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
};

} // namespace Code
