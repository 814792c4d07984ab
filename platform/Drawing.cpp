#include "platform/Drawing.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>

namespace Code {

Drawing::Drawing(QQuickItem* parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

QSGNode* Drawing::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    const double scale =
        QLineF(mapToScene({0, 0}), mapToScene({100, 0})).length() / 100 * window()->effectiveDevicePixelRatio();
    const QSize pixels = (size() * scale).toSize();
    if (pixels.isEmpty()) {
        delete old;
        return nullptr;
    }
    QImage image(pixels, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(pixels.width() / width(), pixels.height() / height());
    Draw(painter);
    painter.end();

    auto* node = static_cast<QSGImageNode*>(old);
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
    }
    node->setTexture(window()->createTextureFromImage(image, QQuickWindow::TextureCanUseAtlas));
    node->setRect(boundingRect());
    return node;
}

void Drawing::geometryChange(const QRectF& now, const QRectF& old)
{
    QQuickItem::geometryChange(now, old);
    if (now.size() != old.size())
        update();
}

void Drawing::itemChange(ItemChange change, const ItemChangeData& value)
{
    QQuickItem::itemChange(change, value);
    if (change != ItemSceneChange)
        return;
    for (auto& connection : _windowSize)
        disconnect(connection);
    if (value.window)
        _windowSize = {connect(value.window, &QQuickWindow::widthChanged, this, &Drawing::update),
            connect(value.window, &QQuickWindow::heightChanged, this, &Drawing::update)};
}

} // namespace Code
