/*
 * Loads a story's characters, looks, items and stat groups into the LoadedStory it is given. Load
 * clears the old looks and characters, starts the characters and the items, and waits for the
 * looks that fit the story's kind of wardrobe. Then come the characters and, last, the favorites,
 * which are worked out from both. The stat groups aren't awaited and the items only for a while,
 * so either can arrive after Load has ended; both tasks share ownership of the story and check the
 * token before they write.
 */
#include "story/gameplay/StoryModelsLoader.h"

#include "characters/ICharactersRelatedModelsStorage.h"
#include "characters/ILookModelsService.h"
#include "characters/LookLists.h"
#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "core/ParallelProgress.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "story/gameplay/LoadedStories.h"
#include "story/model/ItemModel.h"
#include "story/model/StatGroups.h"

namespace Code {

namespace {

// Stands in for a kind that the story doesn't have.
template <class T>
Task<Models<T>> SkippedAsNull(const Progress& progress)
{
    // Reported as complete, because a skipped kind still holds one of the seven parts of the
    // progress.
    Report(progress, 1);
    return Finished(Models<T>());
}

template <class T>
bool HasAnyOf(const Models<T>& models, int characterId)
{
    return std::ranges::any_of(ListOf(models), [=](const auto& model) { return model->character == characterId; });
}

// Whom the player can dress, though the chapter has no body or no face of them.
std::vector<int> FindAbsent(const OpenStory& open)
{
    std::vector<int> ids;
    // One missing kind is enough: somebody with bodies but no emotions in this chapter is listed
    // too. The hero never is.
    for (const auto& one : ListOf(open.CharactersModels))
        if (!one->Main && one->SupportsWardrobe && !one->Bodies.empty() &&
            !(HasAnyOf(open.AllBodiesModels, one->Id) && HasAnyOf(open.AllEmotionsModels, one->Id)))
            ids.push_back(one->Id);
    return ids;
}

// The chapters in which to look for somebody whom the open one lacks: first the earlier ones, where the reader has met
// people, and of these the nearest first.
std::vector<int> FindOtherChapters(const OpenStory& open)
{
    const int current = open.currentChapter->order;
    // A copy, since it is filtered and sorted here while the open story's list must stay as it is.
    auto chapters = open.chapters;
    std::erase_if(chapters, [=](const auto& chapter) { return chapter->order == current || !chapter->isEnabled; });
    // Pairs compare the flag first, and false comes before true; the distance decides among
    // equals. With chapter 4 open and 1, 2, 3, 5 and 6 enabled, the order is 3, 2, 1, 5, 6.
    std::ranges::stable_sort(chapters, {},
        [=](const auto& chapter) { return std::pair(chapter->order > current, std::abs(chapter->order - current)); });
    std::vector<int> ids;
    std::ranges::transform(chapters, std::back_inserter(ids), &ChapterModel::id);
    return ids;
}

// A missing list is only logged: it stays null, and the loading goes on with the others.
template <class T>
void LogMissing(const Models<T>& models, const QString& name)
{
    if (!models)
        Log::Error(name + " array is null.");
}

} // namespace

void StoryModelsLoader::Construct(ILookModelsService& looks, ICharactersModelService& characters,
    IItemsModelsService& items, ICharactersRelatedModelsStorage& charactersRelatedModels,
    StatGroupsModelStorage& statGroups, IAssetBundleService& assetBundles, ILocalizationManager& localization)
{
    _looksService = &looks;
    _charactersService = &characters;
    _itemsService = &items;
    _charactersRelatedModels = &charactersRelatedModels;
    _statGroups = &statGroups;
    _assetBundles = &assetBundles;
    _localization = &localization;
}

Task<> StoryModelsLoader::Preload(Shared<StoryModel> story, StoryContent content)
{
    if (!story->isCompositeWardrobe)
        return Finished();
    std::vector preloads{
        _looksService->PreloadCompositeCostumesDto(content), _looksService->PreloadHairStylesDto(content)};
    // The same two flags decide in LoadModelsForCompositeWardrobe whether these kinds are loaded,
    // so both places have to change together.
    if (story->supportsAccessories)
        preloads.push_back(_looksService->PreloadAccessoriesDto(content));
    if (story->supportsMakeup)
        preloads.push_back(_looksService->PreloadMakeupDto(content));
    return WhenAll(std::move(preloads));
}

Task<> StoryModelsLoader::Load(std::shared_ptr<LoadedStory> loaded, StoryContent content, Progress progress)
{
    // A pointer of its own, because a translation can replace the model in the loaded story during
    // the waits below.
    const auto story = loaded->Known().currentStoryModel;
    // The cast limits the reset to the looks; assigning to the whole object would wipe the slides
    // and chapters as well.
    static_cast<LookModels&>(loaded->Known()) = {};
    loaded->Known().CharactersModels.reset();
    _charactersRelatedModels->Reset();
    // The characters and the items are asked for before the looks, so that they needn't wait for
    // them.
    const auto characters = LoadCharacters(*story, content);
    const auto items = LoadItems(loaded, content);
    // Both take the content by reference, so they have to be awaited here, while this copy of it
    // lives.
    if (story->isCompositeWardrobe)
        co_await LoadModelsForCompositeWardrobe(loaded, content, progress);
    else
        co_await LoadModelsForNonCompositeWardrobe(loaded, content, progress);
    Forget(LoadStatGroups(loaded, content)); // the first choice shows them
    // Must be set before LoadFavorites, which compares the characters with the bodies and emotions
    // loaded above.
    loaded->Known().CharactersModels = co_await characters;
    if (story->isCompositeWardrobe && story->supportsCharactersWardrobe)
        co_await LoadFavorites(loaded, content);
    // The storage of related models outlives this call, so a load that was stopped mustn't fill
    // it.
    ThrowIfStopped(content.token);
    if (loaded->Known().CharactersModels)
        _charactersRelatedModels->Fill();
    constexpr Seconds patience = 5s; // the story opens without its things; a slide that offers some waits for them
    // Past the five seconds the items task goes on, and LoadItems stores the list when it comes.
    co_await SettledWithin(patience, items, content.token);
}

Task<Models<CharacterModel>> StoryModelsLoader::LoadCharacters(const StoryModel& story, StoryContent content)
{
    // The result is null, not an empty list, and Load then doesn't fill the related models.
    if (!HasPeople(story.isCompositeWardrobe, story.migratedFromLegacyHeight))
        return Finished(Models<CharacterModel>());
    // The parameter is a copy, so the looks and items keep the language that Load was given.
    content.locale = _localization->RuLocaleCode();
    return _charactersService->GetCharactersModels(std::move(content), {});
}

Task<> StoryModelsLoader::LoadItems(std::shared_ptr<LoadedStory> loaded, StoryContent content)
{
    const auto items = co_await _itemsService->GetItemsModels(content, {});
    ThrowIfStopped(content.token);
    // If a later call gets no answer, the list that is already there stays.
    if (items || !loaded->Known().ItemsModels)
        // Without an answer the list is empty, so that nobody waits for it.
        loaded->Known().ItemsModels = items.value_or(std::vector<Shared<ItemModel>>());
}

Task<> StoryModelsLoader::LoadStatGroups(std::shared_ptr<LoadedStory> loaded, StoryContent content)
{
    auto groups = co_await _statGroups->Load(content.storyId, content.delivery, content.token);
    // Checked between the wait and the write, so that a stopped load doesn't replace the groups.
    ThrowIfStopped(content.token);
    loaded->Known().StatGroups = std::move(groups);
}

Task<> StoryModelsLoader::LoadModelsForNonCompositeWardrobe(
    std::shared_ptr<LoadedStory> loaded, const StoryContent& content, Progress progress)
{
    // There is a single request, so it takes the whole progress undivided.
    loaded->Known().AllCostumesModels = co_await _looksService->GetCostumesModels(content, progress);
    LogMissing(loaded->Known().AllCostumesModels, "Costumes");
}

Task<> StoryModelsLoader::LoadModelsForCompositeWardrobe(
    std::shared_ptr<LoadedStory> loaded, const StoryContent& content, Progress progress)
{
    const auto story = loaded->Known().currentStoryModel;
    // One part for each request below. Another kind of look needs a higher count as well as its
    // own index.
    const ParallelProgress parts(std::move(progress), 7);
    // Lists and results are matched by position, so both must keep the same order. None of the
    // lists is written until the joint wait is over.
    std::tie(loaded->Known().AllCompositeCostumesModels, loaded->Known().AllHairStylesModels,
        loaded->Known().AllAppearancesModels, loaded->Known().AllEmotionsModels, loaded->Known().AllBodiesModels,
        loaded->Known().AllAccessoriesModels, loaded->Known().AllMakeupModels) =
        co_await WhenAll(_looksService->GetCompositeCostumesModels(content, parts[0]),
            _looksService->GetHairStylesModels(content, parts[1]),
            story->hasChoiceAppearance ? _looksService->GetAppearancesModels(content, parts[2])
                                       : SkippedAsNull<AppearanceModel>(parts[2]),
            _looksService->GetEmotionsModels(content, parts[3]), _looksService->GetBodiesModels(content, parts[4]),
            story->supportsAccessories ? _looksService->GetAccessoriesModels(content, parts[5])
                                       : SkippedAsNull<AccessoryModel>(parts[5]),
            story->supportsMakeup ? _looksService->GetMakeupModels(content, parts[6])
                                  : SkippedAsNull<MakeupModel>(parts[6]));
    LogMissing(loaded->Known().AllCompositeCostumesModels, "newCostumesModels");
    LogMissing(loaded->Known().AllHairStylesModels, "hairStylesModels");
    // Null is normal for a story without this choice. Accessories and makeup can be skipped in the
    // same way, and aren't logged.
    if (story->hasChoiceAppearance)
        LogMissing(loaded->Known().AllAppearancesModels, "appearanceModels");
    LogMissing(loaded->Known().AllBodiesModels, "bodiesModels");
    LogMissing(loaded->Known().AllEmotionsModels, "emotionsModels");
}

Task<> StoryModelsLoader::LoadFavorites(std::shared_ptr<LoadedStory> loaded, StoryContent content)
{
    constexpr Seconds patience = 5s;
    if (content.delivery != ContentDelivery::Server) {
        // Bundles answer at once, so there is no need to find out who is absent or to limit the
        // wait.
        loaded->Known().FavoriteWardrobeModels = _assetBundles->GetFavoriteWardrobeModels(content.storyId);
        co_return;
    }
    const auto absent = FindAbsent(loaded->Known());
    if (absent.empty())
        co_return;
    // Kept apart, because the content's token is about to become one that also stops when the
    // patience runs out.
    const auto reader = content.token;
    content.token = StopAfter(patience, reader);
    const auto loading = _looksService->GetFavoriteWardrobeModels(content, absent, FindOtherChapters(loaded->Known()));
    // Waits without throwing, so that the cases can be told apart. If the reader has left, the
    // next check throws; if the request failed or took more than five seconds, a warning is logged
    // and the story opens without these looks.
    co_await Settled(loading);
    ThrowIfStopped(reader);
    if (loading.IsFailed())
        Log::Warning("Some of those who can be dressed can't be drawn in this chapter");
    else
        loaded->Known().FavoriteWardrobeModels = loading.Result();
}

} // namespace Code
