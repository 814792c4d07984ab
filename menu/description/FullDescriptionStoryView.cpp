#include "menu/description/FullDescriptionStoryView.h"

#include "characters/IOutfitContainerService.h"
#include "content/IAssetBundleService.h"
#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "menu/cards/StoryCardView.h"
#include "menu/description/StoryEntrance.h"
#include "menu/description/StoryRestart.h"
#include "server/AnalyticsEvent.h"
#include "story/gameplay/StoryBanners.h"
#include "story/model/ChapterContents.h"
#include "story/model/ChaptersModelsStorage.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

void FullDescriptionStoryView::Construct(std::shared_ptr<StoryCardData> storyCardData,
    StoryCardDataFactory& storyCardDataFactory, StoryEntrance& entrance, StoryBanners& storyBanners,
    ILocalizationManager& localizationManager, ChaptersModelsStorage& chaptersModelsStorage,
    CoffeeWidget::Factory& coffeeWidgetFactory, RestartProgressWidget::Factory& restartWidgetFactory,
    StoryRestart& storyRestart, const AppSettingsConfig& appSettingsConfig, IOutfitContainerService& outfits,
    IAssetBundleService& bundles, ChapterContents& contents, PlayerReturns& returns)
{
    _storyCardData = std::move(storyCardData);
    _storyCardDataFactory = &storyCardDataFactory;
    _entrance = &entrance;
    _storyBanners = &storyBanners;
    _localizationManager = &localizationManager;
    _chaptersModelsStorage = &chaptersModelsStorage;
    _coffeeWidgetFactory = &coffeeWidgetFactory;
    _restartWidgetFactory = &restartWidgetFactory;
    _storyRestart = &storyRestart;
    _appSettingsConfig = &appSettingsConfig;
    _outfits = &outfits;
    _bundles = &bundles;
    _contents = &contents;
    _returns = &returns;
}

void FullDescriptionStoryView::Awake()
{
    _subscriptions += _playButton->Clicked.Subscribe([this] { Forget(OnPlay()); });
    _subscriptions += _replayButton->Clicked.Subscribe([this] { Forget(OnReplay()); });
    _subscriptions += _wardrobeButton->Clicked.Subscribe([this] { Forget(OnWardrobe()); });
    _subscriptions += _slotViewsController->OnDataRefreshAsync.Subscribe(
        [this](SlotViewsController::DataRefreshType type) { return OnDataRefreshedAsync(type); });
    _subscriptions += _storyRestart->Ended.Subscribe([this](const std::shared_ptr<StoryCardData>& card) {
        if (card->StoryModel->id == _storyCardData->StoryModel->id)
            Show(card);
    });
    Show(_storyCardData);
    _subscriptions +=
        _outfits->OutfitsUpdated.Subscribe([this] { _wardrobeButton->SetInteractable(IsActiveWardrobeButton()); });
}

void FullDescriptionStoryView::Start()
{
    NewsWanted();
    _subscriptions += _returns->WhenSeenAgain(*this, [this] { AskAnew(); });
    if (_chaptersModelsStorage->GetChaptersCount(_storyCardData->StoryModel->id) == 0 && !HasSaves())
        return;
    Forget(FillAsync());
    if (_appSettingsConfig->ContentDelivery == ContentDelivery::Bundles)
        Forget(FindPublishedChapters());
}

void FullDescriptionStoryView::AskAnew()
{
    NewsWanted();
    // A restart gives up what the player was shown when they were asked.
    if (HasSaves() && !_storyRestart->IsUncertain(_storyCardData->Slot))
        Forget(_slotViewsController->SetStoryIdAsync(_storyCardData->StoryModel->id));
}

void FullDescriptionStoryView::OnDestroy()
{
    if (_restartWidget)
        _restartWidget->Close();
}

Task<> FullDescriptionStoryView::FillAsync()
{
    co_await _slotViewsController->SetStoryIdAsync(_storyCardData->StoryModel->id);
    // From now on the rest of the page waits for whatever is done with a slot.
    _subscriptions += _slotViewsController->OnLoading.Subscribe([this](SlotViewsController::LoadingState state) {
        state == SlotViewsController::LoadingState::Started ? _loadingScreen->Show() : _loadingScreen->Hide();
    });
}

Task<> FullDescriptionStoryView::OnDataRefreshedAsync(SlotViewsController::DataRefreshType type)
{
    Show(co_await _storyCardDataFactory->Renew(_storyCardData));
    if (type == SlotViewsController::DataRefreshType::SlotSelected)
        OnSlotChangedEvent(_storyCardData);
}

