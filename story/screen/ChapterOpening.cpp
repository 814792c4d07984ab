/*
 * Gets a chapter ready and puts its title card before the first slide. Prepare waits for the
 * equipped items, begins the step count and stops the menu music. Show loads a picture, puts up
 * the card and sleeps until the card reports that it has closed, then leaves the screen black for
 * its caller. The notice about hints is started last and runs on by itself.
 */
#include "story/screen/ChapterOpening.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMainAudioSource.h"
#include "economy/ISubscriptionsService.h"
#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "platform/MachineSleep.h"
#include "platform/SettledWithin.h"
#include "save/IChaptersEquippedItemsService.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LostPlace.h"
#include "story/screen/SlideBackgrounds.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/widgets/choices/ChoicesHintsService.h"

namespace Code {

namespace {

constexpr Seconds LongestLook = 10s; // at a title card
// The longest that a card which is being left waits for the save of the beginning.
constexpr Seconds PatienceAtCard = 3s;

} // namespace

void ChapterOpening::Construct(IGameplayService& gameplay, const OpenStory& open,
    IChaptersEquippedItemsService& equippedItems, LostPlace& lostPlace, ChapterSteps& steps,
    IMainAudioSource& menuMusic, SlideBackgrounds& backgrounds, IAsyncSpriteCreateService& sprites,
    IPreviousInfoWidget::Factory* cards, ChoicesHintsService& hints, ISubscriptionsService* subscriptions)
{
    _gameplay = &gameplay;
    _open = &open;
    _equippedItems = &equippedItems;
    _lostPlace = &lostPlace;
    _steps = &steps;
    _menuMusic = &menuMusic;
    _backgrounds = &backgrounds;
    _sprites = &sprites;
    _cards = cards;
    _hints = &hints;
    _subscriptions = subscriptions;
}

Task<> ChapterOpening::Prepare()
{
    _gameplay->SetCurrentSlide(-1);
    co_await OrLogged(_equippedItems->PrepareForChapter(_open->Slot(), _open->currentChapter));
    _steps->Begin(_lostPlace->ReadOn());
    _menuMusic->Stop();
}

Task<> ChapterOpening::Show(StoryScreenViewModelBinding& screen, Shared<SlideModel> firstSlide)
{
    // Without a card this returns with the loading screen still up and the blackout untouched, and
    // no notice about hints is started.
    if (!_cards || _open->FirstSlideText.FullText.isEmpty() || _lostPlace->IsReadOn())
        co_return;
    // The picture is awaited before the card is made, and the loading screen goes only when the
    // card is there to take its place.
    const auto background = co_await LoadBackground(firstSlide);
    auto& card = _cards->Create(screen, {_open->FirstSlideText, _open->StoryName, background});
    _gameplay->HideLoadingScreen();
    const auto asking = card.Leaving.Subscribe([this, first = firstSlide->id, shownAt = WorldTime()] {
        const bool mayBeReadElsewhere = WorldTime() - shownAt > LongestLook;
        // A card tapped away after 4 s closes at once. After 12 s, which is more than LongestLook,
        // the beginning is saved first, and the card waits up to 3 s for that.
        return mayBeReadElsewhere ? SettledWithin(PatienceAtCard, _steps->SaveBeginning(first), LifeOf(*this))
                                  : Finished();
    });
    TaskSource<> closed;
    // The handler finishes its own copy of the source, which ends the task awaited below. Both
    // subscriptions are locals, so they last until Show ends.
    const auto closing = card.OnClose.Subscribe([closed] { closed.Finish(); });
    co_await closed.GetTask();
    // The blackout must be up before the card closes, or the screen behind it would show for a
    // moment.
    screen.Blackout().SetVisibility(true);
    ElementOf(card).Close();
    // Not awaited: it waits for the blackout to lift, while Show has to end with the screen still
    // black.
    Forget(TellOfHints(&screen));
}

// In the first chapter everybody has hints on choices. In the second, players without a subscription are told why
// theirs are gone, as soon as they have seen the first slide.
Task<> ChapterOpening::TellOfHints(Ref<StoryScreenViewModelBinding> screen)
{
    if (_open->currentChapter->order != 2 || !_subscriptions || _subscriptions->IsSubscriptionActive())
        co_return;
    // The screen may be gone by now, so that is tested before its blackout is asked.
    co_await WaitUntil([screen] { return !screen || screen->Blackout().Darkness() == 0; }, LifeOf(*this));
    co_await _hints->ShowNoSubscriptionPopup();
}

// The picture behind the title card: the last one of the chapter before, else the first of this one.
Task<QImage> ChapterOpening::LoadBackground(Shared<SlideModel> firstSlide)
{
    if (const auto previous = _open->PreviousBackground; !previous.isNull())
        co_return previous;
    try {
        co_return co_await _sprites->CreateSpriteFromPath(
            _backgrounds->GetBackgroundLayerImagePath(*firstSlide), AssetsGroups::Story, LifeOf(*this));
    } catch (const std::exception& error) {
        // A stop is passed on and not logged as a failed picture. After any other failure the card
        // gets an empty image and is shown all the same.
        ThrowIfStopped(LifeOf(*this));
        LogFailure("ChapterOpening", error);
    }
    co_return QImage();
}

} // namespace Code
