#include "story/gameplay/StoryModelsLoader.h"

#include "characters/ICharactersRelatedModelsStorage.h"
#include "characters/ILookModelServices.h"
#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "core/ParallelProgress.h"
#include "platform/Log.h"
#include "story/model/StatGroups.h"
#include "story/widgets/ItemModel.h"

namespace Code {

namespace {

// Stands in for a kind that the story doesn't have.
template <class T>
Task<Models<T>> SkippedAsNull(const Progress& progress)
{
    Report(progress, 1);
    return Finished(Models<T>());
}

template <class T>
void LogMissing(const Models<T>& models, const QString& name)
{
    if (!models)
        Log::Error(name + " array is null.");
}

} // namespace

void StoryModelsLoader::Construct(ICostumesModelService& costumes, IHairStylesModelService& hairStyles,
    IAppearancesModelService& appearances, IMakeupModelService& makeup, IEmotionsModelService& emotions,
    IBodiesModelService& bodies, IAccessoriesModelService& accessories, ICharactersModelService& characters,
    IItemsModelsService& items, ICharactersRelatedModelsStorage& charactersRelatedModels,
    StatGroupsModelStorage& statGroups, IAssetBundleService& assetBundles, ILocalizationManager& localization)
{
    _costumesService = &costumes;
    _hairStylesService = &hairStyles;
    _appearancesService = &appearances;
    _makeupService = &makeup;
    _emotionsService = &emotions;
    _bodiesService = &bodies;
    _accessoriesService = &accessories;
    _charactersService = &characters;
    _itemsService = &items;
    _charactersRelatedModels = &charactersRelatedModels;
    _statGroups = &statGroups;
    _assetBundles = &assetBundles;
    _localization = &localization;
}

Task<> StoryModelsLoader::Preload(Shared<StoryModel> story)
{
    if (!story->isNewWardorbe)
        return Finished();
    const auto locale = _localization->CurrentLocaleCode();
    std::vector preloads{_costumesService->PreloadNewCostumesDto(story->id, locale),
        _hairStylesService->PreloadHairStylesDto(story->id, locale)};
    if (story->supportsAccessories)
        preloads.push_back(_accessoriesService->PreloadAccessoriesDto(story->id, locale));
    if (story->supportsMakeup)
        preloads.push_back(_makeupService->PreloadMakeupDto(story->id, locale));
    return WhenAll(std::move(preloads));
}

Task<> StoryModelsLoader::Load(Target target, Progress progress)
{
    ResetLoadedModels();
    const auto& story = *target.story;
    if (story.isNewWardorbe)
        co_await LoadModelsForCompositeWardrobe(target, progress);
    else
        co_await LoadModelsForNonCompositeWardrobe(target, progress);

    _characters.reset();
    if (story.isNewWardorbe || story.migratedFromLegacyHeight) {
        _characters = co_await _charactersService->GetCharactersModels(
            story.id, target.delivery, target.token, {}, _localization->RuLocaleCode());
        _charactersRelatedModels->Fill();
    }
    _items = co_await _itemsService->GetItemsModels(
        story.id, target.delivery, target.token, {}, _localization->CurrentLocaleCode());
    co_await _statGroups->Load(story.id, target.delivery, {}, target.token);
}

Task<> StoryModelsLoader::LoadModelsForNonCompositeWardrobe(const Target& target, Progress progress)
{
    _looks.costumes = co_await _costumesService->GetCostumesModels(target.story->id, target.delivery, target.token,
        ScaledProgress(progress, 0.8F, 1), _localization->CurrentLocaleCode());
    LogMissing(_looks.costumes, "Costumes");
}

Task<> StoryModelsLoader::LoadModelsForCompositeWardrobe(const Target& target, Progress progress)
{
    const auto& [story, chapterId, delivery, token] = target;
    const auto locale = _localization->CurrentLocaleCode();
    {
        const ParallelProgress parts(ScaledProgress(progress, 0.8F, 0.92F), 3);
        std::tie(_looks.newCostumes, _looks.hairStyles, _looks.appearances) =
            co_await WhenAll(_costumesService->GetNewCostumesModels(story->id, delivery, token, parts[0], locale),
                _hairStylesService->GetHairStylesModels(story->id, delivery, token, parts[1], locale),
                story->hasChoiceAppearance
                    ? _appearancesService->GetAppearancesModels(story->id, delivery, token, parts[2], locale)
                    : SkippedAsNull<AppearanceModel>(parts[2]));
        LogMissing(_looks.newCostumes, "newCostumesModels");
        LogMissing(_looks.hairStyles, "hairStylesModels");
        if (story->hasChoiceAppearance)
            LogMissing(_looks.appearances, "appearanceModels");
    }
    {
        const ParallelProgress parts(ScaledProgress(progress, 0.92F, 0.98F), 3);
        std::tie(_looks.emotions, _looks.bodies, _looks.accessories) =
            co_await WhenAll(_emotionsService->GetEmotionsModels(story->id, chapterId, delivery, token, parts[0]),
                _bodiesService->GetBodiesModels(story->id, chapterId, delivery, token, parts[1]),
                story->supportsAccessories
                    ? _accessoriesService->GetAccessoriesModels(story->id, delivery, token, parts[2], locale)
                    : SkippedAsNull<AccessoryModel>(parts[2]));
        LogMissing(_looks.bodies, "bodiesModels");
        LogMissing(_looks.emotions, "emotionsModels");
    }
    const auto makeupProgress = ScaledProgress(progress, 0.98F, 1);
    _looks.makeup = co_await (story->supportsMakeup
                                  ? _makeupService->GetMakeupModels(story->id, delivery, token, makeupProgress, locale)
                                  : SkippedAsNull<MakeupModel>(makeupProgress));
    if (delivery != ContentDelivery::Server)
        _looks.favoriteWardrobe = _assetBundles->GetFavoriteWardrobeModels(story->id);
}

void StoryModelsLoader::ResetLoadedModels()
{
    _looks = {};
    _charactersRelatedModels->Reset();
    _statGroups->Reset();
}

void StoryModelsLoader::ResetAll()
{
    ResetLoadedModels();
    _characters.reset();
    _items.reset();
}

} // namespace Code