void FullDescriptionStoryView::Show(std::shared_ptr<StoryCardData> card)
{
    const auto placeOf = [](const StoryCardData& one) {
        return std::pair(one.Slot, one.CurrentChapter ? one.CurrentChapter->id : 0);
    };
    if (_restartWidget && placeOf(*card) != placeOf(*_storyCardData))
        _restartWidget->Close(); // it asked about the other one
    const auto before = std::exchange(_storyCardData, std::move(card));
    const int price = _storyCardData->NextChapter && !IsBegun(_storyCardData->NextChapter->id) ? 1 : 0;
    const auto chapterOf = [](const auto& one) { return one->NextChapter ? one->NextChapter->id : 0; };
    const bool isSame = chapterOf(before) == chapterOf(_storyCardData) && _coffeePrice == price;
    _isAnother = _isAnother || (before != _storyCardData && !isSame);
    _coffeePrice = price;
    _slotViewsController->SetCardData(_storyCardData);
    _cardBanner.Show(*_storyCardData->Banner, [this] { emit shown(); });
    _cardTitle.Show(*_storyCardData->BannerTitle, [this] { emit shown(); });
    const int storyId = _storyCardData->StoryModel->id;
    _replayButton->SetInteractable(HasChapter() && _chaptersModelsStorage->GetChaptersCount(storyId) > 0 &&
                                   _entrance->HasSaves(_storyCardData->Slot));
    _wardrobeButton->SetInteractable(IsActiveWardrobeButton());
    _slotsContentButton->ChangeVisibility(HasSaves());
    _details->Show(*_storyCardData);
    emit shown();
    const auto season = _storyCardData->NextChapter ? _storyCardData->NextChapter->season : nullptr;
    if (!_art || _art->season != season)
        Forget(LoadArt(season, _loadingArt.Restart()));
    Forget(LookAhead());
}

// Checks the next chapter before the player pays a cup for it, or buys one: it may have nothing to read.
Task<> FullDescriptionStoryView::LookAhead()
{
    const auto slot = _storyCardData->Slot;
    if (co_await _contents->LookAhead(slot, Life()) && slot == _storyCardData->Slot)
        co_await OnDataRefreshedAsync(SlotViewsController::DataRefreshType::SlotSelected);
}

void FullDescriptionStoryView::Follow(const StoryCards& cards)
{
    const auto own = std::ranges::find(cards, _storyCardData->Slot, [](const auto& card) { return card->Slot; });
    const int storyId = _storyCardData->StoryModel->id;
    if (std::ranges::none_of(cards, [=](const auto& card) { return card->StoryModel->id == storyId; }))
        return Forget(OnDataRefreshedAsync(SlotViewsController::DataRefreshType::StoryIdSet)); // it was withdrawn
    if (own == cards.end())
        return;
    Show(*own);
    if (_appSettingsConfig->ContentDelivery == ContentDelivery::Bundles)
        Forget(FindPublishedChapters());
}

// Loads the large pictures of the season, or else those of the story. Until they are there, the card's small ones are
// shown.
Task<> FullDescriptionStoryView::LoadArt(Shared<ISeasonModel> season, std::stop_token stop)
{
    if (!_art || !season || !_art->season || _art->season->Id != season->Id)
        _art = Art();
    _art->season = season;
    const auto [banner, title] = co_await _storyBanners->LoadBanners(_storyCardData->StoryModel, season, stop);
    _art->banner = banner;
    _art->title = title;
    emit shown();
}

// Asks which chapters have bundles: a chapter may be open on the server before its bundles are published.
Task<> FullDescriptionStoryView::FindPublishedChapters()
{
    _published = co_await _bundles->LoadStoryBundlesManifest(_storyCardData->StoryModel->id, false, {});
    emit shown();
}

bool FullDescriptionStoryView::IsAwaited() const
{
    return _published && HasChapter() &&
           !_contents->IsPublished(*_published, _storyCardData->Slot, *_storyCardData->NextChapter);
}

bool FullDescriptionStoryView::HasChapter() const
{
    return _storyCardData->NextChapter && _storyCardData->StoryUserStatus != StoryUserStatusEnum::Soon;
}

// Whether the player can go to the save slots: where the chosen slot has nothing to read, another may.
bool FullDescriptionStoryView::HasSaves() const
{
    return HasChapter() || _entrance->HasSaves(_storyCardData->StoryModel->id);
}

QStringList FullDescriptionStoryView::Tags() const
{
    return {_storyCardData->CardTags.begin(), _storyCardData->CardTags.end()};
}

QString FullDescriptionStoryView::ChapterOrder() const
{
    return HasChapter() ? _storyCardData->NextChapterSeasonAndChapterProgressText : QString();
}

QString FullDescriptionStoryView::ChapterLabel() const
{
    return HasChapter() ? _storyCardData->NextChapterNameText : _storyCardData->StoryName;
}

QString FullDescriptionStoryView::Standing() const
{
    if (IsAwaited())
        return _localizationManager->GetLocalizedValueWithoutAsync("StoriesInfo.ToBeContinued");
    using enum StoryUserStatusEnum;
    const bool mayRead = _storyCardData->StoryUserStatus == Progress ||
                         (_storyCardData->StoryUserStatus == Soon && _appSettingsConfig->ShowHiddenChapters);
    if (mayRead && _storyCardData->NextChapter)
        return {};
    const auto status = StoryStatusText(*_storyCardData, *_localizationManager);
    return status.isEmpty() ? _localizationManager->GetLocalizedValueWithoutAsync("StoriesInfo.Soon") : status;
}

