/*
 * Draws a box with a gradient, an edge and a shadow as one node of the Qt Quick scene graph. The
 * methods of SurfaceLook return changed copies, and updatePaintNode writes the look, the size and
 * the radius into four vertices for the shader. All surfaces can thus share one kind of material.
 * The software renderer runs no such shaders, so PlainBox fills Qt's own rectangle node there,
 * without the shadow and with the upper edge colour all round.
 */
#include "platform/Surface.h"

#include "platform/PlacedShader.h"
#include "platform/Tween.h"

#include <QQuickWindow>
#include <QSGGeometryNode>
#include <QSGMaterial>
#include <QtQuick/private/qquickitem_p.h>
#include <QtQuick/private/qsgadaptationlayer_p.h>

namespace Code {

SurfaceLook SurfaceLook::edged(const QColor& top, const QColor& bottom) const
{
    auto look = *this;
    look.edgeTop = top;
    look.edgeBottom = bottom;
    return look;
}

SurfaceLook SurfaceLook::filled(const QColor& top, const QColor& bottom) const
{
    auto look = *this;
    look.fillTop = top;
    look.fillBottom = bottom;
    return look;
}

SurfaceLook SurfaceLook::flat() const
{
    auto look = *this;
    look.shadow = Qt::transparent;
    return look;
}

SurfaceLook SurfaceLook::pressed() const
{
    auto look = flat();
    const auto& fill = fillBottom;
    // Only the lower colour changes, slightly stronger and darker: a saturation of 0.5 becomes
    // 0.535 and a value of 0.8 becomes 0.728. The cap keeps the saturation within the range that
    // QColor takes.
    look.fillBottom = QColor::fromHsvF(
        fill.hsvHueF(), std::min(1.07f * fill.hsvSaturationF(), 1.f), 0.91f * fill.valueF(), fill.alphaF());
    return look;
}

SurfaceLook SurfaceLook::towards(const SurfaceLook& other, double part) const
{
    // In the order in which SurfaceLook takes them; two swapped colours would still compile.
    return {Between(fillTop, other.fillTop, part), Between(fillBottom, other.fillBottom, part),
        Between(edgeTop, other.edgeTop, part), Between(edgeBottom, other.edgeBottom, part),
        Between(shadow, other.shadow, part), Between(blur, other.blur, part), Between(drop, other.drop, part)};
}

namespace {

// Whatever differs between surfaces is in their vertices, so the material is always the same.
class SurfaceMaterial : public QSGMaterial
{
public:
    SurfaceMaterial() { setFlag(Blending); }
    QSGMaterialType* type() const override
    {
        // Qt tells kinds of material apart by this address, so all instances must return the same
        // one.
        static QSGMaterialType type;
        return &type;
    }
    QSGMaterialShader* createShader(QSGRendererInterface::RenderMode) const override
    {
        return new PlacedShader("surface");
    }
    // Zero means equal, which lets the renderer draw several surfaces in one batch.
    int compare(const QSGMaterial*) const override { return 0; }
};

struct Colour
{
    explicit Colour(const QColor& colour)
    {
        // The scene graph blends premultiplied colours: white with an alpha of 128 becomes 128 in
        // all four bytes.
        const QRgb full = qPremultiply(colour.rgba());
        bytes = {uchar(qRed(full)), uchar(qGreen(full)), uchar(qBlue(full)), uchar(qAlpha(full))};
    }
    std::array<uchar, 4> bytes;
};

// The fields must keep the order and sizes given in Attributes, without gaps: ten floats and five
// colours of four bytes make 60 bytes.
struct Vertex
{
    float x, y;
    float fromCentreX, fromCentreY, width, height;
    float radius, edgeWidth, blur, drop;
    Colour fillTop, fillBottom, edgeTop, edgeBottom, shadow;
};

const QSGGeometry::AttributeSet& Attributes()
{
    static const QSGGeometry::Attribute attributes[] = {
        QSGGeometry::Attribute::create(0, 2, QSGGeometry::FloatType, true),
        QSGGeometry::Attribute::create(1, 4, QSGGeometry::FloatType),
        QSGGeometry::Attribute::create(2, 4, QSGGeometry::FloatType),
        QSGGeometry::Attribute::create(3, 4, QSGGeometry::UnsignedByteType),
        QSGGeometry::Attribute::create(4, 4, QSGGeometry::UnsignedByteType),
        QSGGeometry::Attribute::create(5, 4, QSGGeometry::UnsignedByteType),
        QSGGeometry::Attribute::create(6, 4, QSGGeometry::UnsignedByteType),
        QSGGeometry::Attribute::create(8, 4, QSGGeometry::UnsignedByteType),
    };
    static const QSGGeometry::AttributeSet set = {std::size(attributes), sizeof(Vertex), attributes};
    return set;
}

} // namespace

Surface::Surface(QQuickItem* parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void Surface::geometryChange(const QRectF& now, const QRectF& old)
{
    QQuickItem::geometryChange(now, old);
    // The vertices hold the size but not the item's position, so a mere move needs no new ones.
    if (now.size() != old.size())
        update();
}

QSGNode* Surface::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    if (width() <= 0 || height() <= 0) {
        // The old node belongs to this method, and Qt doesn't delete it when null is returned.
        delete old;
        return nullptr;
    }
    if (window()->rendererInterface()->graphicsApi() == QSGRendererInterface::Software)
        return PlainBox(old);

    // This is what the last call returned, so the cast holds as long as the window keeps its
    // graphics API.
    auto* node = static_cast<QSGGeometryNode*>(old);
    if (!node) {
        node = new QSGGeometryNode();
        node->setGeometry(new QSGGeometry(Attributes(), 4));
        node->setMaterial(new SurfaceMaterial());
        node->setFlags(QSGNode::OwnsGeometry | QSGNode::OwnsMaterial);
    }
    // How far the drawn area reaches beyond the box on each side: a blur of 10 and a drop of 4
    // give 18. Without a shadow 1 is enough.
    const float pad = _look.shadow.alpha() > 0 ? float(_look.blur + _look.drop + 4) : 1;
    const float halfWidth = float(width()) / 2, halfHeight = float(height()) / 2;
    Vertex vertex{0, 0, 0, 0, float(width()), float(height()), float(_radius), float(_edgeWidth),
        std::max(float(_look.blur), 1.f), float(_look.drop), Colour(_look.fillTop), Colour(_look.fillBottom),
        Colour(_look.edgeTop), Colour(_look.edgeBottom), Colour(_look.shadow)};
    auto* corners = static_cast<Vertex*>(node->geometry()->vertexData());
    // Top left, bottom left, top right, bottom right, as a triangle strip needs them. With a width
    // of 100 and a pad of 18, x runs from -18 to 118 and fromCentreX from -68 to 68.
    for (const auto [x, y] : {std::pair(-1, -1), {-1, 1}, {1, -1}, {1, 1}}) {
        vertex.fromCentreX = float(x) * (halfWidth + pad);
        vertex.fromCentreY = float(y) * (halfHeight + pad);
        vertex.x = halfWidth + vertex.fromCentreX;
        vertex.y = halfHeight + vertex.fromCentreY;
        *corners++ = vertex;
    }
    // Qt doesn't notice writes through the pointer, so without this the old vertices would stay on
    // the screen.
    node->markDirty(QSGNode::DirtyGeometry);
    return node;
}

QSGNode* Surface::PlainBox(QSGNode* old) const
{
    auto* box = static_cast<QSGInternalRectangleNode*>(old);
    if (!box)
        box = QQuickItemPrivate::get(this)->sceneGraphContext()->createInternalRectangleNode();
    box->setRect(boundingRect());
    // No more than half the shorter side: 20 on a box of 60 by 30 becomes 15.
    box->setRadius(std::min({_radius, width() / 2, height() / 2}));
    box->setAntialiasing(true);
    box->setColor(_look.fillTop);
    box->setGradientStops({{0, _look.fillTop}, {1, _look.fillBottom}});
    box->setGradientVertical(true);
    box->setPenColor(_look.edgeTop);
    box->setPenWidth(_edgeWidth);
    box->update();
    return box;
}

} // namespace Code
