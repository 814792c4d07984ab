#pragma once

#include <QQuickItem>

#include <array>

class QPainter;

namespace Code {

// Something painted once and then shown as a picture: small figures that no surface can be. It is painted in the
// pixels of the screen, however the frame is scaled, so it is always sharp.
class Drawing : public QQuickItem
{
    Q_OBJECT
public:
    explicit Drawing(QQuickItem* parent = nullptr);

protected:
    template <class T, class Owner>
    void Set(T& member, const std::type_identity_t<T>& value, void (Owner::*changed)())
    {
        if (member == value)
            return;
        member = value;
        update();
        (static_cast<Owner*>(this)->*changed)();
    }
    // The painter counts in the item's units.
    virtual void Draw(QPainter& painter) const = 0;

    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
    void geometryChange(const QRectF& now, const QRectF& old) override;
    void itemChange(ItemChange change, const ItemChangeData& value) override;

private:
    std::array<QMetaObject::Connection, 2> _windowSize;
};

} // namespace Code
