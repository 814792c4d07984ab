/*
 * Sets out how a story's look items are asked for as finished models, with an interface to each
 * kind. Makeup, hairstyles, accessories and costumes in layers come in two steps, a preload and
 * then the models; emotions, bodies, appearances, characters and whole-picture costumes are asked
 * for in one. Each call for models names the delivery and takes a token to stop it and a Progress
 * to report to.
 */
#pragma once

#include "characters/CharacterModel.h"
#include "core/AppSettingsConfig.h"
#include "platform/Progress.h"
#include "platform/Task.h"

namespace Code {

// The look items of a story, ready to be drawn: their images are on the device. Absent when there are no records, or
// when the token has stopped. Where there is a preload, call it for the same story before the models.

class IMakeupModelService
{
public:
    virtual ~IMakeupModelService() = default;
    // The task carries no value, only its completion; the items themselves come from
    // GetMakeupModels.
    virtual Task<> PreloadMakeupDto(int storyId, QString locale) = 0;
    virtual Task<Models<MakeupModel>> GetMakeupModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) = 0;
};
class IHairStylesModelService
{
public:
    virtual ~IHairStylesModelService() = default;
    virtual Task<> PreloadHairStylesDto(int storyId, QString locale) = 0;
    virtual Task<Models<CompositeCostumeModel>> GetHairStylesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) = 0;
};
class IEmotionsModelService
{
public:
    virtual ~IEmotionsModelService() = default;
    // Both ids are int and stand side by side, so swapping them would compile: the story comes
    // first, then the chapter.
    virtual Task<Models<EmotionModel>> GetEmotionsModels(
        int storyId, int chapterId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress) = 0;
};
class IBodiesModelService
{
public:
    virtual ~IBodiesModelService() = default;
    virtual Task<Models<BodyModel>> GetBodiesModels(
        int storyId, int chapterId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress) = 0;
};
class IAppearancesModelService
{
public:
    virtual ~IAppearancesModelService() = default;
    virtual Task<Models<AppearanceModel>> GetAppearancesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) = 0;
};
class IAccessoriesModelService
{
public:
    virtual ~IAccessoriesModelService() = default;
    virtual Task<> PreloadAccessoriesDto(int storyId, QString locale) = 0;
    virtual Task<Models<AccessoryModel>> GetAccessoriesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) = 0;
};
class ICostumesModelService
{
public:
    virtual ~ICostumesModelService() = default;
    // Whole pictures.
    virtual Task<Models<CostumesModel>> GetCostumesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) = 0;
    // In layers.
    virtual Task<> PreloadNewCostumesDto(int storyId, QString locale) = 0;
    // Gives the same model type as GetHairStylesModels, so the type alone doesn't tell a costume
    // from a hairstyle.
    virtual Task<Models<CompositeCostumeModel>> GetNewCostumesModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) = 0;
};
class ICharactersModelService
{
public:
    virtual ~ICharactersModelService() = default;
    // The arguments come by value, so an implementation written as a coroutine keeps its own
    // copies while it waits.
    virtual Task<Models<CharacterModel>> GetCharactersModels(
        int storyId, ContentDelivery contentDelivery, std::stop_token stop, Progress progress, QString locale) = 0;
};

} // namespace Code
