#include "platform/Drawing.h"

#include "platform/Layout.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>

namespace Code {

namespace {

constexpr QSize Largest(8192, 8192); // in pixels; beyond it less sharp

// The picture's parts lie in a transform node: only there does the software renderer know their place when they are
// replaced.
struct Painted : QSGTransformNode
{
    std::unique_ptr<QSGTexture> texture;

    void RemoveParts()
    {
        while (auto* part = firstChild())
            delete part;
    }
    ~Painted() override { RemoveParts(); }
};

// Allows for a small difference: the scale of a turning item comes out a little differently in each frame.
bool IsSameScale(double a, double b)
{
    return std::abs(a - b) <= 0.01 * std::max(a, b);
}

} // namespace

Drawing::Drawing(QQuickItem* parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void Drawing::Repaint()
{
    _isStale = true;
    update();
}

QImage Drawing::Paint(QSize pixels) const
{
    QImage image(pixels, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(pixels.width() / width(), pixels.height() / height());
    Draw(painter);
    return image;
}

QSGNode* Drawing::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    _isStale |= !old;
    if (_isStale)
        _paintedScale = PixelsPerUnit(*this);
    const QSize pixels = (size() * _paintedScale).toSize().boundedTo(Largest);
    if (pixels.isEmpty()) {
        delete old;
        return nullptr;
    }
    auto* painted = old ? static_cast<Painted*>(old) : new Painted;
    painted->RemoveParts();
    if (std::exchange(_isStale, false))
        painted->texture.reset(window()->createTextureFromImage(Paint(pixels), QQuickWindow::TextureCanUseAtlas));
    const QTransform toPixels = QTransform::fromScale(pixels.width() / width(), pixels.height() / height());
    for (const auto& part : VisibleParts()) {
        auto* node = window()->createImageNode();
        node->setTexture(painted->texture.get());
        node->setFiltering(QSGTexture::Linear);
        node->setRect(part);
        node->setSourceRect(toPixels.mapRect(part));
        painted->appendChildNode(node);
    }
    return painted;
}

void Drawing::geometryChange(const QRectF& now, const QRectF& old)
{
    QQuickItem::geometryChange(now, old);
    if (now.size() != old.size())
        Repaint();
}

void Drawing::itemChange(ItemChange change, const ItemChangeData& value)
{
    QQuickItem::itemChange(change, value);
    if (change != ItemSceneChange)
        return;
    disconnect(_frames);
    if (value.window)
        _frames = connect(value.window, &QQuickWindow::afterAnimating, this, &Drawing::StaySharp);
}

// While the item grows or shrinks, its picture is only stretched. In the first frame at rest it is painted anew.
void Drawing::StaySharp()
{
    if (!isVisible())
        return;
    const double scale = PixelsPerUnit(*this);
    if (!IsSameScale(scale, std::exchange(_lastScale, scale)))
        window()->update();
    else if (!IsSameScale(scale, _paintedScale)) {
        _paintedScale = scale;
        Repaint();
    }
}

} // namespace Code
