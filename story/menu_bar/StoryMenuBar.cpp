/*
 * Runs the menu bar: its dropdown list, the state of its buttons, whether it is seen, and the pass
 * rate. The open list holds the story through _open and stops the bar's hide timer; closing it
 * gives both back. What callers ask for is stored apart from what is shown, so that a cutscene
 * lock or a KeepHidden can end without anyone having to ask again.
 */
#include "story/menu_bar/StoryMenuBar.h"

#include "story/gameplay/OpenStory.h"

namespace Code {

void StoryMenuBar::Construct(IStoryScreen& screen, const OpenStory& open)
{
    _screen = &screen;
    _story = &open;
}

void StoryMenuBar::Awake()
{
    _dropdownListCanvasGroup->SetShown(false);
    _subscriptions += _screen->ScreenStateChangedEvent.Subscribe([this](bool isHeld) {
        if (!isHeld)
            Forget(RestAWhile());
    });
    _subscriptions += Get(MenuBarButton::Menu).Clicked.Subscribe([this] { OpenDropdownList(); });
    // The number of entries serves as the end of the enum, so _buttons needs a button for each
    // value from Exit up to there.
    for (int i = int(MenuBarButton::Exit); i < _buttons.size(); ++i)
        _subscriptions += Get(MenuBarButton(i)).Clicked.Subscribe([this, i] {
            // A second hold on the story. Closing the list gives up _open, and without this copy
            // the story would be free for a moment before the click has opened something.
            const auto untilSomethingOpened = _open;
            CloseDropdownList();
            ClickEvent(MenuBarButton(i));
        });
}

void StoryMenuBar::OpenDropdownList()
{
    _open = _screen->Cover();
    _topPanelAnimator->StopHideTimer();
    FadeDropdownList(1);
}

bool StoryMenuBar::CloseDropdownList()
{
    if (!std::exchange(_open, nullptr))
        return false;
    _topPanelAnimator->StartHideTimer();
    FadeDropdownList(0);
    return true;
}

// While the list fades, it catches all taps and answers none: of two quick ones the second does nothing.
void StoryMenuBar::FadeDropdownList(double alpha)
{
    constexpr auto fadeDuration = 250ms;
    auto& list = *_dropdownListCanvasGroup;
    list.SetInteractable(false);
    list.SetBlocksTaps(true);
    _fade.Kill();
    // Starts from the present alpha, so a list that is closed halfway through opening doesn't
    // jump.
    _fade = Tween(list.Alpha(), alpha, fadeDuration, [&list](double now) { list.SetAlpha(now); });
    _fade.Then([&list, alpha] { list.SetShown(alpha > 0); }).Start(Life());
}

// Panels are closed by a button where the story's exit is, too. So the bar takes no taps for a moment after a panel has
// closed: the second of two quick ones would leave the story.
Task<> StoryMenuBar::RestAWhile()
{
    const auto again = _resting.Restart();
    _topPanelAnimator->setEnabled(false);
    co_await Delay(400ms, again);
    _topPanelAnimator->setEnabled(true);
}

void StoryMenuBar::ChangeButtonInteractable(MenuBarButton button, bool isInteractable)
{
    // Remembered even under the lock. A button enabled during a cutscene stays off, and comes on
    // when SetCutsceneLock(false) goes through this map.
    _desired[button] = isInteractable;
    Get(button).SetInteractable(isInteractable && !_isCutsceneLock);
}

void StoryMenuBar::SetCutsceneLock(bool isLocked)
{
    if (std::exchange(_isCutsceneLock, isLocked) == isLocked)
        return;
    for (const auto& [button, isInteractable] : _desired)
        Get(button).SetInteractable(isInteractable && !isLocked);
}

void StoryMenuBar::ChangeButtonActivity(MenuBarButton button, bool isThere)
{
    Get(button).setVisible(isThere);
}

void StoryMenuBar::SetButtonHighlighted(MenuBarButton button, bool isHighlighted)
{
    Get(button).setProperty("isOn", isHighlighted);
}

void StoryMenuBar::SetRootVisibility(bool isVisible)
{
    _isWanted = isVisible;
    _canvasGroup->SetShown(_isWanted && _hidden.expired());
}

std::shared_ptr<const void> StoryMenuBar::KeepHidden()
{
    if (const auto hidden = _hidden.lock())
        return hidden;
    // The pointer owns nothing: its deleter only shows the bar again, if it still exists and is
    // wanted. By the time that runs, the last holder has let go and _hidden has expired, so
    // SetRootVisibility no longer sees a hold.
    const std::shared_ptr<const void> hidden(this, [self = Ref(this)](const void*) {
        if (self)
            self->SetRootVisibility(self->_isWanted);
    });
    _hidden = hidden;
    SetRootVisibility(_isWanted);
    return hidden;
}

void StoryMenuBar::UpdatePassRate(int value)
{
    _chapter = _story->FirstSlideText.ChapterOrder;
    // Never goes down: after 40, a value of 30 leaves 40, and 120 gives 100.
    _passRateValue = std::max(_passRateValue, std::clamp(value, 0, 100));
    emit passRateChanged();
}

} // namespace Code
