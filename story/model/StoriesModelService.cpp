/*
 * Builds story models from story records and, unless the content comes from the server, from the
 * card configs of the asset bundles. GetStoriesModels goes through the whole list and picks
 * BuildFromRecord or BuildFromConfig, while GetWhole builds a single story once its config has
 * come. Both builders start with BuildCommon and then add pictures, sounds, stats and the wardrobe
 * background. The background layers go through the same resolver either way, so those of a config
 * are first converted to the node records that the server uses.
 */
#include "story/model/StoriesModelService.h"

#include "characters/ILayerModelsResolvingService.h"
#include "content/ILoadImageFromWeb.h"
#include "content/IMenuAssetBundlesService.h"
#include "platform/Log.h"
#include "platform/ScreenBudget.h"

#include <algorithm>

namespace Code {

namespace {

// All but the pictures and sounds.
std::shared_ptr<StoryModel> BuildCommon(const StoryDto& record)
{
    auto story = std::make_shared<StoryModel>();
    story->id = record.id;
    story->isEnabled = record.enabled;
    story->isCustomUI = record.is_custom_ui;
    story->customUiSourceStoryId = record.ui_source_story_id;
    story->supportsGlossary = record.supports_glossary;
    story->supportsAccessories = record.supports_accessories;
    story->supportsMakeup = record.supports_makeup;
    story->isSpecial = record.is_special;
    story->isFresh = record.is_fresh;
    // Without a status in the record, the model keeps its default.
    if (record.status)
        story->status = StoryStatusEnum(*record.status);
    story->name = record.name;
    story->description = record.description;
    story->canChangeHeroName = record.can_change_hero_name;
    story->isCompositeWardrobe = record.new_wardrobe;
    story->hasChoiceAppearance = record.has_choice_appearance;
    story->supportsCharactersWardrobe = record.supports_favourite_wardrobe;
    story->migratedFromLegacyHeight = record.migrated_from_legacy_height;
    story->mainTags = record.main_tags;
    story->cardTags = record.card_tags;
    return story;
}

// Leaves node.nodes empty; ConvertLayerToNode fills it for the top layers.
SlideNodeDto CreateNode(const LayerData& layer)
{
    SlideNodeDto node;
    node.id = layer.Id;
    node.type = layer.DataType;
    node.image = layer.Image;
    node.name = layer.LayerName;
    node.layer_type = layer.LayerType;
    node.part_type = layer.PartType;
    node.order = layer.Order;
    node.z = layer.Z;
    // Without Spine settings spine_data stays unset, which differs from settings with default
    // values.
    if (!layer.SpineSettings.IsNull)
        node.spine_data = SpineSettingsDto{layer.SpineSettings.IsLoop, layer.SpineSettings.Speed};
    return node;
}

} // namespace

std::vector<SlideNodeDto> ConvertLayerToNode(const std::vector<LayerData>& layers)
{
    std::vector<SlideNodeDto> nodes;
    for (const auto& layer : layers) {
        // The reference holds only until the next emplace_back, which may move the nodes, so the
        // children are added right away.
        auto& node = nodes.emplace_back(CreateNode(layer));
        // One level of children is carried over. A layer with two nested layers gives one node
        // with two entries in its nodes.
        std::ranges::transform(layer.Nodes, std::back_inserter(node.nodes), CreateNode);
    }
    return nodes;
}

void StoriesModelService::Construct(IStoriesDtoService& dtoService, IMenuAssetBundlesService& menuAssetBundlesService,
    ILayerModelsResolvingService& layerModelsResolvingService, ILoadImageFromWeb& loadImageFromWeb)
{
    _dtoService = &dtoService;
    _menuAssetBundlesService = &menuAssetBundlesService;
    _layerModelsResolvingService = &layerModelsResolvingService;
    _loadImageFromWeb = &loadImageFromWeb;
}

Task<std::optional<StoriesModelsServiceResult>> StoriesModelService::GetStoriesModels(StoriesModelsServiceArgs args,
    Shared<std::vector<StoryDto>> storiesDto, ContextProgress progress, std::stop_token token)
{
    // Reports the progress as complete even on failure and lets a frame pass before the caller
    // gets its empty result.
    const auto giveUp = [&](const QString& message) {
        Report(progress, 1, message);
        return NextFrame();
    };
    // Records that the caller already has save a request.
    if (!storiesDto)
        storiesDto = co_await _dtoService->GetStoriesDto({}, args.Locale, token);
    if (!storiesDto) {
        Log::Error("StoriesDto array is null.");
        co_await giveUp("StoriesDto array is null");
        co_return std::nullopt;
    }
    std::optional<StoryCardConfigs> configs;
    // For Server delivery configs stays empty, and that is what later selects BuildFromRecord.
    if (args.ContentDelivery != ContentDelivery::Server) {
        configs = co_await _menuAssetBundlesService->GetKnownConfigs();
        if (!configs) {
            Log::Error("StoryCardConfig array is null.");
            co_await giveUp("Stories configs array is null");
            co_return std::nullopt;
        }
    }

    StoriesModelsServiceResult result{.StoryModelsDto = storiesDto};
    for (size_t i = 0; i < storiesDto->size(); ++i) {
        // Points to one record but shares ownership of the whole list, so the record stays valid
        // across the awaits without being copied.
        const Shared<StoryDto> record(storiesDto, &(*storiesDto)[i]);
        Shared<StoryModel> story;
        const bool isWanted = record->enabled || args.NeedToLoadHiddenStories;
        // A story missing from the configs is logged and skipped, and the others still load. An
        // entry that is there but null passes this check and yields a model with just the common
        // fields.
        if (isWanted && configs && !configs->contains(record->id))
            Log::Error(QString("StoryCardConfig for story: %1 is null.").arg(record->id));
        else if (isWanted)
            story = co_await (configs ? BuildFromConfig(record, configs->at(record->id), token)
                                      : BuildFromRecord(record, args.NeedToLoadImages, token));
        if (story)
            result.StoryModels.push_back(story);
        // Skipped stories count as well: with four records each step adds 0.25, and the last one
        // reaches 1.
        Report(progress, float(i + 1) / float(storiesDto->size()),
            QString(story ? "story [%1] loaded" : "story [%1] skipped").arg(record->id));
    }
    // After a stop the caller gets no list, not even a partial one.
    ThrowIfStopped(token);
    // This works on the models alone; StoryModelsDto still refers to the full list of records.
    ScreenBudget::KeepFirst(result.StoryModels, ScreenBudget::Stories, "stories");
    co_return result;
}

Task<Shared<StoryModel>> StoriesModelService::BuildFromRecord(
    Shared<StoryDto> record, bool needToLoadImages, std::stop_token token)
{
    auto story = BuildCommon(*record);
    story->bannerPath = record->banner;
    story->endBannerPath = record->end_banner;
    story->titleBannerPath = record->title_banner;
    story->wardrobeBackground = record->wardrobe_background;
    story->wardrobeMusic = record->wardrobe_music;

    // Keeps a record without stats apart from one with an empty list. It must come before the
    // loop, which dereferences story->stats.
    if (record->stats)
        story->stats.emplace();
    // Without images the stats are still built, but with an empty picture path.
    for (const auto& stat : record->stats.value_or(std::vector<StatDto>()))
        story->stats->emplace_back(stat, needToLoadImages ? _loadImageFromWeb->PathOf(stat.file) : QString());
    story->wardrobeBackgroundNodes = co_await _layerModelsResolvingService->BuildModelsAsync(
        record->background_node, ContentDelivery::Server, needToLoadImages, token);
    co_return story;
}

Task<Shared<StoryModel>> StoriesModelService::GetWhole(Shared<StoryDto> record, std::stop_token token)
{
    // A null config is allowed here and gives a model with just the common fields.
    const auto config = co_await _menuAssetBundlesService->GetStoryConfig(record->id);
    co_return co_await BuildFromConfig(record, config, token);
}

// What the bundles say of it counts, as soon as it is known.
Task<Shared<StoryModel>> StoriesModelService::BuildFromConfig(
    Shared<StoryDto> record, Shared<StoryCardConfig> config, std::stop_token token)
{
    auto story = BuildCommon(*record);
    // CardConfig isn't set on this way out, so the model doesn't refer to a config.
    if (!config)
        co_return story;
    // From here on the values of the config replace those that BuildCommon took from the record,
    // such as the name and the wardrobe flags. Fields the config doesn't touch, such as the
    // description and tags, stay as the record has them.
    story->name = config->Name;
    story->bannerPath = config->BannerAssetAddress;
    story->endBannerPath = config->EndBannerAssetAddress;
    story->canChangeHeroName = config->CanChangeHeroName;
    story->isCompositeWardrobe = config->IsNewWardrobe;
    story->hasChoiceAppearance = config->HasChoiceAppearance;
    story->supportsCharactersWardrobe = config->SupportsFavouriteWardrobe;
    story->migratedFromLegacyHeight = config->IsMigratedFromLegacyHeight;
    story->wardrobeBackground = config->WardrobeBackgroundAddress;
    story->wardrobeMusic = config->WardrobeAudioClipAddress;
    if (config->StatsData)
        story->stats.emplace(config->StatsData->begin(), config->StatsData->end());
    const auto nodes = ConvertLayerToNode(config->LayersData);
    // Images are always requested here, whereas BuildFromRecord leaves that to its caller.
    story->wardrobeBackgroundNodes =
        co_await _layerModelsResolvingService->BuildModelsAsync(nodes, ContentDelivery::Bundles, true, token);
    story->CardConfig = config;
    co_return story;
}

} // namespace Code
