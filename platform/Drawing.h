#pragma once

#include <QQuickItem>

class QPainter;

namespace Code {

// Something that is painted once and then shown as a picture: small figures that a Surface can't show. It is painted in
// the pixels of the screen, however the frame is scaled, so it is always sharp once it has come to rest.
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
        Repaint();
        (static_cast<Owner*>(this)->*changed)();
    }
    void Repaint();
    // The painter counts in the item's units.
    virtual void Draw(QPainter& painter) const = 0;
    // The parts of the picture that can be seen. When they change, update() is enough: nothing is painted anew.
    virtual std::vector<QRectF> VisibleParts() const { return {boundingRect()}; }

    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
    void geometryChange(const QRectF& now, const QRectF& old) override;
    void itemChange(ItemChange change, const ItemChangeData& value) override;

private:
    QImage Paint(QSize pixels) const;
    void StaySharp();

    bool _isStale = true;
    double _paintedScale = 0;
    double _lastScale = 0;
    QMetaObject::Connection _frames;
};

} // namespace Code
