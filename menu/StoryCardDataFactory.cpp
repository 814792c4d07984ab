/*
 * Builds the data of one story card: its texts, the reader's progress in it and two pictures.
 * CreateStoryViewModel leads the work: it waits for the localized labels, fills the texts and
 * chapters from models in memory, and waits for the pictures last. Where names and pictures come
 * from depends on the content delivery setting, either the server's story model or the story's
 * CardConfig, which may be null. A picture that fails to load leaves its place empty instead of
 * costing the whole card.
 */
#include "menu/StoryCardDataFactory.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMenuAssetBundlesService.h"
#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "menu/NovelStatusesService.h"
#include "platform/Log.h"
#include "story/model/ChaptersModelsStorage.h"

namespace Code {

namespace {

const QString SeasonKey = "Season", ChapterKey = "ChapterLowerCase", OfKey = "StoriesInfo.Of";

// Turns a failed load into a null image and a line in the log, so that one bad picture can't fail
// the card that awaits it.
Task<QImage> OrNone(Task<QImage> picture)
{
    try {
        co_return co_await picture;
    } catch (const Cancelled&) {
        // A stop is not a missing picture: it goes on to the caller, so a cancelled card ends as
        // cancelled and not as one with blanks.
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("[StoryCardDataFactory] A card goes without its picture: ") + error.what());
    }
    co_return QImage();
}

// Season and chapter as the reader counts them.
std::pair<int, int> Place(const ChapterModel& chapter)
{
    // A chapter outside any season counts as part of season 1 under its overall order: order 5
    // without a season gives (1, 5).
    return chapter.season ? std::pair(chapter.season->Order, chapter.orderInSeason) : std::pair(1, chapter.order);
}

} // namespace

void StoryCardDataFactory::Construct(const AppSettingsConfig& settings, ILocalizationManager& localization,
    IAsyncSpriteCreateService& sprites, ChaptersModelsStorage& chapters, NovelStatusesService& statuses,
    IMenuAssetBundlesService& menuBundles)
{
    _settings = &settings;
    _localization = &localization;
    _sprites = &sprites;
    _chapters = &chapters;
    _statuses = &statuses;
    _menuBundles = &menuBundles;
}

bool StoryCardDataFactory::IsFromServer() const { return _settings->ContentDelivery == ContentDelivery::Server; }

Task<std::shared_ptr<StoryCardData>> StoryCardDataFactory::CreateStoryViewModel(
    Shared<StoryModel> storyModel, bool useLowAssets, std::stop_token stop)
{
    auto card = std::make_shared<StoryCardData>();
    // Set before anything else, because FillTexts, FillChapters and ChapterName all read the story
    // through the card. It must not be null.
    card->StoryModel = storyModel;
    const auto labels = co_await ReadLabels();
    card->StoryUserStatus = _statuses->GetStatusNovel(*storyModel);
    FillTexts(*card);
    // Both loads are requested before either is awaited, and the chapters are filled in between.
    const auto banner = OrNone(LoadBanner(storyModel, stop));
    const auto title = OrNone(LoadTitle(storyModel, useLowAssets, stop));
    FillChapters(*card, labels);
    card->Banner = co_await banner;
    card->BannerTitle = co_await title;
    co_return card;
}

Task<StoryCardDataFactory::Labels> StoryCardDataFactory::ReadLabels()
{
    Labels labels;
    labels.of = co_await _localization->GetLocalizedInterfaceValue(OfKey);
    labels.season = co_await _localization->GetLocalizedInterfaceValue(SeasonKey);
    labels.chapter = co_await _localization->GetLocalizedInterfaceValue(ChapterKey);
    co_return labels;
}

