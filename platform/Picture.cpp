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

struct PictureNode : QSGNode
{
    explicit PictureNode(QQuickWindow& window) : shown(window.createImageNode())
    {
        shown->setFiltering(QSGTexture::Linear);
        appendChildNode(shown);
    }
    QSGImageNode* shown;
    PictureTexture texture;
};

} // namespace

void Picture::SetImage(const QImage& image)
{
    if (image.cacheKey() == _image.cacheKey())
        return;
    _image = image;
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

QSGNode* Picture::updatePaintNode(QSGNode* old, UpdatePaintNodeData*)
{
    auto* node = static_cast<PictureNode*>(old);
    if (_image.isNull() || width() <= 0 || height() <= 0) {
        delete node;
        return nullptr;
    }
    if (!node)
        node = new PictureNode(*window());
    node->texture.Load(_image, *this, _fitsWindow, _mipmap);
    node->shown->setMipmapFiltering(_mipmap ? QSGTexture::Linear : QSGTexture::None);
    const QRectF picture({}, node->texture.Get()->textureSize()), item = boundingRect();
    node->shown->setTexture(node->texture.Get());
    node->shown->setRect(
        _fillMode == Fit ? Centred(picture.size().scaled(item.size(), Qt::KeepAspectRatio), item) : item);
    node->shown->setSourceRect(
        _fillMode == Crop ? Centred(item.size().scaled(picture.size(), Qt::KeepAspectRatio), picture) : picture);
    return node;
}

} // namespace Code
