#include "story/model/StoriesModelService.h"

#include "characters/ILayerModelsResolvingService.h"
#include "content/IMenuAssetBundlesService.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "story/model/LoadPicture.h"

#include <algorithm>

namespace Code {

namespace {

constexpr Seconds Patience = 10s;

// When no picture has come for so long, the catalogue goes without those that are missing: a server that has gone
// silent keeps nobody from the menu. What is on its way goes on into the cache, and is there at the next load.
template <class T>
Task<std::optional<T>> WithPatience(Task<T> pictures, std::shared_ptr<Seconds> lastCame, std::stop_token token)
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    pictures.WhenDone([=] { *lastCame = now(); });
    while (!pictures.IsDone()) {
        const Seconds left = *lastCame + Patience - now();
        if (left <= 0s)
            co_return std::nullopt;
        co_await SettledWithin(left, pictures, token);
    }
    co_return pictures.Result();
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

    // All side by side: there are many small pictures among them.
    std::vector<std::optional<Task<Shared<StoryModel>>>> builds;
    const auto lastCame = std::make_shared<Seconds>(FrameLoop::Current().RealTime());
    for (const auto& one : *storiesDto) {
        const Shared<StoryDto> record(storiesDto, &one);
        auto& build = builds.emplace_back();
        if (!record->enabled && !args.NeedToLoadHiddenStories)
            continue;
        if (!configs) {
            build = BuildFromRecord(record, args.NeedToLoadImages, lastCame, token);
            continue;
        }
        const auto config =
            std::ranges::find_if(*configs, [&](const auto& card) { return card && card->Id == record->id; });
        if (config == configs->end())
            Log::Error(QString("StoryCardConfig for story: %1 is null.").arg(record->id));
        else
            build = BuildFromConfig(record, *config, token);
    }

    StoriesModelsServiceResult result{storiesDto, {}, configs.value_or(std::vector<Shared<StoryCardConfig>>())};
    for (size_t i = 0; i < builds.size(); ++i) {
        if (builds[i])
            result.StoryModels.push_back(co_await *builds[i]);
        Report(progress, float(i + 1) / float(builds.size()),
            QString(builds[i] ? "story [%1] loaded" : "story [%1] skipped").arg((*storiesDto)[i].id));
    }
    ThrowIfStopped(token);
    co_return result;
}

Task<Shared<StoryModel>> StoriesModelService::BuildFromRecord(
    Shared<StoryDto> record, bool needToLoadImages, std::shared_ptr<Seconds> lastCame, std::stop_token token)
{
    auto story = BuildCommon(*record);
    story->name = record->name;
    story->bannerPath = record->banner;
    story->endBannerPath = record->end_banner;
    story->titleBannerPath = record->title_banner;
    story->description = record->description;
    story->canChangeHeroName = record->can_change_hero_name;
    story->isCompositeWardrobe = record->new_wardrobe;
    story->hasChoiceAppearance = record->has_choice_appearance;
    story->supportsCharactersWardrobe = record->supports_favourite_wardrobe;
    story->migratedFromLegacyHeight = record->migrated_from_legacy_height;
    story->mainTags = record->main_tags;
    story->cardTags = record->card_tags;
    story->wardrobeBackground = record->wardrobe_background;
    story->wardrobeMusic = record->wardrobe_music;

    const auto owner = QString("Story %1").arg(record->id);
    std::vector<Task<std::optional<QString>>> icons;
    for (const auto& stat : record->stats ? *record->stats : std::vector<StatDto>())
        icons.push_back(needToLoadImages
                            ? WithPatience(LoadPicture(*_loadImageFromWeb, stat.file, owner, token), lastCame, token)
                            : Finished(std::optional<QString>("")));
    const auto buildBackground = [&](bool withImages) {
        return _layerModelsResolvingService->BuildModelsAsync(
            record->background_node, ContentDelivery::Server, withImages, token);
    };
    const auto wholeBackground = WithPatience(buildBackground(needToLoadImages), lastCame, token);

    if (record->stats)
        story->stats.emplace();
    for (size_t i = 0; i < icons.size(); ++i)
        story->stats->emplace_back((*record->stats)[i], (co_await icons[i]).value_or(QString()));
    const auto background = co_await wholeBackground;
    story->wardrobeBackgroundNodes = background ? *background : co_await buildBackground(false);
    co_return story;
}

Task<Shared<StoryModel>> StoriesModelService::BuildFromConfig(
    Shared<StoryDto> record, Shared<StoryCardConfig> config, std::stop_token token)
{
    auto story = BuildCommon(*record);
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
