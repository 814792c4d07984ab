#pragma once

#include "platform/PictureItem.h"

#include <QtQml/qqmlregistration.h>

namespace Code {

// Shows an image that the game holds, also with the software renderer. Its implicit size is the image's.
class Picture : public PictureItem
{
    Q_OBJECT
    Q_PROPERTY(QImage image READ Image WRITE SetImage NOTIFY imageChanged)
    Q_PROPERTY(FillMode fillMode READ Fill WRITE SetFill NOTIFY fillModeChanged)
    // For pictures shown at less than half their size, and for those that grow and shrink.
    Q_PROPERTY(bool mipmap MEMBER _mipmap NOTIFY mipmapChanged)
    // For large pictures whose items hardly change their size: takes no more memory than the shown size needs
    // (PictureTexture::Load).
    Q_PROPERTY(bool fitsWindow MEMBER _fitsWindow)
    // Where what is cropped is seen: 0 is the picture's top, 1 its foot.
    Q_PROPERTY(double cropHeight MEMBER _cropHeight)
    // Of its corners, which costs nothing; without shaders they are square.
    Q_PROPERTY(double radius MEMBER _radius)
    QML_ELEMENT
public:
    enum FillMode
    {
        Stretch,
        Fit,
        Crop
    };
    Q_ENUM(FillMode)

    explicit Picture(QQuickItem* parent = nullptr) : PictureItem(parent) {}

    QImage Image() const { return _image; }
    void SetImage(const QImage& image);
    FillMode Fill() const { return _fillMode; }
    void SetFill(FillMode mode);
    bool HasMipmap() const { return _mipmap; }
    double Radius() const { return _radius; }

signals:
    void imageChanged();
    void fillModeChanged();
    void mipmapChanged();

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

private:
    QImage _image;
    FillMode _fillMode = Stretch;
    bool _mipmap = false, _fitsWindow = false;
    double _cropHeight = 0.5, _radius = 0;
};

} // namespace Code
