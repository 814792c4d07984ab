/*
 * Declares the menu bar that StoryMenu drives through IStoryMenuBar. QML supplies the canvas
 * groups, the animator and the buttons as properties, and these must be set before Awake uses
 * them.
 */
#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Routine.h"
#include "story/menu_bar/TopPanelAnimator.h"
#include "story/screen/IStoryMenuBar.h"
#include "story/screen/IStoryScreen.h"
#include "ui/screens/UIWidget.h"

namespace Code {

struct OpenStory;

class StoryMenuBar : public UIWidget, public IStoryMenuBar
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::CanvasGroup* _dropdownListCanvasGroup MEMBER _dropdownListCanvasGroup)
    Q_PROPERTY(Code::TopPanelAnimator* _topPanelAnimator MEMBER _topPanelAnimator)
    Q_PROPERTY(QVariantMap _buttons MEMBER _buttons) // by the names of MenuBarButton
    Q_PROPERTY(int chapter MEMBER _chapter NOTIFY passRateChanged)
    Q_PROPERTY(int passRate MEMBER _passRateValue NOTIFY passRateChanged)
    QML_NAMED_ELEMENT(StoryMenuBarBehaviour)
public:
    void Construct(IStoryScreen& screen, const OpenStory& open);

    void ChangeButtonInteractable(MenuBarButton button, bool isInteractable) override;
    void ChangeButtonActivity(MenuBarButton button, bool isThere) override;
    void SetButtonHighlighted(MenuBarButton button, bool isHighlighted) override;
    void SetCutsceneLock(bool isLocked) override;
    void SetRootVisibility(bool isVisible) override;
    std::shared_ptr<const void> KeepHidden() override;
    Q_INVOKABLE bool CloseDropdownList() override;
    void UpdatePassRate(int value) override;

signals:
    void passRateChanged();

protected:
    void Awake() override;

private:
    // Looks the button up by its name and dereferences it unchecked, so a name missing from the
    // map is a crash and not a button that does nothing.
    Button& Get(MenuBarButton button) const { return *_buttons.value(NameOf(button)).value<Button*>(); }
    void OpenDropdownList();
    void FadeDropdownList(double alpha);
    Task<> RestAWhile();

    IStoryScreen* _screen = nullptr;
    const OpenStory* _story = nullptr;

    CanvasGroup* _canvasGroup = nullptr;
    CanvasGroup* _dropdownListCanvasGroup = nullptr;
    TopPanelAnimator* _topPanelAnimator = nullptr;
    QVariantMap _buttons;

    // What was last asked for each button, without regard to the cutscene lock. A button that was
    // never asked for isn't here, and the lock leaves it alone.
    std::map<MenuBarButton, bool> _desired;
    bool _isCutsceneLock = false;
    StoryHold _open; // as long as the list is
    // The last wish of SetRootVisibility, which counts again once nobody keeps the bar hidden.
    bool _isWanted = true;
    // Weak, so that the bar doesn't keep itself hidden: only the callers of KeepHidden own the
    // hold.
    std::weak_ptr<const void> _hidden;
    Tween _fade;
    Routine _resting;
    int _chapter = 0;
    // Below any real rate, so the first update sets it, even with 0.
    int _passRateValue = -1;
    Subscriptions _subscriptions;
};

} // namespace Code