void StoryCardDataFactory::FillTexts(StoryCardData& card) const
{
    const auto& story = *card.StoryModel;
    if (IsFromServer()) {
        card.StoryName = story.name;
        card.Description = story.description;
        card.MainTags = story.mainTags;
        card.CardTags = story.cardTags;
    } else if (story.CardConfig) {
        // The config gives only the name here; description and tags keep their defaults, and
        // without a config so does the name.
        card.StoryName = story.CardConfig->GetStoryName(_localization->CurrentLocaleCode());
    }
}

void StoryCardDataFactory::FillChapters(StoryCardData& card, const Labels& labels) const
{
    const int storyId = card.StoryModel->id;
    card.ChaptersTotal = _chapters->GetChaptersCount(storyId);
    card.CurrentChapter = _chapters->GetCurrentChapterForCurrentSlot(storyId);
    card.NextChapter = _chapters->GetNextChapterForCurrentSlot(storyId);
    // Reads ChaptersTotal through the card, so the total has to be set before the first call.
    const auto position = [&](const ChapterModel& chapter) {
        return QString("(%1 %2 %3)").arg(chapter.order).arg(labels.of).arg(card.ChaptersTotal);
    };

    const auto nextBySlot = _chapters->GetNextChaptersForAllSlots(storyId);
    // No map at all is treated as an empty one. The temporary map lives until the loop ends, as
    // the range holds it.
    for (const auto& [slot, chapter] : nextBySlot ? *nextBySlot : OrderedMap<int, Shared<ChapterModel>>()) {
        // The entry is made before the check, so a slot with no next chapter still appears, with
        // an empty text.
        auto& text = card.SeasonAndChapterAllSlots[slot] = "";
        if (!chapter)
            continue;
        const auto [season, number] = Place(*chapter);
        // With labels "Season", "chapter" and "of", the third chapter of season 2, 13th of 20
        // overall, gives "Season 2", "chapter 3" and "(13 of 20)" on three lines.
        text = QString("%1 %2 \n%3 %4\n").arg(labels.season).arg(season).arg(labels.chapter).arg(number) + position(*chapter);
    }
    // Without a next chapter in the current slot, the fields below keep their defaults.
    if (!card.NextChapter)
        return;
    const auto [season, number] = Place(*card.NextChapter);
    card.ChapterOrder = card.NextChapter->order;
    card.NextChapterNameText = ChapterName(card);
    card.NextChapterSeasonAndChapterText =
        QString("%1 %2, %3 %4").arg(labels.season).arg(season).arg(labels.chapter).arg(number);
    card.NextChapterSeasonAndChapterProgressText =
        card.NextChapterSeasonAndChapterText + " " + position(*card.NextChapter);
}

// Needs card.NextChapter, which FillChapters has checked before it calls this.
QString StoryCardDataFactory::ChapterName(const StoryCardData& card) const
{
    if (IsFromServer())
        return card.NextChapter->name;
    const auto& config = card.StoryModel->CardConfig;
    return config ? config->GetChapterName(card.NextChapter->id, _localization->CurrentLocaleCode()) : QString();
}

Task<QImage> StoryCardDataFactory::LoadBanner(Shared<StoryModel> story, std::stop_token stop)
{
    if (IsFromServer())
        return _sprites->CreateSpriteFromUrlAsync(story->bannerPath, AssetsGroups::MainMenu, stop);
    // The stop token serves the server's pictures only; a bundled one is requested without it.
    return _menuBundles->LoadAssetAsync(story->CardConfig ? story->CardConfig->BannerAssetAddress : QString());
}

Task<QImage> StoryCardDataFactory::LoadTitle(Shared<StoryModel> story, bool useLowAssets, std::stop_token stop)
{
    if (IsFromServer())
        return _sprites->CreateSpriteFromUrlAsync(story->titleBannerPath, AssetsGroups::MainMenu, stop);
    const auto& config = story->CardConfig;
    return _menuBundles->LoadAssetAsync(
        config ? config->GetTitleAssetAddress(_localization->CurrentLocaleCode(), useLowAssets) : QString());
}

} // namespace Code
