#include "menu/cards/StoryCardDataFactory.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/ILoadImageFromWeb.h"
#include "content/IMenuAssetBundlesService.h"
#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "menu/cards/NovelStatusesService.h"
#include "platform/Log.h"
#include "platform/ScreenBudget.h"
#include "platform/SettledWithin.h"
#include "save/ISlotsProgress.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"

namespace Code {

namespace {

const QString OfKey = "StoriesInfo.Of";

constexpr Seconds Patience = 5s;
// As large as a card among others is ever shown. Its title takes as much height as it needs.
constexpr QSize CardRoom(360, 450), TitleRoom(360, 1);

Task<> FillPicture(std::shared_ptr<StoryCardData> card, QImage StoryCardData::* place, Task<QImage> picture)
{
    try {
        (*card).*place = co_await picture;
        card->PictureCame();
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("A card goes without its picture: ") + error.what());
    }
}

// When the writer has corrected a picture, the new one is put into the card as soon as it comes.
Task<> FollowCorrection(std::shared_ptr<StoryCardData> card, QImage StoryCardData::* place, QString url, QSize room,
    ILoadImageFromWeb* files, IAsyncSpriteCreateService* sprites)
{
    co_await files->UntilCorrected(files->PathOf(url));
    co_await FillPicture(
        card, place, sprites->CreateSpriteFromUrlAsync(url, AssetsGroups::MainMenu, {}, {}, true, room));
}

// The story as one that is only announced. The catalogue may call it new, though it has no chapters yet.
Shared<StoryModel> Announced(StoryModel story)
{
    story.status = StoryStatusEnum::Soon;
    return std::make_shared<StoryModel>(std::move(story));
}

} // namespace

void StoryCardDataFactory::Construct(const AppSettingsConfig& settings, ILocalizationManager& localization,
    IAsyncSpriteCreateService& sprites, ISlotsProgress& slotsService, ChaptersModelsStorage& chapters,
    NovelStatusesService& statuses, IMenuAssetBundlesService& menuBundles, const StoriesModelsStorage& stories,
    ILoadImageFromWeb& files)
{
    _files = &files;
    _settings = &settings;
    _localization = &localization;
    _sprites = &sprites;
    _slotsService = &slotsService;
    _chapters = &chapters;
    _statuses = &statuses;
    _menuBundles = &menuBundles;
    _stories = &stories;
}

bool StoryCardDataFactory::IsFromServer() const
{
    return _settings->ContentDelivery == ContentDelivery::Server;
}

Task<std::shared_ptr<StoryCardData>> StoryCardDataFactory::CreateStoryViewModel(
    Shared<StoryModel> storyModel, bool useLowAssets, std::stop_token stop)
{
    const auto card = co_await CreateCard(std::move(storyModel));
    co_await LoadPictures(card, useLowAssets, stop);
    co_return card;
}

Task<std::shared_ptr<StoryCardData>> StoryCardDataFactory::CreateCard(Shared<StoryModel> story)
{
    const auto labels = co_await ReadLabels();
    const auto card = Begin(story);
    FillChapters(*card, labels);
    co_return card;
}

Task<> StoryCardDataFactory::LoadPictures(std::shared_ptr<StoryCardData> card, bool useLowAssets, std::stop_token stop)
{
    FollowCorrections(card, useLowAssets);
    const auto pictures = WhenAll(std::vector{
        FillPicture(card, &StoryCardData::Banner, LoadBanner(card->StoryModel, useLowAssets, stop)),
        FillPicture(card, &StoryCardData::BannerTitle, LoadTitle(card->StoryModel, useLowAssets, stop)),
    });
    co_await SettledWithin(Patience, pictures, stop); // whatever comes later is put in then
}

Task<std::shared_ptr<StoryCardData>> StoryCardDataFactory::Renew(std::shared_ptr<StoryCardData> old)
{
    const auto labels = co_await ReadLabels();
    const auto story = _stories->GetStoryModelById(old->StoryModel->id);
    const auto card = Begin(story ? story : old->StoryModel);
    FillChapters(*card, labels);
    card->Banner = old->Banner;
    card->BannerTitle = old->BannerTitle;
    FollowCorrections(card, true);
    if (card->Banner.isNull())
        Forget(FillPicture(card, &StoryCardData::Banner, LoadBanner(card->StoryModel, true, {})));
    if (card->BannerTitle.isNull())
        Forget(FillPicture(card, &StoryCardData::BannerTitle, LoadTitle(card->StoryModel, true, {})));
    co_return card;
}

std::shared_ptr<StoryCardData> StoryCardDataFactory::Begin(const Shared<StoryModel>& story) const
{
    auto card = std::make_shared<StoryCardData>();
    card->Slot = _slotsService->GetActiveSlot(story->id);
    card->StoryUserStatus = _statuses->GetStatusNovel(*story, card->Slot);
    card->StoryModel = card->StoryUserStatus == StoryUserStatusEnum::Soon ? Announced(*story) : story;
    FillTexts(*card);
    return card;
}

