/*
 * Turns the back key and Escape into a click on the button that leads out of what is on top. Every
 * key press and release of the window passes through eventFilter, which looks for that button anew
 * among the visible items, by the marks QML has attached to them. Children are searched before
 * their parent and the topmost first, so the mark nearest to the player wins.
 */
#include "platform/BackKey.h"

#include "platform/Button.h"
#include "platform/Layout.h"

#include <QKeyEvent>

#include <ranges>

namespace Code {

namespace {

bool CanBeTapped(const Button& button)
{
    if (!button.IsInteractable() || !button.isEnabled())
        return false;
    const auto middle = button.mapRectToScene(button.boundingRect()).center();
    const auto hit = ItemsAt(*button.window()->contentItem(), middle);
    // The first item under the button's middle that takes mouse buttons must be the button itself:
    // one that lies beneath an overlay doesn't count.
    const auto taker = std::ranges::find_if(hit, [](auto* one) { return one->acceptedMouseButtons() != Qt::NoButton; });
    return taker != hit.end() && *taker == &button;
}

// The topmost visible item that has this mark, and for which `fits` is true.
QQuickItem* Find(QQuickItem& within, bool BackKeyMarks::* mark, bool (*fits)(const QQuickItem&))
{
    const auto children = TopmostLast(within);
    for (auto* child : children | std::views::reverse)
        if (auto* found = child->isVisible() ? Find(*child, mark, fits) : nullptr)
            return found;
    const auto* marks = static_cast<BackKeyMarks*>(qmlAttachedPropertiesObject<BackKeyMarks>(&within, false));
    return marks && marks->*mark && fits(within) ? &within : nullptr;
}

} // namespace

BackKey::BackKey(QQuickWindow& window)
{
    window.installEventFilter(this);
}

Button* BackKey::WayOut(const QQuickWindow& window)
{
    // The cast needs the marks Presses and Leaves to be set on Buttons only.
    const auto isOpen = [](const QQuickItem& item) { return CanBeTapped(static_cast<const Button&>(item)); };
    auto* wayOut = Find(*window.contentItem(), &BackKeyMarks::Presses, isOpen);
    // Leaves counts only if no button marked Presses can be tapped.
    if (!wayOut)
        wayOut = Find(*window.contentItem(), &BackKeyMarks::Leaves, isOpen);
    return static_cast<Button*>(wayOut);
}

bool BackKey::eventFilter(QObject* receiver, QEvent* event)
{
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease)
        return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (key.key() != Qt::Key_Back && key.key() != Qt::Key_Escape)
        return false;
    const auto& window = *static_cast<QQuickWindow*>(receiver);
    auto* wayOut = WayOut(window);
    const auto isOnTop = [](const QQuickItem& item) { return !IsCovered(item); };
    // The event stays unaccepted only where there is no way out and an uncovered item is marked
    // EndsGame; the system may then act on the key itself.
    event->setAccepted(wayOut || !Find(*window.contentItem(), &BackKeyMarks::EndsGame, isOnTop));
    // A held key repeats its press, and a release follows it, but only the first press clicks.
    if (wayOut && event->type() == QEvent::KeyPress && !key.isAutoRepeat())
        wayOut->Click();
    return true;
}

} // namespace Code