// Opens the story, and then closes the page. Since the button was shown, it may have turned out that another device has
// read on, or that the chapter is gone: then the page only shows that. A cup is paid for no other chapter than the page
// names.
Task<> FullDescriptionStoryView::OnPlay()
{
    const auto slot = _storyCardData->Slot;
    const auto next = _chaptersModelsStorage->GetNextChapter(slot);
    if (_storyRestart->IsUncertain(slot))
        co_return _storyRestart->TellUncertain();
    const bool isBegun = next && IsBegun(next->id);
    if (!next || (_coffeePrice == 0 && !isBegun))
        co_return co_await OnDataRefreshedAsync(SlotViewsController::DataRefreshType::SlotSelected);
    const auto chapter = isBegun ? next : _storyCardData->NextChapter;
    if (isBegun || co_await HasCoffee())
        co_return co_await OpenStoryAsync(chapter);
    _coffeeWidgetFactory->Create(false);
    Close();
}

// Whether there is a cup of coffee. If there seems to be none, the server is asked: another device may have got some
// since.
Task<bool> FullDescriptionStoryView::HasCoffee()
{
    if (_entrance->HasCoffee())
        co_return true;
    const LoadingCover cover(*_loadingScreen);
    co_return co_await _entrance->HasCoffeeByNow();
}

// Whether the slot has begun that chapter. Then it is read on without another cup.
bool FullDescriptionStoryView::IsBegun(int chapterId) const
{
    const auto place = _chaptersModelsStorage->FindPlace(_storyCardData->Slot);
    return place.IsBegun && place.Next->id == chapterId;
}

// A story that doesn't open leaves the page as it was, and the player has been told. Only when it turned out that
// something else comes next, or nothing, or that it costs a cup by now, the page tells that.
Task<> FullDescriptionStoryView::OpenStoryAsync(Shared<ChapterModel> chapter)
{
    const LoadingCover cover(*_loadingScreen);
    const auto card = _storyCardData;
    const bool wasBegun = IsBegun(chapter->id);
    if (co_await _entrance->Read(card->StoryModel, card->Slot, chapter, Life()))
        Close();
    else if (chapter != _chaptersModelsStorage->GetNextChapter(card->Slot) || wasBegun != IsBegun(chapter->id))
        co_await OnDataRefreshedAsync(SlotViewsController::DataRefreshType::SlotSelected);
}

bool FullDescriptionStoryView::IsActiveWardrobeButton() const
{
    const auto& chapter = _storyCardData->CurrentChapter;
    return chapter && _storyCardData->StoryUserStatus != StoryUserStatusEnum::Soon &&
           _entrance->HasWardrobe(_storyCardData->Slot, chapter->id);
}

Task<> FullDescriptionStoryView::OnWardrobe()
{
    const LoadingCover cover(*_loadingScreen);
    if (co_await _entrance->OpenWardrobe(_storyCardData->StoryModel, _storyCardData->Slot))
        Close();
}

Task<> FullDescriptionStoryView::OnReplay()
{
    if (!co_await HasCoffee()) {
        _coffeeWidgetFactory->Create(false);
        co_return;
    }
    const auto card = _storyCardData;
    auto& widget = _restartWidgetFactory->Create(_chaptersModelsStorage->GetReachedChapters(card->Slot),
        [this, card](const auto& chapter) { return _storyRestart->FindBeginning(card->Slot, chapter); });
    _restarts.EndAll();
    _restartWidget = &widget;
    _restarts += _returns->WhenSeenAgain(widget, [this] { AskAnew(); }); // the page itself can't be seen meanwhile
    _restarts += widget.ResetStoryEvent.Subscribe([this, card] {
        AnalyticsEvent::UserRestartStory(
            AnalyticsExtension::GetStoryRestartParam(RestartStoryType::Story), card->StoryModel->name);
        Forget(RestartAsync(card, nullptr, nullptr));
    });
    _restarts += widget.ResetToChapterEvent.Subscribe(
        [this, card](const auto& chapter, const auto& beginning) { Forget(RestartAsync(card, chapter, beginning)); });
}

// If something else begins now than the player was told, the page names it before it takes a cup.
Task<> FullDescriptionStoryView::RestartAsync(
    std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter, Shared<ChapterModel> beginning)
{
    std::optional<LoadingCover> cover(*_loadingScreen);
    const auto outcome = co_await _storyRestart->Restart(card, chapter);
    cover.reset();
    if (outcome == StoryRestart::Outcome::NoCoffee)
        _coffeeWidgetFactory->Create(false);
    const auto next = _chaptersModelsStorage->GetNextChapter(card->Slot);
    const bool isAsTold = !beginning || (next && next->ContentId() == beginning->ContentId());
    if (outcome == StoryRestart::Outcome::Restarted && _storyCardData->Slot == card->Slot && isAsTold)
        co_await OnPlay();
    co_await _slotViewsController->SetStoryIdAsync(_storyCardData->StoryModel->id);
}

} // namespace Code
