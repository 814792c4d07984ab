#pragma once

#include <QColor>
#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// Colours and depth of a surface, from its upper to its lower end.
struct SurfaceLook
{
    Q_GADGET
    Q_PROPERTY(QColor fillTop MEMBER fillTop)
    Q_PROPERTY(QColor fillBottom MEMBER fillBottom)
    Q_PROPERTY(QColor edgeTop MEMBER edgeTop)
    Q_PROPERTY(QColor edgeBottom MEMBER edgeBottom)
    Q_PROPERTY(QColor shadow MEMBER shadow)
    Q_PROPERTY(double blur MEMBER blur)
    Q_PROPERTY(double drop MEMBER drop)
    QML_VALUE_TYPE(surfaceLook)
public:
    // The same surface with something changed, for a template's states.
    Q_INVOKABLE Code::SurfaceLook edged(const QColor& top, const QColor& bottom) const;
    Q_INVOKABLE Code::SurfaceLook filled(const QColor& top, const QColor& bottom) const;
    Q_INVOKABLE Code::SurfaceLook flat() const;
    Q_INVOKABLE Code::SurfaceLook pressed() const;
    // On the way to another one, from 0 to 1.
    Q_INVOKABLE Code::SurfaceLook towards(const Code::SurfaceLook& other, double part) const;

    friend bool operator==(const SurfaceLook&, const SurfaceLook&) = default;

    QColor fillTop;
    QColor fillBottom;
    QColor edgeTop;
    QColor edgeBottom;
    QColor shadow;
    double blur = 0;
    double drop = 0;
};

// Everything solid on the screen: a box with round corners, a lit edge and a soft shadow, which lies outside the item.
// All surfaces share one material, so neighbours are drawn together. Without shaders it is a plain box.
class Surface : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(Code::SurfaceLook look READ Look WRITE SetLook NOTIFY lookChanged)
    Q_PROPERTY(double radius READ Radius WRITE SetRadius NOTIFY radiusChanged)
    Q_PROPERTY(double edgeWidth READ EdgeWidth WRITE SetEdgeWidth NOTIFY edgeWidthChanged)
    Q_PROPERTY(bool solid READ IsSolid WRITE SetSolid)
    QML_ELEMENT
public:
    explicit Surface(QQuickItem* parent = nullptr);

    const SurfaceLook& Look() const { return _look; }
    void SetLook(const SurfaceLook& look) { Set(_look, look, &Surface::lookChanged); }
    double Radius() const { return _radius; }
    void SetRadius(double radius) { Set(_radius, radius, &Surface::radiusChanged); }
    double EdgeWidth() const { return _edgeWidth; }
    void SetEdgeWidth(double width) { Set(_edgeWidth, width, &Surface::edgeWidthChanged); }
    // Keeps taps from what lies below the canvas group that it stands in.
    bool IsSolid() const { return acceptedMouseButtons() != Qt::NoButton; }
    void SetSolid(bool solid) { setAcceptedMouseButtons(solid ? Qt::LeftButton : Qt::NoButton); }

signals:
    void lookChanged();
    void radiusChanged();
    void edgeWidthChanged();

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    template <class T>
    void Set(T& member, const T& value, void (Surface::*changed)())
    {
        if (member == value)
            return;
        member = value;
        update();
        (this->*changed)();
    }
    QSGNode* PlainBox(QSGNode* old) const;

    SurfaceLook _look;
    double _radius = 0;
    double _edgeWidth = 3;
};

} // namespace Code
