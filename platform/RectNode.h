#pragma once

#include <QQuickItem>
#include <QVector2D>
#include <QtQml/qqmlregistration.h>

#include <array>

namespace Code {

// An item placed as stories and layouts describe it: y grows upwards, and (0, 0) is the lower left, (1, 1) the upper
// right corner of a rectangle. Its pivot lies at `anchoredPosition` from its anchor in the parent, and it is scaled,
// turned and mirrored about that pivot. Where its two anchors lie apart, it fills the space between them.
class RectNode : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(QPointF anchorMin READ AnchorMin WRITE SetAnchorMin NOTIFY placed)
    Q_PROPERTY(QPointF anchorMax READ AnchorMax WRITE SetAnchorMax NOTIFY placed)
    Q_PROPERTY(QPointF pivot READ Pivot WRITE SetPivot NOTIFY placed)
    Q_PROPERTY(QPointF anchoredPosition READ AnchoredPosition WRITE SetAnchoredPosition NOTIFY placed)
    Q_PROPERTY(QVector2D localScale READ LocalScale WRITE SetLocalScale NOTIFY placed)
    Q_PROPERTY(double angle READ Angle WRITE SetAngle NOTIFY placed)
    QML_ELEMENT
public:
    explicit RectNode(QQuickItem* parent = nullptr);

    QPointF AnchorMin() const { return _anchorMin; }
    void SetAnchorMin(QPointF corner) { Set(_anchorMin, corner); }
    QPointF AnchorMax() const { return _anchorMax; }
    void SetAnchorMax(QPointF corner) { Set(_anchorMax, corner); }
    void SetAnchor(QPointF both);
    QPointF Pivot() const { return _pivot; }
    void SetPivot(QPointF pivot) { Set(_pivot, pivot); }
    QPointF AnchoredPosition() const { return _anchoredPosition; }
    void SetAnchoredPosition(QPointF position) { Set(_anchoredPosition, position); }
    // A negative x mirrors.
    QVector2D LocalScale() const { return _localScale; }
    void SetLocalScale(QVector2D scale) { Set(_localScale, scale); }
    // Degrees, counter-clockwise.
    double Angle() const { return _angle; }
    void SetAngle(double angle) { Set(_angle, angle); }

signals:
    void placed();

protected:
    void itemChange(ItemChange change, const ItemChangeData& value) override;
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    class Turn;
    template <class T>
    void Set(T& member, T value)
    {
        if (member == value)
            return;
        member = value;
        Put();
        emit placed();
    }
    void Put();
    QPointF Anchor() const;
    QPointF PivotIn(const QQuickItem& parent) const;

    QPointF _anchorMin{0.5, 0.5};
    QPointF _anchorMax{0.5, 0.5};
    QPointF _pivot{0.5, 0.5};
    QPointF _anchoredPosition;
    QVector2D _localScale{1, 1};
    double _angle = 0;
    QSizeF _ownSize; // what it has where its anchors coincide
    bool _putting = false;
    Turn* _turn;
    std::array<QMetaObject::Connection, 2> _parentSize;
};

} // namespace Code
