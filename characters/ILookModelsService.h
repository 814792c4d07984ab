#pragma once

#include "characters/CharacterModel.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryContent.h"

namespace Code {

struct StoryModel;

// Everything that the people of a story can look like, ready to be drawn: the images are on the device. Absent when
// there are no records, or when the token has stopped.
class ILookModelsService
{
public:
    virtual ~ILookModelsService() = default;

    // Fetches what the first four need, while other things are loading.
    virtual Task<> Preload(Shared<StoryModel> story, StoryContent content) = 0;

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
