/*
 * Shows one story's card above the strip of its save slots and keeps the two in step. Awake()
 * listens to the strip, then Open() loads the card and hands the strip its card and story id. From
 * then on the strip's refreshes come back through OnDataRefreshed(), which builds the card anew
 * from the story's present state.
 */
#include "gallery/GalleryStory.h"

#include "menu/cards/StoryCardDataFactory.h"
#include "save/IResetProgressService.h"
#include "story/gameplay/IGameplayService.h"

namespace Code {

void GalleryStory::Construct(
    Shared<StoryModel> story, StoryCardDataFactory& cards, IGameplayService& gameplay, IResetProgressService& resets)
{
    _story = std::move(story);
    _cards = &cards;
    _gameplay = &gameplay;
    _resets = &resets;
}

void GalleryStory::Awake()
{
    // The strip only reports that it is loading; the sign itself belongs to this screen.
    _subscriptions += _slotViewsController->OnLoading.Subscribe([this](SlotViewsController::LoadingState state) {
        state == SlotViewsController::LoadingState::Started ? _loadingScreen->Show() : _loadingScreen->Hide();
    });
    _subscriptions += _slotViewsController->OnDataRefreshAsync.Subscribe(
        [this](SlotViewsController::DataRefreshType type) { return OnDataRefreshed(type); });
}

Task<> GalleryStory::Open()
{
    // Has to come first: _card is null until ShowCard() has filled it.
    co_await ShowCard();
    _slotViewsController->SetCardData(_card);
    co_await _slotViewsController->SetStoryIdAsync(_story->id);
}

Task<> GalleryStory::OnDataRefreshed(SlotViewsController::DataRefreshType type)
{
    using enum SlotViewsController::DataRefreshType;
    co_await ShowCard();
    // After other kinds of refresh only this screen's own art and texts change, and the strip is
    // not given the new card.
    if (type == StoryIdSet || type == SlotSelected)
        _slotViewsController->SetCardData(_card);
}

Task<> GalleryStory::ShowCard()
{
    _card = co_await _cards->CreateStoryViewModel(_story, false, Life());
    _art = _card->Banner;
    _title = _card->BannerTitle;
    // The season's banner takes the place of the card's own. Without a next chapter, or a season
    // in it, the card's banner stays.
    if (const auto season = _card->NextChapter ? _card->NextChapter->season : nullptr)
        _art = co_await _gameplay->LoadSeasonLoadingBanner(season, Life());
    _tags = QStringList(_card->CardTags.begin(), _card->CardTags.end());
    _description = _card->Description;
    _place = _card->NextChapterSeasonAndChapterProgressText;
    _chapter = _card->NextChapterNameText;
    // Sent once, after the last property is set, so the template reads them all from the same
    // card.
    emit changed();
}

Task<> GalleryStory::RestartChapter()
{
    // Lives to the end of the method, and so spans both the reset and the new card.
    const LoadingCover cover(*_loadingScreen);
    co_await _resets->ResetProgressToChapter(_story->id, _card->CurrentChapter);
    // SlotSelected is one of the two kinds that also pass the new card on to the strip.
    co_await OnDataRefreshed(SlotViewsController::DataRefreshType::SlotSelected);
}

} // namespace Code
