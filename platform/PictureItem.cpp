/*
 * Repaints an item when its size or its window's changes, and keeps a texture that fits it. On a
 * repaint Load makes a new texture if there is none yet, if the picture is another, or if TakeRoom
 * finds that the new room needs another number of halvings.
 */
#include "platform/PictureItem.h"

#include "platform/Images.h"
#include "platform/Layout.h"

namespace Code {

namespace {

// One image for all, so its cache key stays the same and Load doesn't make its texture again.
const QImage& Transparent()
{
    static const QImage dot = [] {
        QImage dot(1, 1, QImage::Format_RGBA8888_Premultiplied);
        dot.fill(Qt::transparent);
        return dot;
    }();
    return dot;
}

// A picture 1000 wide and shown at 250 pixels gives log2(4.004), so 2; without the extra
// thousandth, rounding could make that 1. The side that is shrunk less decides, and enlarging
// gives 0.
int CountHalvings(QSizeF picture, const PictureItem& item)
{
    const QSizeF shown = item.size() * PixelsPerUnit(item);
    const double part = std::max(shown.width() / picture.width(), shown.height() / picture.height());
    return part > 0 ? std::clamp(int(std::log2(1.001 / part)), 0, 4) : 0;
}

} // namespace

PictureItem::PictureItem(QQuickItem* parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    Follow(window());
}

void PictureItem::geometryChange(const QRectF& now, const QRectF& before)
{
    QQuickItem::geometryChange(now, before);
    update();
}

void PictureItem::itemChange(ItemChange change, const ItemChangeData& value)
{
    QQuickItem::itemChange(change, value);
    if (change == ItemSceneChange)
        Follow(value.window);
}

void PictureItem::Follow(QQuickWindow* window)
{
    // Else the window that the item left would go on repainting it.
    disconnect(_width);
    disconnect(_height);
    if (!window)
        return;
    _width = connect(window, &QWindow::widthChanged, this, &QQuickItem::update);
    _height = connect(window, &QWindow::heightChanged, this, &QQuickItem::update);
}

// Changes only with the item's or the window's own size, not while something is zoomed: that would load the picture
// again and again on the way.
bool PictureTexture::TakeRoom(const QSizeF& picture, const PictureItem& item, bool fitsWindow)
{
    const std::pair<QSizeF, QSizeF> room(item.size(), item.window()->size());
    // A room that needs as many halvings as before is taken without loading.
    if (_room != room && _halvings == (fitsWindow ? CountHalvings(picture, item) : 0))
        _room = room;
    return _room == room;
}

void PictureTexture::Load(const QImage& image, const PictureItem& item, bool fitsWindow, bool mipmap)
{
    const QImage& whole = image.isNull() ? Transparent() : image;
    if (TakeRoom(whole.size(), item, fitsWindow) && _texture && _picture == whole.cacheKey())
        return;
    _picture = whole.cacheKey();
    _halvings = fitsWindow ? CountHalvings(whole.size(), item) : 0;
    _room = {item.size(), item.window()->size()};
    QImage shown = whole;
    for (int i = 0; i < _halvings; ++i)
        shown = Halve(shown);
    const auto options = mipmap ? QQuickWindow::TextureHasMipmaps : QQuickWindow::CreateTextureOptions();
    // This deletes the old texture: nodes must be given the new one before they are drawn.
    _texture.reset(item.window()->createTextureFromImage(shown, options));
}

} // namespace Code
