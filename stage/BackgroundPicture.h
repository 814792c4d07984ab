#pragma once

#include <QImage>
#include <QQuickItem>
#include <QtQml/qqmlregistration.h>

namespace Code {

// A picture that goes on, mirrored, beyond its edges, so that it can shake. It goes over to another one in a single
// pass: of two that lay on each other, what is below would shine through.
class BackgroundPicture : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
public:
    explicit BackgroundPicture(QQuickItem* parent = nullptr);

    const QImage& Image() const { return _image; }
    // Until `progress` is 1, the one before is still to be seen.
    void SetImage(const QImage& image, double progress = 1);
    void SetProgress(double progress);
    // False where no shaders run, or nothing is shown.
    bool CanMix() const;

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
    void geometryChange(const QRectF& now, const QRectF& before) override;

private:
    QSGNode* PlainPicture(QSGNode* old);

    QImage _image;
    double _progress = 1;
    bool _isStale = false;
};

} // namespace Code