Task<StoryCardDataFactory::Labels> StoryCardDataFactory::ReadLabels()
{
    Labels labels;
    labels.of = co_await _localization->GetLocalizedInterfaceValue(OfKey);
    labels.place = co_await _localization->GetLocalizedInterfaceValue(ChapterPlaceKey);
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
        const auto locale = _localization->CurrentLocaleCode();
        card.StoryName = story.CardConfig->GetStoryName(locale);
        card.Description = story.CardConfig->GetStoryDescription(locale);
        card.MainTags = story.CardConfig->GetMainTags(locale);
        card.CardTags = story.CardConfig->GetCardTags(locale);
    }
    for (auto* tags : {&card.MainTags, &card.CardTags})
        ScreenBudget::KeepFirst(*tags, ScreenBudget::SideBySide, QString("tags of story %1").arg(story.id));
}

void StoryCardDataFactory::FillChapters(StoryCardData& card, const Labels& labels) const
{
    const int storyId = card.StoryModel->id;
    card.ChaptersTotal = _chapters->GetChaptersCount(storyId);
    card.CurrentChapter = _chapters->GetCurrentChapter(card.Slot);
    card.NextChapter = _chapters->GetNextChapter(card.Slot);
    const auto progress = [&](const ChapterModel& chapter) {
        // A chapter that was closed since can be read to its end.
        const int total = std::max(card.ChaptersTotal, chapter.order);
        return ChapterPlaceText(labels.place, chapter) +
               QString(" (%1 %2 %3)").arg(chapter.order).arg(labels.of).arg(total);
    };

    const auto nextBySlot = _chapters->GetNextChaptersForAllSlots(storyId);
    for (const auto& [slot, chapter] : nextBySlot ? *nextBySlot : OrderedMap<int, Shared<ChapterModel>>())
        card.SeasonAndChapterAllSlots[slot] = chapter ? progress(*chapter) : QString("");
    if (!card.NextChapter)
        return;
    card.ChapterOrder = card.NextChapter->order;
    card.NextChapterNameText = ChapterName(card);
    card.NextChapterSeasonAndChapterText = ChapterPlaceText(labels.place, *card.NextChapter);
    card.NextChapterSeasonAndChapterProgressText = progress(*card.NextChapter);
}

// The chapter may have come out after the bundle with the card's texts. Then it has the name that the catalogue tells.
QString StoryCardDataFactory::ChapterName(const StoryCardData& card) const
{
    const auto& config = card.StoryModel->CardConfig;
    const auto name =
        config ? config->GetChapterName(card.NextChapter->ContentId(), _localization->CurrentLocaleCode()) : QString();
    return name.isEmpty() ? card.NextChapter->name : name;
}

Task<QImage> StoryCardDataFactory::LoadBanner(Shared<StoryModel> story, bool useLowAssets, std::stop_token stop)
{
    if (IsFromServer())
        return LoadFromServer(story->bannerPath, useLowAssets ? CardRoom : QSize(), stop);
    const auto& config = story->CardConfig;
    if (!config)
        return _menuBundles->LoadAssetAsync({});
    return _menuBundles->LoadAssetAsync(useLowAssets ? config->BannerLowAssetAddress : config->BannerAssetAddress);
}

Task<QImage> StoryCardDataFactory::LoadTitle(Shared<StoryModel> story, bool useLowAssets, std::stop_token stop)
{
    if (IsFromServer())
        return LoadFromServer(story->titleBannerPath, useLowAssets ? TitleRoom : QSize(), stop);
    const auto& config = story->CardConfig;
    return _menuBundles->LoadAssetAsync(
        config ? config->GetTitleAssetAddress(_localization->CurrentLocaleCode(), useLowAssets) : QString());
}

void StoryCardDataFactory::FollowCorrections(const std::shared_ptr<StoryCardData>& card, bool useLowAssets) const
{
    if (!IsFromServer())
        return;
    const auto follow = [&](QImage StoryCardData::* place, const QString& url, QSize room) {
        if (!url.isEmpty())
            Forget(FollowCorrection(card, place, url, useLowAssets ? room : QSize(), _files, _sprites));
    };
    follow(&StoryCardData::Banner, card->StoryModel->bannerPath, CardRoom);
    follow(&StoryCardData::BannerTitle, card->StoryModel->titleBannerPath, TitleRoom);
}

// The server has one file for all sizes. It is decoded no larger than the room.
Task<QImage> StoryCardDataFactory::LoadFromServer(QString path, QSize room, std::stop_token stop)
{
    return _sprites->CreateSpriteFromUrlAsync(path, AssetsGroups::MainMenu, stop, {}, true, room);
}

} // namespace Code
