#pragma once

#include "story/screen/StoryWidgetFactory.h"

namespace Code {

// A new one also has its row in StoryMenuBar.qml, under this name.
BOOST_DEFINE_FIXED_ENUM_CLASS(MenuBarButton, int, Menu, Exit, Logs, Wardrobe, Settings, ChoosesHints, Characteristics,
    HowToPlay, Glossary, Rewind, Conspiracy)

// The two buttons in the story's upper corners, the list that opens from one of them, and how far the chapter is read.
class IStoryMenuBar
{
public:
    using Factory = StoryWidgetFactory<IStoryMenuBar>;
    virtual ~IStoryMenuBar() = default;

    // Every button but Menu, which only opens the list.
    Event<MenuBarButton> ClickEvent;

    virtual void ChangeButtonInteractable(MenuBarButton button, bool isInteractable) = 0;
    virtual void ChangeButtonActivity(MenuBarButton button, bool isThere) = 0;
    virtual void SetButtonHighlighted(MenuBarButton button, bool isHighlighted) = 0;
    // During a cut-scene nothing can be pressed; afterwards every button is as it was last asked for.
    virtual void SetCutsceneLock(bool isLocked) = 0;
    virtual void SetRootVisibility(bool isVisible) = 0;
    // For what covers the whole story: the bar stays out of sight as long as anybody keeps this.
    virtual std::shared_ptr<const void> KeepHidden() = 0;
    // False when it wasn't open: then a tap has another meaning.
    virtual bool CloseDropdownList() = 0;
    // Per cent. What is shown never falls.
    virtual void UpdatePassRate(int value) = 0;
};

// Whoever keeps one of the bar's buttons and opens what it leads to, such as the hints or the glossary. All that the
// story scene binds are told of the bar as soon as it is there; it stays as long as the story. Their button can't be
// pressed before they enable it.
class IStoryMenuBarUser
{
public:
    virtual ~IStoryMenuBarUser() = default;
    virtual void Begin(IStoryMenuBar& bar) = 0;
};

// The panel with the speeds of auto-advance. A tap anywhere else stops that.
class IRewindPanelView
{
public:
    using Factory = StoryWidgetFactory<IRewindPanelView>;
    virtual ~IRewindPanelView() = default;

    // For the menu bar's button. Players who lack the subscription are offered one instead.
    virtual void Open() = 0;
    virtual bool IsPanelShown() const = 0;
    // Out of sight and back, without forgetting that it was open.
    virtual void Hide() = 0;
    virtual void Show() = 0;
    virtual void StopRewind() = 0;
    // Stops auto-advance, too.
    virtual void Close() = 0;
};

} // namespace Code
