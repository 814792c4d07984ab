#include "story/model/StoriesModelService.h"

#include "characters/ILayerModelsResolvingService.h"
#include "content/IMenuAssetBundlesService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "story/model/LoadPicture.h"

#include <algorithm>

namespace Code {

namespace {

constexpr Seconds MostForAPicture = 10s;

// Who has to wait too long for one picture, waits for no other: a server that has gone silent keeps nobody from the
// menu. What is on its way goes on into the cache, and is there at the next load.
template <class T>
Task<std::optional<T>> WithPatience(Task<T> pictures, std::stop_source patience, std::stop_token token)
{
    co_await SettledWithin(MostForAPicture, pictures, token);
    if (!pictures.IsDone()) {
        patience.request_stop();
        co_return std::nullopt;
    }
    try {
        co_return pictures.Result();
    } catch (const Cancelled&) {
        co_return std::nullopt;
    }
}

// What the record says wherever the content comes from.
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
    if (record.status)
        story->status = StoryStatusEnum(*record.status);
    return story;
}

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
    if (!layer.SpineSettings.IsNull)
        node.spine_data = SpineSettingsDto{layer.SpineSettings.IsLoop, layer.SpineSettings.Speed};
    return node;
}

} // namespace

std::vector<SlideNodeDto> ConvertLayerToNode(const std::vector<LayerData>& layers)
{
    std::vector<SlideNodeDto> nodes;
    for (const auto& layer : layers) {
        auto& node = nodes.emplace_back(CreateNode(layer));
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
    const auto giveUp = [&](const QString& message) {
        Report(progress, 1, message);
        return NextFrame();
    };
    if (!storiesDto)
        storiesDto = co_await _dtoService->GetStoriesDto({}, args.Locale, token);
    if (!storiesDto) {
        Log::Error("StoriesDto array is null.");
        co_await giveUp("StoriesDto array is null");
        co_return std::nullopt;
    }
    std::optional<std::vector<Shared<StoryCardConfig>>> configs;
    if (args.ContentDelivery != ContentDelivery::Server) {
        configs = co_await _menuAssetBundlesService->GetStoriesConfigs();
        if (!configs) {
            Log::Error("StoryCardConfig array is null.");
            co_await giveUp("Stories configs array is null");
            co_return std::nullopt;
        }
    }

    const std::stop_source patience;
    StoriesModelsServiceResult result{storiesDto, {}, configs.value_or(std::vector<Shared<StoryCardConfig>>())};
    for (size_t i = 0; i < storiesDto->size(); ++i) {
        const auto& record = (*storiesDto)[i];
        const float done = float(i + 1) / float(storiesDto->size());
        if (token.stop_requested()) {
            co_await giveUp("stories loading cancelled");
            co_return std::nullopt;
        }
        if (!record.enabled && !args.NeedToLoadHiddenStories) {
            Report(progress, done, QString("story [%1] skipped").arg(record.id));
            co_await NextFrame();
            continue;
        }
        if (!configs) {
            result.StoryModels.push_back(co_await BuildFromRecord(record, args.NeedToLoadImages, patience, token));
        } else {
            const auto config =
                std::ranges::find_if(*configs, [&](const auto& one) { return one && one->Id == record.id; });
            if (config == configs->end()) {
                Log::Error(QString("StoryCardConfig for story: %1 is null.").arg(record.id));
                continue;
            }
            result.StoryModels.push_back(co_await BuildFromConfig(record, *config, token));
        }
        Report(progress, done, QString("story [%1] loaded").arg(record.id));
        co_await NextFrame();
    }
    co_return result;
}

Task<Shared<StoryModel>> StoriesModelService::BuildFromRecord(
    const StoryDto& record, bool needToLoadImages, std::stop_source patience, std::stop_token token)
{
    auto story = BuildCommon(record);
    story->name = record.name;
    story->bannerPath = record.banner;
    story->endBannerPath = record.end_banner;
    story->titleBannerPath = record.title_banner;
    story->description = record.description;
    story->canChangeHeroName = record.can_change_hero_name;
    story->isCompositeWardrobe = record.new_wardrobe;
    story->hasChoiceAppearance = record.has_choice_appearance;
    story->supportsCharactersWardrobe = record.supports_favourite_wardrobe;
    story->migratedFromLegacyHeight = record.migrated_from_legacy_height;
    story->mainTags = record.main_tags;
    story->cardTags = record.card_tags;
    story->wardrobeBackground = record.wardrobe_background;
    story->wardrobeMusic = record.wardrobe_music;
    const auto cachedOrAll = [&] { return patience.stop_requested() ? patience.get_token() : token; };
    if (record.stats) {
        auto& stats = story->stats.emplace();
        const auto owner = QString("Story %1").arg(record.id);
        for (const auto& stat : *record.stats) {
            auto path = std::optional<QString>("");
            if (needToLoadImages)
                path = co_await WithPatience(
                    LoadPicture(*_loadImageFromWeb, stat.file, owner, cachedOrAll()), patience, token);
            stats.emplace_back(stat, path.value_or(QString()));
        }
    }
    const auto buildBackground = [&](bool withImages) {
        return _layerModelsResolvingService->BuildModelsAsync(
            record.background_node, ContentDelivery::Server, withImages, cachedOrAll());
    };
    const auto background = co_await WithPatience(buildBackground(needToLoadImages), patience, token);
    story->wardrobeBackgroundNodes = background ? *background : co_await buildBackground(false);
    co_return story;
}

Task<Shared<StoryModel>> StoriesModelService::BuildFromConfig(
    const StoryDto& record, Shared<StoryCardConfig> config, std::stop_token token)
{
    auto story = BuildCommon(record);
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
    story->wardrobeBackgroundNodes =
        co_await _layerModelsResolvingService->BuildModelsAsync(nodes, ContentDelivery::Bundles, true, token);
    story->CardConfig = std::move(config);
    co_return story;
}

} // namespace Code
