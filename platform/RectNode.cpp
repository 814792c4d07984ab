/*
 * Places an item whose anchors, pivot and offset count upwards from the lower left in Qt's
 * coordinates, which run down from the upper left. Setters that change something, a new parent and
 * changes of size all lead to Put, which sets size and position. Scale and angle go into the
 * transform alone, so they leave width and height as they are.
 */
#include "platform/RectNode.h"

#include <QMatrix4x4>

namespace Code {

class RectNode::Turn : public QQuickTransform
{
public:
    explicit Turn(RectNode& node) : QQuickTransform(&node), _node(node) { appendToItem(&node); }
    void applyTo(QMatrix4x4* matrix) const override
    {
        // A pivot of (0.5, 0) in an item 100 high is at y = 100, its lower edge.
        const QVector3D pivot(_node._pivot.x() * _node.width(), (1 - _node._pivot.y()) * _node.height(), 0);
        matrix->translate(pivot);
        // Qt turns clockwise for positive angles, hence the minus.
        matrix->rotate(-_node._angle, 0, 0, 1);
        matrix->scale(_node._localScale.x(), _node._localScale.y());
        matrix->translate(-pivot);
    }
    using QQuickTransform::update;

private:
    const RectNode& _node;
};

RectNode::RectNode(QQuickItem* parent) : _turn(new Turn(*this))
{
    setParent(parent);
    setParentItem(parent); // only now does itemChange hear of it
}

void RectNode::SetAnchor(QPointF both)
{
    SetAnchorMin(both);
    SetAnchorMax(both);
}

QPointF RectNode::Anchor() const
{
    // With anchors at 0 and 1 and a pivot of 0.25, the result is 0.25.
    const QPointF apart = _anchorMax - _anchorMin;
    return _anchorMin + QPointF(apart.x() * _pivot.x(), apart.y() * _pivot.y());
}

QPointF RectNode::PivotIn(const QQuickItem& parent) const
{
    const QPointF anchor = Anchor();
    return QPointF(anchor.x() * parent.width(), anchor.y() * parent.height()) + _anchoredPosition;
}

void RectNode::Put()
{
    const auto* parent = parentItem();
    if (!parent)
        return;
    const QPointF apart = _anchorMax - _anchorMin;
    // setSize calls geometryChange at once, which would otherwise take a stretched size for the
    // item's own.
    _putting = true;
    setSize({apart.x() != 0 ? apart.x() * parent->width() : _ownSize.width(),
        apart.y() != 0 ? apart.y() * parent->height() : _ownSize.height()});
    _putting = false;
    const QPointF at = PivotIn(*parent);
    // In a parent 200 high, an item 40 high with pivot y 0 at 50 gets the top edge 200 - 50 - 40 =
    // 110.
    setPosition({at.x() - _pivot.x() * width(), parent->height() - at.y() - (1 - _pivot.y()) * height()});
    _turn->update();
}

void RectNode::itemChange(ItemChange change, const ItemChangeData& value)
{
    QQuickItem::itemChange(change, value);
    if (change != ItemParentHasChanged)
        return;
    for (auto& connection : _parentSize)
        disconnect(connection);
    if (!value.item)
        return;
    _parentSize = {connect(value.item, &QQuickItem::widthChanged, this, &RectNode::Put),
        connect(value.item, &QQuickItem::heightChanged, this, &RectNode::Put)};
    Put();
}

void RectNode::geometryChange(const QRectF& now, const QRectF& old)
{
    QQuickItem::geometryChange(now, old);
    if (_putting || now.size() == old.size())
        return;
    // A size set from outside is kept for when the anchors coincide; the position depends on it,
    // so the item is placed again.
    _ownSize = now.size();
    Put();
}

} // namespace Code
