#pragma once

#include <QImage>
#include <QQuickItem>
#include <QSGTexture>

#include <memory>

namespace Code {

// An item that shows pictures, drawn anew when its size or its window's changes.
class PictureItem : public QQuickItem
{
public:
    explicit PictureItem(QQuickItem* parent);

protected:
    void geometryChange(const QRectF& now, const QRectF& before) override;
    void itemChange(ItemChange change, const ItemChangeData& value) override;

private:
    void Follow(QQuickWindow* window);

    QMetaObject::Connection _width, _height;
};

// A picture on the graphics card.
class PictureTexture
{
public:
    // Loads a picture; without one it is transparent. With `fitsWindow` the picture is halved where the item shows it
    // at half its size or less: that takes a quarter of the time and memory, and looks smoother.
    void Load(const QImage& image, const PictureItem& item, bool fitsWindow = true, bool mipmap = false);
    // Takes the room that the item has now. False where a picture of that size has to be loaded anew for it.
    bool TakeRoom(const QSizeF& picture, const PictureItem& item, bool fitsWindow);
    bool Shows(const QImage& image) const { return _texture && _picture == image.cacheKey(); }
    QSGTexture* Get() const { return _texture.get(); }

private:
    std::unique_ptr<QSGTexture> _texture;
    qint64 _picture = 0;
    int _halvings = 0;
    std::pair<QSizeF, QSizeF> _room; // the item's size and the window's, for which it was made
};

} // namespace Code
