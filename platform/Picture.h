#pragma once

#include "platform/PictureItem.h"
#include "platform/PictureSource.h"

#include <QtQml/qqmlregistration.h>

namespace Code {

// Shows an image that the game holds, also with the software renderer. Its implicit size is the image's.
class Picture : public PictureItem
{
    Q_OBJECT
    Q_PROPERTY(QImage image READ Image WRITE SetImage NOTIFY imageChanged)
    // Instead of an image: that is in memory only until the graphics card has it.
    Q_PROPERTY(Code::PictureSource* source READ Source WRITE SetSource NOTIFY sourceChanged)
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
    // From where it sinks into the night, so that words can stand on its foot: 0 is its top, 1 its foot. Only with
    // round corners.
    Q_PROPERTY(double fadesFrom MEMBER _fadesFrom)
    Q_PROPERTY(QColor night MEMBER _night)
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
    PictureSource* Source() const { return _source; }
    void SetSource(PictureSource* source);
    FillMode Fill() const { return _fillMode; }
    void SetFill(FillMode mode);
    bool HasMipmap() const { return _mipmap; }
    double Radius() const { return _radius; }
    double FadesFrom() const { return _fadesFrom; }
    const QColor& Night() const { return _night; }

signals:
    void imageChanged();
    void sourceChanged();
    void fillModeChanged();
    void mipmapChanged();

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

private:
    void Ask();

    QImage _image;
    qint64 _key = 0; // the image's, also when it isn't in memory any more
    PictureSource* _source = nullptr;
    PictureSource::Shown _shown;
    FillMode _fillMode = Stretch;
    bool _mipmap = false, _fitsWindow = false;
    double _cropHeight = 0.5, _radius = 0, _fadesFrom = 1;
    QColor _night;
};

} // namespace Code
