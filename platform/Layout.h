#pragma once

#include "platform/CanvasGroup.h"

#include <QLineF>
#include <QQuickWindow>

namespace Code {

// The children of an item as they lie, the topmost last.
QList<QQuickItem*> TopmostLast(const QQuickItem& parent);

// Columns and rows arrange their children with the next frame. This does it at once, for whoever needs to know the
// height of something before it is shown.
inline void LayoutNow(QQuickItem& item)
{
    for (auto* child : item.childItems())
        LayoutNow(*child);
    item.ensurePolished();
}

// How many pixels of the screen one unit of an item in a window takes, however the frame is scaled.
inline double PixelsPerUnit(const QQuickItem& item)
{
    const QLineF line(item.mapToScene({0, 0}), item.mapToScene({100, 0}));
    return line.length() / 100 * item.window()->effectiveDevicePixelRatio();
}

// How many of a window's pixels are a millimetre to a finger. The game is taken to be shown as large as on a phone, 65
// mm wide.
inline double Millimetre(const QWindow& window)
{
    return std::min(double(window.width()), window.height() * 9 / 16.) / 65;
}

// The item that gets a tap at that place; null where the window is empty.
QQuickItem* TakerAt(const QQuickItem& whole, QPointF scene);
inline QQuickItem* TakerAt(const QQuickWindow& window, QPointF scene)
{
    return TakerAt(*window.contentItem(), scene);
}

// Whether a tap on the item's middle would miss it: because that lies beyond the window, or beyond an area around the
// item that cuts off what is outside; or because something else takes the tap, which is neither a part of the item nor
// contains it.
inline bool IsCovered(const QQuickItem& item)
{
    const auto middle = item.mapRectToScene(item.boundingRect()).center();
    if (item.window() && !QRectF({}, item.window()->size()).contains(middle))
        return true;
    const auto* whole = &item;
    while (whole->parentItem()) {
        whole = whole->parentItem();
        if (whole->clip() && !whole->contains(whole->mapFromScene(middle)))
            return true;
    }
    const auto* taker = TakerAt(*whole, middle);
    return taker && taker != &item && !item.isAncestorOf(taker) && !taker->isAncestorOf(&item);
}

// Of an item and its siblings the last is drawn on top, and gets the taps first.
inline void PutOnTop(QQuickItem& item)
{
    if (auto* last = item.parentItem()->childItems().last(); last != &item)
        item.stackAfter(last);
}
inline void PutAtBottom(QQuickItem& item)
{
    if (auto* first = item.parentItem()->childItems().first(); first != &item)
        item.stackBefore(first);
}

} // namespace Code
