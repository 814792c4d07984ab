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

// Empty space lets taps through; whatever accepts them stops them here, also when it is closed.
bool CanvasGroup::contains(const QPointF& point) const
{
    const auto takesTaps = [](auto* item) { return item->acceptedMouseButtons() != Qt::NoButton; };
    return _blocksTaps && std::ranges::any_of(ItemsAt(*_inside, mapToScene(point)), takesTaps);
}

// A page that the group lies in still scrolls.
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

QList<QQuickItem*> ItemsAt(const QQuickItem& parent, QPointF scene)
{
    QList<QQuickItem*> found;
    const auto children = TopmostLast(parent);
    for (auto* child : children | std::views::reverse) {
        const auto* group = qobject_cast<CanvasGroup*>(child);
        const bool hit = !group && child->contains(child->mapFromScene(scene));
        if (!child->isVisible() || (group ? !group->BlocksTaps() : child->clip() && !hit))
            continue;
        found += ItemsAt(*child, scene);
        if (hit)
            found << child;
    }
    return found;
}

} // namespace Code
