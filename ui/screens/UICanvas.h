#pragma once

#include "platform/Event.h"
#include "platform/Ref.h"

#include <QQuickItem>

namespace Code {

class UIElement;
class UIScreen;

// One of the three layers on which everything stands, for the whole run: the main canvas (login, menu and its screens),
// below it in this file the story's and the overlay. Single screens replace each other on its stack, other screens are
// listed, widgets belong to whoever made them.
class UICanvas : public QQuickItem
{
    Q_OBJECT
public:
    static constexpr QSizeF ReferenceResolution{1080, 1920};

    Event<UIScreen&> AddedScreenEvent;

    UICanvas();
    // The part that nothing of the device covers (SafeAreaView).
    QQuickItem& Container() { return *_container; }

    // Puts a new element here. A single screen takes the place of the one on top.
    void Open(UIElement& element, bool isSingle);
    void Place(UIElement& element);

    void AddScreenToOpened(UIScreen& screen);
    void AddToUIElements(UIElement& element);
    void RemoveUIElement(UIElement& element);

    // Closes everything that is stacked or listed here, except the stacked screen of the given type.
    template <class TScreen>
    void Clear()
    {
        Clear([](UIScreen& screen) { return dynamic_cast<TScreen*>(&screen) != nullptr; });
    }
    // Closes the stacked screens only.
    void ClearAll();

protected:
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    void Clear(bool (*isKept)(UIScreen&));
    void CloseLastScreen();
    void DropVanished();

    QQuickItem* _container;
    std::vector<Ref<UIScreen>> _screensStack; // the last one is on top
    std::vector<Ref<UIElement>> _uiElements;
};

// The story screen and what is shown inside a story.
class UICanvasElement : public UICanvas
{
    Q_OBJECT
};

// Popups, loading screens, notices: above the other two.
class UICanvasOverlay : public UICanvas
{
    Q_OBJECT
public:
    UICanvasOverlay();
    // For what must stay above even a popup.
    QQuickItem& AboveEverythingContainer() { return *_aboveEverythingContainer; }

private:
    QQuickItem* _aboveEverythingContainer;
};

} // namespace Code
