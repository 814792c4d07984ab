#include "platform/Picture.h"

#include <QQuickWindow>
#include <QSGImageNode>

namespace Code {

namespace {

QRectF Centred(const QSizeF& size, const QRectF& within)
{
    QRectF rect({}, size);
    rect.moveCenter(within.center());
    return rect;
}

} // namespace

Picture::Picture(QQuickItem* parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void Picture::SetImage(const QImage& image)
{
    if (image.cacheKey() == _image.cacheKey())
        return;
    _image = image;
    _stale = true;
    setImplicitSize(image.width(), image.height());
    update();
    emit imageChanged();
}

void Picture::SetFill(FillMode mode)
{
    if (mode == _fillMode)
        return;
    _fillMode = mode;
    update();
    emit fillModeChanged();
}

void Picture::SetMipmap(bool on)
{
    if (on == _mipmap)
        return;
    _mipmap = on;
    _stale = true;
    update();
    emit mipmapChanged();
}

void Picture::geometryChange(const QRectF& now, const QRectF& before)
{
    QQuickItem::geometryChange(now, before);
    update();
}

QSGNode* Picture::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    auto* node = static_cast<QSGImageNode*>(old);
    if (_image.isNull() || width() <= 0 || height() <= 0) {
        delete node;
        return nullptr;
    }
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        _stale = true;
    }
    if (std::exchange(_stale, false)) {
        const auto mipmaps = _mipmap ? QQuickWindow::TextureHasMipmaps : QQuickWindow::CreateTextureOptions();
        node->setTexture(window()->createTextureFromImage(_image, mipmaps));
        node->setMipmapFiltering(_mipmap ? QSGTexture::Linear : QSGTexture::None);
    }
    const QRectF picture = _image.rect(), item = boundingRect();
    node->setRect(_fillMode == Fit ? Centred(picture.size().scaled(item.size(), Qt::KeepAspectRatio), item) : item);
    node->setSourceRect(
        _fillMode == Crop ? Centred(item.size().scaled(picture.size(), Qt::KeepAspectRatio), picture) : picture);
    return node;
}

} // namespace Code
