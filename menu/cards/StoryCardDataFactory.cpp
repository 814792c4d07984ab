/*
 * Makes the cards that the menu shows of stories, in the player's language and for the active save
 * slot. CreateStoryViewModel waits for the interface labels, then builds the rest without another
 * wait. Begin must come first, as the steps for chapters and pictures read the model and the slot
 * that it puts into the card. Renew goes the same way with the story's latest model and passes on
 * the old card's pictures. Construct must come before all of this, as the services are pointers
 * that start as null.
 */
#include "menu/cards/StoryCardDataFactory.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMenuAssetBundlesService.h"
#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "menu/cards/NovelStatusesService.h"
#include "platform/ScreenBudget.h"
#include "save/ISlotsProgress.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "ui/screens/UICanvas.h"

#include <QGuiApplication>
#include <QScreen>

namespace Code {

namespace {

const QString OfKey = "StoriesInfo.Of";

// As large as a card among others is shown, in units of the frame. Its title takes as much height as it needs.
constexpr QSize CardRoom(300, 375), TitleRoom(270, 1);

// On the sharpest screen, and never less than in the frame's own size.
QSize InPixels(QSize room)
{
    // Each screen's scale is the largest at which the whole frame fits on it, and the largest of
    // these wins. With one screen twice as wide and three times as high as the frame it is 2, and
    // a room of 300 by 375 becomes 600 by 750.
    double scale = 1;
    for (const auto* screen : QGuiApplication::screens()) {
        const QSizeF pixels = QSizeF(screen->size()) * screen->devicePixelRatio();
        const auto& frame = UICanvas::ReferenceResolution;
        scale = std::max(scale, std::min(pixels.width() / frame.width(), pixels.height() / frame.height()));
    }
    return room * scale;
}

// Bundles name the pictures in a record of their own, which comes when somebody shows them.
Task<std::optional<QString>> FindInBundles(
    IMenuAssetBundlesService* bundles, int storyId, std::function<QString(const StoryCardConfig&)> read)
{
    // The arguments are held by value, as this coroutine may go on after its caller has returned.
    // Without a record there is no address yet, and `read` isn't called.
    const auto card = co_await bundles->GetStoryConfig(storyId);
    co_return card ? std::optional(read(*card)) : std::nullopt;
}

// The story as one that is only announced. The catalogue may call it new, though it has no chapters yet.
Shared<StoryModel> Announced(StoryModel story)
{
    // `story` is a copy, so the model that was passed in, which others share, keeps its status.
    story.status = StoryStatusEnum::Soon;
    return std::make_shared<StoryModel>(std::move(story));
}

} // namespace

void StoryCardDataFactory::Construct(const AppSettingsConfig& settings, ILocalizationManager& localization,
    IAsyncSpriteCreateService& sprites, ISlotsProgress& slotsService, ChaptersModelsStorage& chapters,
    NovelStatusesService& statuses, IMenuAssetBundlesService& menuBundles, const StoriesModelsStorage& stories)
{
    _menuBundles = &menuBundles;
    _settings = &settings;
    _localization = &localization;
    _sprites = &sprites;
    _slotsService = &slotsService;
    _chapters = &chapters;
    _statuses = &statuses;
    _stories = &stories;
}

Task<std::shared_ptr<StoryCardData>> StoryCardDataFactory::CreateStoryViewModel(
    Shared<StoryModel> storyModel, bool useLowAssets, std::shared_ptr<StoryCardData> last)
{
    const auto labels = co_await ReadLabels();
    const auto card = Begin(storyModel);
    FillChapters(*card, labels);
    if (last) {
        // The new card shares the picture objects of the last one. This must come before
        // SetPictures, which gives the sources to the pictures that the card holds by then.
        card->Banner = last->Banner;
        card->BannerTitle = last->BannerTitle;
    }
    SetPictures(*card, useLowAssets);
    co_return card;
}

Task<std::shared_ptr<StoryCardData>> StoryCardDataFactory::Renew(std::shared_ptr<StoryCardData> old)
{
    // A story that the catalogue no longer has keeps its old model. If that is an announced copy,
    // its status makes the new card Soon, too.
    const auto story = _stories->GetStoryModelById(old->StoryModel->id);
    return CreateStoryViewModel(story ? story : old->StoryModel, true, old);
}

std::shared_ptr<StoryCardData> StoryCardDataFactory::Begin(const Shared<StoryModel>& story) const
{
    auto card = std::make_shared<StoryCardData>();
    // The status needs the slot, the choice of the model needs the status, and FillTexts reads the
    // model from the card.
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
    // The texts come either all from the config or all from the model; one that is empty in the
    // config isn't filled from the model.
    if (const auto& config = story.CardConfig) {
        const auto locale = _localization->CurrentLocaleCode();
        card.StoryName = config->GetStoryName(locale);
        card.Description = config->GetStoryDescription(locale);
        card.MainTags = config->GetMainTags(locale);
        card.CardTags = config->GetCardTags(locale);
    } else {
        card.StoryName = story.name;
        card.Description = story.description;
        card.MainTags = story.mainTags;
        card.CardTags = story.cardTags;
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
    // With 12 chapters and English labels the third ends in "(3 of 12)", and one of order 13 in
    // "(13 of 13)".
    const auto progress = [&](const ChapterModel& chapter) {
        // A chapter that was closed since can be read to its end.
        const int total = std::max(card.ChaptersTotal, chapter.order);
        return ChapterPlaceText(labels.place, chapter) +
               QString(" (%1 %2 %3)").arg(chapter.order).arg(labels.of).arg(total);
    };

    const auto nextBySlot = _chapters->GetNextChaptersForAllSlots(storyId);
    // No list at all is treated like an empty one. A slot whose chapter is null still gets an
    // entry, only without a text.
    for (const auto& [slot, chapter] : nextBySlot ? *nextBySlot : OrderedMap<int, Shared<ChapterModel>>())
        card.SeasonAndChapterAllSlots[slot] = chapter ? progress(*chapter) : QString("");
    // With no next chapter its texts stay empty and its order 0. StoryStatusText reads the
    // progress text for the status Progress only.
    if (!card.NextChapter)
        return;
    card.ChapterOrder = card.NextChapter->order;
    card.NextChapterNameText = ChapterName(card);
    card.NextChapterSeasonAndChapterText = ChapterPlaceText(labels.place, *card.NextChapter);
    card.NextChapterSeasonAndChapterProgressText = progress(*card.NextChapter);
    // A slot that was chosen just now isn't on the server's list yet.
    card.SeasonAndChapterAllSlots[card.Slot.Index] = card.NextChapterSeasonAndChapterProgressText;
}

// The chapter may have come out after the bundle with the card's texts. Then it has the name that the catalogue tells.
QString StoryCardDataFactory::ChapterName(const StoryCardData& card) const
{
    const auto& config = card.StoryModel->CardConfig;
    const auto name =
        config ? config->GetChapterName(card.NextChapter->ContentId(), _localization->CurrentLocaleCode()) : QString();
    return name.isEmpty() ? card.NextChapter->name : name;
}

// The server has one file for all sizes, bundles have small ones, too.
void StoryCardDataFactory::SetPictures(const StoryCardData& card, bool useLowAssets) const
{
    const auto& story = *card.StoryModel;
    const auto locale = _localization->CurrentLocaleCode();
    const QSize cardRoom = useLowAssets ? InPixels(CardRoom) : QSize();
    const QSize titleRoom = useLowAssets ? InPixels(TitleRoom) : QSize();
    if (_settings->ContentDelivery == ContentDelivery::Server) {
        // The path is both the name and the address. It is known at once, so the finder returns a
        // finished task. It holds its own copy, since the picture keeps the finder.
        const auto set = [&](CardPicture& picture, const QString& path, QSize room) {
            picture.SetSource(*_sprites, path, [path] { return Finished(std::optional(path)); }, room);
        };
        set(*card.Banner, story.bannerPath, cardRoom);
        set(*card.BannerTitle, story.titleBannerPath, titleRoom);
        return;
    }
    // The finder copies the story's id and the service's pointer, as the picture keeps it after
    // this call. The banner has one name in all languages while the title is named by its locale,
    // so a change of language makes only the title another picture.
    const auto set = [&](CardPicture& picture, const QString& name, QSize room, auto read) {
        picture.SetSource(
            *_sprites, name, [=, id = story.id, bundles = _menuBundles] { return FindInBundles(bundles, id, read); },
            room);
    };
    set(*card.Banner, "banner", cardRoom, [=](const StoryCardConfig& config) {
        return useLowAssets ? config.BannerLowAssetAddress : config.BannerAssetAddress;
    });
    set(*card.BannerTitle, locale, titleRoom,
        [=](const StoryCardConfig& config) { return config.GetTitleAssetAddress(locale, useLowAssets); });
}

} // namespace Code
