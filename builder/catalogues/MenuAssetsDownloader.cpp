/*
 * Builds one catalogue item for each story id the server gives, with a card record and the files
 * that the card refers to. GetItems first reads stories, seasons and chapters in every language,
 * and only then goes through the stories, because a card joins all three tables. The helpers share
 * two objects: files are registered in the item, and the addresses it returns are written into the
 * card. The record is set from the card last, when all helpers have filled it. Construct must come
 * before GetItems, which uses the stored pointers unchecked.
 */
#include "builder/catalogues/MenuAssetsDownloader.h"

#include "builder/catalogues/LocalizedRecords.h"
#include "builder/manifests/BuildOrder.h"
#include "content/StoryCardConfig.h"
#include "platform/Text.h"
#include "story/model/ChapterModel.h"
#include "story/model/SeasonModel.h"

namespace Code {

namespace {

constexpr int LOW_BANNER_RESOLUTION = 1024;
constexpr int STAT_ICON_RESOLUTION = 256;

template <class T>
using ByStory = OrderedMap<int, std::vector<T>>;

// Null when the story has no entry. The result points into `all`, so it can be used only as long
// as that map is neither destroyed nor changed there.
template <class T>
const std::vector<T>* Find(const ByStory<T>& all, int storyId)
{
    const auto found = all.find(storyId);
    return found == all.end() ? nullptr : &found->second;
}

// Only a node of type Layer with layer_type up to 2 gets its file registered and its image
// replaced by the asset address: 2 is added as an animation, 1 as a picture. With layer_type 3 the
// image stays as the server gave it.
LayerData Describe(const SlideNodeDto& node, CatalogueItem& item)
{
    LayerData layer{.Id = node.id,
        .LayerName = node.name,
        .DataType = node.type,
        .PartType = node.part_type,
        .Order = node.order,
        .Image = node.image,
        .LayerType = node.layer_type,
        .Z = node.z.value_or(0)};
    if (node.type == SlideNodeDto::Layer && node.layer_type <= 2)
        layer.Image = item.Add(node.image, node.layer_type == 2 ? FileKind::Animation : FileKind::Picture).AssetAddress;
    if (node.spine_data)
        layer.SpineSettings = {false, node.spine_data->is_cycle, node.spine_data->speed};
    return layer;
}

void AddLayers(const StoryDto& story, CatalogueItem& item, StoryCardConfig& card)
{
    for (const auto& root : story.background_node) {
        auto& layer = card.LayersData.emplace_back(Describe(root, item));
        // Describe doesn't go down into a node's children, so the level below the root is added
        // here.
        for (const auto& node : root.nodes)
            layer.Nodes.push_back(Describe(node, item));
    }
}

void AddStats(const LocalizedRecords<StoryDto>& stories, CatalogueItem& item, StoryCardConfig& card)
{
    // Needs a Russian record, which GetItems has checked. Without stats in it StatsData stays
    // unset, while an empty list gives a list that is set but empty.
    if (const auto& stats = FindRussian(stories)->stats) {
        card.StatsData.emplace();
        for (const auto& stat : *stats) {
            const auto icon = item.Add(stat.file, FileKind::Picture, STAT_ICON_RESOLUTION);
            card.StatsData->push_back({stat.id, stat.order, stat.character, stat.is_non_negative, stat.is_persistent,
                icon.AssetName, icon.AssetAddress});
        }
        for (const auto& [locale, story] : stories)
            for (const auto& named : story.stats.value_or(std::vector<StatDto>())) {
                // Names are joined by id, not by position, so languages may list stats in
                // different orders. A stat that the Russian record doesn't have is passed over.
                const auto stat = std::ranges::find(*card.StatsData, named.id, &StatData::Id);
                if (stat != card.StatsData->end())
                    stat->LocalizedNames.push_back({locale, named.name});
            }
    }
}

// The Russian list says which seasons there are; the others only name them.
void AddSeasons(const LocalizedRecords<ByStory<SeasonDto>>& seasons, const std::vector<ChapterDto>& chapters,
    int storyId, CatalogueItem& item, StoryCardConfig& card)
{
    // A picture is a spare one unless an enabled chapter belongs to its season. If season 5 has
    // only disabled chapters, its banner and its titles in all languages go through AddSpare.
    const auto add = [&](int season, const QString& picture) {
        const auto isSeen = [=](const ChapterDto& one) { return one.enabled && one.season_id == season; };
        return std::ranges::any_of(chapters, isSeen) ? item.Add(picture) : item.AddSpare(picture);
    };
    // The key "ru" is there, since LocaleCodes puts it first and GetItems fills every language or
    // throws.
    const auto* russian = Find(seasons.at("ru"), storyId);
    for (const auto& season : russian ? *russian : std::vector<SeasonDto>()) {
        auto& added = card.SeasonsData.emplace_back();
        const auto banner = add(season.id, season.banner);
        added.Id = season.id;
        added.Order = season.order;
        added.IsFinished = season.is_finished;
        added.BannerAsset = banner.AssetName;
        added.BannerAssetAddress = banner.AssetAddress;
    }
    for (const auto& [locale, all] : seasons)
        if (const auto* known = Find(all, storyId))
            for (const auto& named : *known) {
                const auto season = std::ranges::find(card.SeasonsData, named.id, &SeasonData::Id);
                if (season == card.SeasonsData.end())
                    continue;
                // The name is added before the check of the banner, so a language without title
                // art still names the season.
                season->LocalizedName.push_back({locale, named.name});
                if (named.title_banner.isEmpty())
                    continue;
                const auto title = add(named.id, named.title_banner);
                season->LocalizedTitleAssets.push_back({locale, title.AssetName, title.AssetAddress});
            }
}

// Open chapters come first, since the game begins with the first one of the list.
std::vector<ChapterDto> InReadingOrder(std::vector<ChapterDto> chapters)
{
    // False sorts before true, hence the negation. Enabled chapters with orders 2 and 3 and a
    // disabled one with order 1 come out as 2, 3, 1. The id settles equal orders, which this sort
    // would otherwise leave in no certain order.
    std::ranges::sort(chapters, {}, [](const auto& one) { return std::tuple(!one.enabled, one.order, one.id); });
    return chapters;
}

void AddTexts(const QString& locale, const StoryDto& story, CatalogueItem& item, StoryCardConfig& card)
{
    card.Names.push_back({locale, story.name});
    card.Descriptions.push_back({locale, story.description});
    card.MainTags.push_back({locale, story.main_tags});
    card.CardTags.push_back({locale, story.card_tags});
    // A language without title art gets its texts but no entry in TitleAssets.
    if (story.title_banner.isEmpty())
        return;
    const auto title = item.Add(story.title_banner);
    // The same file is added twice, in full and at the low resolution, and the entry holds both
    // addresses.
    const auto low = item.Add(story.title_banner, FileKind::Picture, LOW_BANNER_RESOLUTION);
    card.TitleAssets.push_back({{locale, title.AssetName, title.AssetAddress}, low.AssetName, low.AssetAddress});
}

StoryCardConfig DescribeCommon(const StoryDto& story, CatalogueItem& item)
{
    StoryCardConfig card{.Id = story.id,
        .Order = story.order,
        .Name = story.name,
        .IsEnabled = story.enabled,
        .CanChangeHeroName = story.can_change_hero_name,
        .IsNewWardrobe = story.new_wardrobe,
        .HasChoiceAppearance = story.has_choice_appearance,
        .SupportsFavouriteWardrobe = story.supports_favourite_wardrobe,
        .IsCustomUi = story.is_custom_ui,
        .UiSourceStoryId = story.ui_source_story_id,
        .IsMigratedFromLegacyHeight = story.migrated_from_legacy_height,
        .IsFinished = story.finished,
        .IsSupportsGlossary = story.supports_glossary,
        .IsFresh = story.is_fresh};
    // A story without a status keeps the default of StoryCardConfig.
    card.Status = story.status.value_or(card.Status);
    const auto set = [](const AssetInfo& asset, QString& name, QString& address) {
        name = asset.AssetName;
        address = asset.AssetAddress;
    };
    set(item.Add(story.banner), card.BannerAsset, card.BannerAssetAddress);
    set(item.Add(story.banner, FileKind::Picture, LOW_BANNER_RESOLUTION), card.BannerLowAsset,
        card.BannerLowAssetAddress);
    set(item.Add(story.end_banner), card.EndBannerAsset, card.EndBannerAssetAddress);
    set(item.Add(story.wardrobe_background), card.WardrobeBackgroundAsset, card.WardrobeBackgroundAddress);
    set(item.Add(story.wardrobe_music, FileKind::Sound), card.WardrobeAudioClipAsset, card.WardrobeAudioClipAddress);
    return card;
}

} // namespace

void MenuAssetsDownloader::Construct(ILocalizationManager& localizationManager, const BuildOrder& order,
    IStoriesDtoService& stories, ISeasonsDtoService& seasons, IChaptersDtoService& chapters)
{
    // Only addresses are kept: the services must outlive this object and the tasks it has started.
    _order = &order;
    _localizationManager = &localizationManager;
    _stories = &stories;
    _seasons = &seasons;
    _chapters = &chapters;
}

Task<std::vector<CatalogueItem>> MenuAssetsDownloader::GetItems(std::stop_token token)
{
    const auto begun = co_await _order->NextAfterPublished(ListPathOf(Group()), token);
    OrderedMap<int, LocalizedRecords<StoryDto>> stories;
    std::map<int, QString> taken;
    LocalizedRecords<ByStory<SeasonDto>> seasons;
    LocalizedRecords<ByStory<ChapterDto>> chapters;
    ServedTables tables;
    // A table missing in one language makes Take throw, so the whole call fails rather than giving
    // cards with a language left out.
    for (const auto& locale : LocaleCodes(*_localizationManager)) {
        const auto records = co_await _stories->GetStoriesDto({}, locale, token);
        // Of two stories with one id in the same language the first is kept, and `taken` gets the
        // text that becomes the item's problem below.
        Collect(stories, taken, locale, tables.Take("Stories", locale, records), &StoryDto::id);
        seasons[locale] = tables.Take("SeasonsAll", locale, co_await _seasons->GetAllStoriesSeasonsDto(locale, token));
        chapters[locale] =
            tables.Take("ChaptersAll", locale, co_await _chapters->GetAllStoriesChaptersDto(locale, token));
    }

    std::vector<CatalogueItem> items;
    // Only now, since a table is compared with the English one by hash and all languages must have
    // been read.
    const auto standIns = tables.FindStandIns();
    for (const auto& [id, records] : stories) {
        auto& item = items.emplace_back(StoryCardKind, id, begun);
        item.StandIns = standIns;
        const auto* russian = FindRussian(records);
        const auto& any = RussianOrAny(records);
        item.Name = MarkupToPlain(any.name);
        item.IsEnabled = any.enabled;
        item.Details = QString("%1\nid %2").arg(any.enabled ? "Открыта" : "Скрыта").arg(id);
        // For an id that nobody else has, taken[id] gives an empty text, which means no problem.
        // An item with a problem stays in the list but gets no record.
        item.Problem = !russian ? "нет русского текста" : taken[id];
        if (!item.Problem.isEmpty())
            continue;
        if (russian->banner.isEmpty())
            item.Remarks += "карточка без картинки. Укажите banner истории";
        auto card = DescribeCommon(*russian, item);
        AddLayers(*russian, item, card);
        AddStats(records, item, card);
        for (const auto& [locale, record] : records)
            AddTexts(locale, record, item, card);
        // With no Russian chapters the list is empty, and all pictures of the story's seasons
        // become spare.
        const auto* own = Find(chapters.at("ru"), id);
        AddSeasons(seasons, own ? *own : std::vector<ChapterDto>(), id, item, card);
        for (const auto& [locale, known] : chapters)
            if (const auto* named = Find(known, id); named && !named->empty()) {
                // Added only for a language that has chapters of this story, so no entry has an
                // empty list. Each language is sorted by its own records.
                auto& names = card.LocalizedChapterNames.emplace_back(ChapterNames{locale});
                for (const auto& chapter : InReadingOrder(*named))
                    names.PairsArray.push_back({chapter.id, chapter.name});
            }
        item.SetRecord(card);
    }
    co_return items;
}

} // namespace Code
