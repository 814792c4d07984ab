#pragma once

#include "characters/CharacterModel.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryContent.h"

namespace Code {

// What the people of a story can look like, ready to be drawn: the images are on the device. Absent when there are no
// records, or when the token has stopped. Where there is a preload, it comes first, while other things are loading.

class IMakeupModelService
{
public:
    virtual ~IMakeupModelService() = default;
    virtual Task<> PreloadMakeupDto(StoryContent content) = 0;
    virtual Task<Models<MakeupModel>> GetMakeupModels(StoryContent content, Progress progress) = 0;
};
class IHairStylesModelService
{
public:
    virtual ~IHairStylesModelService() = default;
    virtual Task<> PreloadHairStylesDto(StoryContent content) = 0;
    virtual Task<Models<CompositeCostumeModel>> GetHairStylesModels(StoryContent content, Progress progress) = 0;
};
class IAccessoriesModelService
{
public:
    virtual ~IAccessoriesModelService() = default;
    virtual Task<> PreloadAccessoriesDto(StoryContent content) = 0;
    virtual Task<Models<AccessoryModel>> GetAccessoriesModels(StoryContent content, Progress progress) = 0;
};
class ICostumesModelService
{
public:
    virtual ~ICostumesModelService() = default;
    virtual Task<> PreloadCompositeCostumesDto(StoryContent content) = 0;
    virtual Task<Models<CompositeCostumeModel>> GetCompositeCostumesModels(StoryContent content, Progress progress) = 0;
    // In stories whose people are whole pictures.
    virtual Task<Models<CostumesModel>> GetCostumesModels(StoryContent content, Progress progress) = 0;
};
class IEmotionsModelService
{
public:
    virtual ~IEmotionsModelService() = default;
    virtual Task<Models<EmotionModel>> GetEmotionsModels(StoryContent content, Progress progress) = 0;
};
class IBodiesModelService
{
public:
    virtual ~IBodiesModelService() = default;
    virtual Task<Models<BodyModel>> GetBodiesModels(StoryContent content, Progress progress) = 0;
};
class IAppearancesModelService
{
public:
    virtual ~IAppearancesModelService() = default;
    virtual Task<Models<AppearanceModel>> GetAppearancesModels(StoryContent content, Progress progress) = 0;
};

class IFavoritesModelService
{
public:
    virtual ~IFavoritesModelService() = default;
    // The main faces and bodies of those characters, each from the first of the chapters that has both.
    virtual Task<Models<FavoriteWardrobeModel>> GetFavoriteWardrobeModels(
        StoryContent content, std::vector<int> characterIds, std::vector<int> chapterIds) = 0;
};

// For whoever needs all of them.
class ILookModelsService : public IMakeupModelService,
                           public IHairStylesModelService,
                           public IAccessoriesModelService,
                           public ICostumesModelService,
                           public IEmotionsModelService,
                           public IBodiesModelService,
                           public IAppearancesModelService,
                           public IFavoritesModelService
{
};

class ICharactersModelService
{
public:
    virtual ~ICharactersModelService() = default;
    virtual Task<Models<CharacterModel>> GetCharactersModels(StoryContent content, Progress progress) = 0;
};

} // namespace Code
