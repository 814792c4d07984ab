#include "platform/CanvasGroup.h"

#include "platform/Layout.h"

#include <QtQuick/private/qquickitem_p.h>

#include <ranges>

namespace Code {

CanvasGroup::CanvasGroup(QQuickItem* parent) : QQuickItem(parent), _inside(new QQuickItem(this))
{
    setAcceptedMouseButtons(Qt::LeftButton);
}

QQmlListProperty<QObject> CanvasGroup::Contents()
{
    return _inside->property("data").value<QQmlListProperty<QObject>>();
}

void CanvasGroup::SetInteractable(bool interactable)
{
    Switch(_interactable, interactable);
}
void CanvasGroup::SetBlocksTaps(bool blocksTaps)
{
    Switch(_blocksTaps, blocksTaps);
}

void CanvasGroup::SetShown(bool shown)
{
    SetAlpha(shown ? 1 : 0);
    SetInteractable(shown);
    SetBlocksTaps(shown);
}

void CanvasGroup::Switch(bool& flag, bool value)
{
    if (flag == value)
        return;
    flag = value;
    _inside->setEnabled(_interactable && _blocksTaps);
    emit switched();
}

// A tap ends here wherever something in the group would accept it, even if that is disabled.
bool CanvasGroup::contains(const QPointF& point) const
{
    return Covers() || (_blocksTaps && TakerAt(*_inside, mapToScene(point)));
}

// If the group lies in a page that scrolls, the page gets the wheel.
void CanvasGroup::wheelEvent(QWheelEvent* wheel)
{
    const auto* around = parentItem();
    while (around && !around->inherits("QQuickFlickable"))
        around = around->parentItem();
    wheel->setAccepted(!around);
}

void CanvasGroup::geometryChange(const QRectF& now, const QRectF& old)
{
    QQuickItem::geometryChange(now, old);
    _inside->setSize(now.size());
}

QList<QQuickItem*> TopmostLast(const QQuickItem& parent)
{
    return QQuickItemPrivate::get(&parent)->paintOrderChildItems();
}

namespace {

// Calls isIt for everything that a tap at that place could meet, the topmost first, until it returns true.
bool AnyAt(const QQuickItem& parent, QPointF scene, const std::function<bool(QQuickItem&)>& isIt)
{
    const auto children = TopmostLast(parent);
    return std::ranges::any_of(children | std::views::reverse, [&](auto* child) {
        if (!child->isVisible())
            return false;
        const auto* group = qobject_cast<CanvasGroup*>(child);
        const bool hit = group ? group->Covers() : child->contains(child->mapFromScene(scene));
        if (group ? !group->BlocksTaps() : child->clip() && !hit)
            return false;
        return AnyAt(*child, scene, isIt) || (hit && isIt(*child));
    });
}

} // namespace

QList<QQuickItem*> ItemsAt(const QQuickItem& parent, QPointF scene)
{
    QList<QQuickItem*> found;
    AnyAt(parent, scene, [&](auto& item) {
        found << &item;
        return false;
    });
    return found;
}

QQuickItem* TakerAt(const QQuickItem& whole, QPointF scene)
{
    QQuickItem* taker = nullptr;
    AnyAt(whole, scene, [&](auto& item) {
        taker = item.acceptedMouseButtons() != Qt::NoButton ? &item : nullptr;
        return taker != nullptr;
    });
    return taker;
}

} // namespace Code
