#pragma once

#include "characters/CharacterModel.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryContent.h"

namespace Code {

// Everything that the people of a story can look like, ready to be drawn: the images are on the device. Absent when
// there are no records, or when the token has stopped. Where there is a preload, it must have ended before the models
// are asked for.
class ILookModelsService
{
public:
    virtual ~ILookModelsService() = default;

    virtual Task<> PreloadMakeupDto(int storyId, QString locale) = 0;
    virtual Task<> PreloadHairStylesDto(int storyId, QString locale) = 0;
    virtual Task<> PreloadAccessoriesDto(int storyId, QString locale) = 0;
    virtual Task<> PreloadNewCostumesDto(int storyId, QString locale) = 0;

    virtual Task<Models<MakeupModel>> GetMakeupModels(StoryContent content, Progress progress) = 0;
    virtual Task<Models<CompositeCostumeModel>> GetHairStylesModels(StoryContent content, Progress progress) = 0;
    virtual Task<Models<AccessoryModel>> GetAccessoriesModels(StoryContent content, Progress progress) = 0;
    virtual Task<Models<CompositeCostumeModel>> GetNewCostumesModels(StoryContent content, Progress progress) = 0;
    // In stories whose people are whole pictures.
    virtual Task<Models<CostumesModel>> GetCostumesModels(StoryContent content, Progress progress) = 0;
    virtual Task<Models<EmotionModel>> GetEmotionsModels(StoryContent content, Progress progress) = 0;
    virtual Task<Models<BodyModel>> GetBodiesModels(StoryContent content, Progress progress) = 0;
    virtual Task<Models<AppearanceModel>> GetAppearancesModels(StoryContent content, Progress progress) = 0;
};

class ICharactersModelService
{
public:
    virtual ~ICharactersModelService() = default;
    virtual Task<Models<CharacterModel>> GetCharactersModels(StoryContent content, Progress progress) = 0;
};

} // namespace Code
