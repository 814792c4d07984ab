/*
 * Keeps the elements of one layer: every opened element becomes a child of the container, and
 * screens are also stacked or listed so that they can be closed later. A single screen closes the
 * one on top before it is pushed. The references can outlive their elements, so vanished ones are
 * dropped before something is added and skipped when clearing.
 */
#include "ui/screens/UICanvas.h"

#include "ui/screens/UIScreen.h"

#include <QQuickWindow>

namespace Code {

namespace {

// What a screen covers gets no more keys.
void StopTyping(const QQuickWindow* window)
{
    auto* const typedInto = window ? window->activeFocusItem() : nullptr;
    // The window's content item is the root, not a field, and keeps its focus.
    if (typedInto && typedInto != window->contentItem())
        typedInto->setFocus(false);
}

} // namespace

UICanvas::UICanvas() : _container(new QQuickItem(this)) {}

void UICanvas::Open(UIElement& element, bool isSingle)
{
    auto* screen = qobject_cast<UIScreen*>(&element);
    if (screen)
        StopTyping(window());
    Place(element);
    // Other elements are only placed, so Clear doesn't reach them unless they are added to the
    // list separately.
    if (!screen)
        return;
    if (isSingle)
        AddScreenToOpened(*screen);
    else
        AddToUIElements(*screen);
}

void UICanvas::Place(UIElement& element)
{
    element._uiCanvas = this;
    element.setParentItem(&Container());
}

void UICanvas::AddScreenToOpened(UIScreen& screen)
{
    // Has to come first: CloseLastScreen calls Close on the last entry without looking whether it
    // is still there.
    DropVanished();
    CloseLastScreen();
    _screensStack.emplace_back(&screen);
    // Told last, when the screen is already on the stack and its predecessor has been closed.
    AddedScreenEvent(screen);
}

void UICanvas::AddToUIElements(UIElement& element)
{
    DropVanished();
    _uiElements.emplace_back(&element);
}

void UICanvas::RemoveUIElement(UIElement& element)
{
    std::erase(_screensStack, qobject_cast<UIScreen*>(&element));
    std::erase(_uiElements, &element);
}

void UICanvas::Clear(bool (*isKept)(UIScreen&))
{
    Ref<UIScreen> kept;
    // Walks a copy, so the loop holds even if closing a screen takes it off the stack through
    // RemoveUIElement.
    for (const auto stack = _screensStack; const auto& screen : stack) {
        if (!screen)
            continue;
        if (isKept(*screen))
            kept = screen;
        else
            screen->Close();
    }
    _screensStack.clear();
    if (kept)
        _screensStack.push_back(kept);

    // A copy again, for the same reason.
    for (const auto elements = _uiElements; const auto& element : elements)
        if (element)
            element->Close();
    _uiElements.clear();
}

void UICanvas::ClearAll()
{
    for (const auto stack = _screensStack; const auto& screen : stack)
        if (screen)
            screen->Close();
    _screensStack.clear();
}

void UICanvas::CloseLastScreen()
{
    if (_screensStack.empty())
        return;
    const auto last = _screensStack.back();
    // Off the stack before it closes, so whatever closing sets off finds the stack without it.
    _screensStack.pop_back();
    last->Close();
}

void UICanvas::DropVanished()
{
    const auto isGone = [](const auto& element) { return !element; };
    std::erase_if(_screensStack, isGone);
    std::erase_if(_uiElements, isGone);
}

void UICanvas::geometryChange(const QRectF& now, const QRectF& old)
{
    // The container first fills the whole canvas at each resize; whoever keeps it off the covered
    // parts has to set it again afterwards.
    _container->setSize(now.size());
    QQuickItem::geometryChange(now, old);
}

UICanvasOverlay::UICanvasOverlay() : _aboveEverythingContainer(new QQuickItem(&Container()))
{
    // Siblings have a z of 0 by default, so this one is drawn over them whatever the order in
    // which they come.
    _aboveEverythingContainer->setZ(1);
    // Items don't follow their parent's size by themselves.
    const auto fill = [this] { _aboveEverythingContainer->setSize(Container().size()); };
    connect(&Container(), &QQuickItem::widthChanged, this, fill);
    connect(&Container(), &QQuickItem::heightChanged, this, fill);
}

} // namespace Code
