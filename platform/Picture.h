#pragma once

#include <QImage>
#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// Shows an image that the game holds, also with the software renderer. Its implicit size is the image's.
class Picture : public QQuickItem
{
    Q_OBJECT
    Q_PROPERTY(QImage image READ Image WRITE SetImage NOTIFY imageChanged)
    Q_PROPERTY(FillMode fillMode READ Fill WRITE SetFill NOTIFY fillModeChanged)
    // For pictures shown at less than half their size.
    Q_PROPERTY(bool mipmap READ Mipmap WRITE SetMipmap NOTIFY mipmapChanged)
    QML_ELEMENT
public:
    enum FillMode
    {
        Stretch,
        Fit,
        Crop
    };
    Q_ENUM(FillMode)

    explicit Picture(QQuickItem* parent = nullptr);

    QImage Image() const { return _image; }
    void SetImage(const QImage& image);
    FillMode Fill() const { return _fillMode; }
    void SetFill(FillMode mode);
    bool Mipmap() const { return _mipmap; }
    void SetMipmap(bool on);

signals:
    void imageChanged();
    void fillModeChanged();
    void mipmapChanged();

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
    void geometryChange(const QRectF& now, const QRectF& before) override;

private:
    QImage _image;
    FillMode _fillMode = Stretch;
    bool _mipmap = false;
    bool _stale = false;
};

} // namespace Code
