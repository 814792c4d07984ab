/*
 * Fits the card game into the flow of slides. Begin creates the button and the subscriptions, and
 * DoUpdate then chooses for a slide between the failed popup, the cards, the first-points popup
 * and a mere blink of the button, in this order. The cards open through OpenCards, from a click or
 * from DoUpdate, and their close event releases what was held. _bar doubles as the sign that the
 * story has the card game, and _hiddenBar as the sign that the cards are open or opening.
 */
#include "features/conspiracy/StoryConspiracyController.h"

#include "platform/LifeOf.h"
#include "story/rewind/RewindControl.h"
#include "ui/loading/ScreenBlackout.h"

namespace Code {

using enum ConspiracyUpdateResult;

void StoryConspiracyController::Construct(IConspiracyService& conspiracyService, IStoryScreen& storyScreen,
    RewindControl& rewind, ConspiracyButton::Factory& buttons, ConspiracyMainWidget::Factory& mainWidgets,
    ConspiracyInfoPopup::Factory& infoPopups, ConspiracyFailedPopup::Factory& failedPopups)
{
    _conspiracyService = &conspiracyService;
    _storyScreen = &storyScreen;
    _rewind = &rewind;
    _buttons = &buttons;
    _mainWidgets = &mainWidgets;
    _infoPopups = &infoPopups;
    _failedPopups = &failedPopups;
}

void StoryConspiracyController::Begin(IStoryMenuBar& bar)
{
    // Returning before _bar is set leaves it empty, which makes DoUpdate do nothing in other
    // stories.
    if (!_conspiracyService->IsSupportedForCurrentStory())
        return;
    _bar = &bar;
    _bar->ChangeButtonActivity(MenuBarButton::Conspiracy, true);
    _currentConspiratorsPoints = _conspiracyService->GetAllConspiratorsPoints();
    _conspiracyButton = &_buttons->Create(Place());
    _subscriptions += _conspiracyButton->Clicked().Subscribe([this] {
        // The first-points popup comes with a hold of its own, so IsHeld alone would swallow the
        // click that leads on from it.
        if (_conspiracyFirstPointsReceivedPopup || !_storyScreen->IsHeld()) // something else may lie over the story
            OnConspiracyButtonClick();
    });
    _subscriptions += bar.ClickEvent.Subscribe([this](MenuBarButton button) {
        if (button == MenuBarButton::Conspiracy)
            OnConspiracyButtonClick();
    });
}

// Where all of the card game is put on the screen: above the story, below its blackout and the menu bar.
QQuickItem& StoryConspiracyController::Place() const
{
    return *_storyScreen->Blackout().parentItem();
}

StoryHold StoryConspiracyController::HoldStory()
{
    _rewind->Close();
    return _storyScreen->Hold();
}

ConspiracyUpdateResult StoryConspiracyController::DoUpdate(int slideId)
{
    if (!_bar)
        return DontSkipToBuildSlide;
    _currentSlideId = slideId;
    const auto state = _conspiracyService->GetConspiracyState();
    _bar->ChangeButtonInteractable(MenuBarButton::Conspiracy, state != ConspiracyState::Initial);
    // Tested before mayStop matters, so a failed conspiracy stops a slide that is being shown
    // again, too.
    if (_conspiracyService->CheckConspiracyFailed()) {
        ShowFailedPopup();
        return SkipToBuildSlide;
    }
    // If slide 12 was stopped for the cards and is shown again, _shownAgain is 12 and the cards
    // don't open for it a second time.
    const bool mayStop = slideId != _shownAgain;
    // Comes before the test for first points: if four reach the threshold while the state is still
    // Initial, the game goes straight to ConspiracyHappened.
    if (mayStop && state != ConspiracyState::ConspiracyHappened && _conspiracyService->CheckConspiracyHappened()) {
        // Neither task is awaited, so the result can be returned at once while the saving and the
        // fade go on.
        Forget(_conspiracyService->SetConspiracyHappenedState(slideId));
        Forget(OpenCards(ConspiracyMainWidgetShowMode::ConspiracyHappened));
        return SkipToBuildSlide;
    }
    if (mayStop && state == ConspiracyState::Initial && _conspiracyService->HasAnyNonZeroPoints()) {
        ShowFirstPointsPopup();
        return SkipToBuildSlide;
    }
    if (state != ConspiracyState::Initial)
        BlinkIfPointsChanged();
    _bar->ChangeButtonInteractable(MenuBarButton::Glossary, true);
    return DontSkipToBuildSlide;
}

void StoryConspiracyController::BlinkIfPointsChanged()
{
    auto points = _conspiracyService->GetAllConspiratorsPoints();
    if (_conspiracyService->CheckConspiratorsPointsAreDifferent(_currentConspiratorsPoints, points))
        _conspiracyButton->PlayAnimation(false, 0s);
    // Stored whether it blinked or not, so a change is announced once: 3 to 4 blinks, and the next
    // slide compares 4 with 4.
    _currentConspiratorsPoints = std::move(points);
}

// Closes the other buttons of the menu bar until a slide is shown as a whole.
void StoryConspiracyController::LockMenuBar()
{
    for (const auto button : {MenuBarButton::Wardrobe, MenuBarButton::Rewind, MenuBarButton::Glossary})
        _bar->ChangeButtonInteractable(button, false);
}

void StoryConspiracyController::ShowFirstPointsPopup()
{
    LockMenuBar();
    // DoUpdate has just disabled this button because the state is still Initial, but here it is
    // the way to the cards.
    _bar->ChangeButtonInteractable(MenuBarButton::Conspiracy, true);
    _hold = HoldStory();
    _conspiracyButton->PlayAnimation(true, 0.2s);
    // A popup that is still there is kept, so a further call doesn't put a second one over it.
    if (!_conspiracyFirstPointsReceivedPopup)
        _conspiracyFirstPointsReceivedPopup =
            &_infoPopups->Create(Place(), ConspiracyInfoPopup::FirstPointsReceivedText);
}

void StoryConspiracyController::ShowFailedPopup()
{
    LockMenuBar();
    _bar->ChangeButtonInteractable(MenuBarButton::Conspiracy, false);
    _conspiracyButton->StopAnimation();
    _hold = HoldStory();
    if (!_conspiracyFailedPopup)
        _conspiracyFailedPopup = &_failedPopups->Create(Place());
}

void StoryConspiracyController::OnConspiracyButtonClick()
{
    // Keeps a second click from opening the cards again during the fade or while they are shown.
    if (_hiddenBar)
        return;
    // Without the popup the player is only looking at the cards, so no state is written.
    if (!_conspiracyFirstPointsReceivedPopup)
        return Forget(OpenCards(ConspiracyMainWidgetShowMode::None));
    Forget(_conspiracyService->SetConspiracyFirstPointsReceivedState(_currentSlideId));
    Forget(OpenCards(ConspiracyMainWidgetShowMode::FirstPointsReceived));
}

Task<> StoryConspiracyController::OpenCards(ConspiracyMainWidgetShowMode mode)
{
    // The local copies keep the bar hidden and the story held during the fade, even if
    // OnCloseConspiracyWidget resets the members meanwhile.
    const auto hiddenBar = _bar->KeepHidden();
    const auto hold = HoldStory();
    _hiddenBar = hiddenBar;
    _hold = hold;
    auto& blackout = _storyScreen->Blackout();
    co_await blackout.Darken(LifeOf(*this));
    _hiddenBar = hiddenBar; // cards that were open before may have been closed meanwhile
    _hold = hold;
    // The widget is reused while it exists. Subscribing only when it is created keeps one handler
    // for each widget.
    if (!_conspiracyMainWidget) {
        _conspiracyMainWidget = &_mainWidgets->Create(Place());
        _subscriptions += _conspiracyMainWidget->CloseEvent.Subscribe([this] { OnCloseConspiracyWidget(); });
    }
    _conspiracyMainWidget->Show(mode);
    _conspiracyButton->StopAnimation();
    // No slide was stopped in this mode, so lifting the blackout is enough. The other modes go on
    // to show the slide again.
    if (mode == ConspiracyMainWidgetShowMode::None)
        co_return co_await blackout.DoFade(0, 0s, 0s, 0.85s, LifeOf(*this));
    if (_conspiracyFirstPointsReceivedPopup)
        _conspiracyFirstPointsReceivedPopup->Close();
    // Has to be set before the slide is shown again, so that DoUpdate already finds it if it is
    // called for that slide.
    _shownAgain = _currentSlideId;
    _storyScreen->ShowCurrentSlideAgain();
}

void StoryConspiracyController::OnCloseConspiracyWidget()
{
    _hiddenBar.reset();
    _hold.reset();
}

} // namespace Code
