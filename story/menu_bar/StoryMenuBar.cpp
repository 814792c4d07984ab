#include "story/menu_bar/StoryMenuBar.h"

#include "story/gameplay/IGameplayService.h"

namespace Code {

void StoryMenuBar::Construct(IStoryScreen& screen, IGameplayService& gameplay)
{
    _screen = &screen;
    _gameplay = &gameplay;
}

void StoryMenuBar::Awake()
{
    _dropdownListCanvasGroup->SetShown(false);
    _subscriptions += Get(MenuBarButton::Menu).Clicked.Subscribe([this] { OpenDropdownList(); });
    for (int i = int(MenuBarButton::Exit); i < _buttons.size(); ++i)
        _subscriptions += Get(MenuBarButton(i)).Clicked.Subscribe([this, i] {
            const auto untilSomethingOpened = _open;
            CloseDropdownList();
            ClickEvent(MenuBarButton(i));
        });
}

void StoryMenuBar::OpenDropdownList()
{
    _open = _screen->Hold();
    _topPanelAnimator->StopHideTimer();
    _dropdownListCanvasGroup->SetInteractable(true);
    _dropdownListCanvasGroup->SetBlocksTaps(true);
    FadeDropdownList(1);
}

// Until it has faded it takes the taps that were meant for it.
bool StoryMenuBar::CloseDropdownList()
{
    if (!std::exchange(_open, nullptr))
        return false;
    _topPanelAnimator->StartHideTimer();
    _dropdownListCanvasGroup->SetInteractable(false);
    FadeDropdownList(0);
    return true;
}

void StoryMenuBar::FadeDropdownList(double alpha)
{
    constexpr auto fadeDuration = 250ms;
    _fade.Kill();
    _fade = Tween(_dropdownListCanvasGroup->Alpha(), alpha, fadeDuration, [this](double now) {
        _dropdownListCanvasGroup->SetAlpha(now);
    }).Then([this, alpha] {
          _dropdownListCanvasGroup->SetBlocksTaps(alpha > 0);
      }).Start(Life());
}

void StoryMenuBar::ChangeButtonInteractable(MenuBarButton button, bool isInteractable)
{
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

void StoryMenuBar::SetInteractableForAllButtons(bool isInteractable)
{
    for (int i = 0; i < _buttons.size(); ++i)
        Get(MenuBarButton(i)).SetInteractable(isInteractable);
}

void StoryMenuBar::ChangeButtonActivity(MenuBarButton button, bool isThere)
{
    Get(button).setVisible(isThere);
}

void StoryMenuBar::SetButtonHighlighted(MenuBarButton button, bool isHighlighted)
{
    Get(button).setProperty("lit", isHighlighted);
}

void StoryMenuBar::UpdatePassRate(int value)
{
    _chapter = _gameplay->FirstSlideText().ChapterOrder;
    _passRateValue = std::max(_passRateValue, std::clamp(value, 0, 100));
    emit passRateChanged();
}

} // namespace Code
