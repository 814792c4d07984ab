#pragma once

#include "platform/PictureItem.h"

#include <QtQml/qqmlregistration.h>

namespace Code {

// A picture that goes on, mirrored, beyond its edges, so that it can shake. Two pictures mix in a single pass: of two
// items that lay on each other, what is below would shine through.
class BackgroundPicture : public PictureItem
{
    Q_OBJECT
    QML_ELEMENT
public:
    explicit BackgroundPicture(QQuickItem* parent = nullptr) : PictureItem(parent) {}

    void SetImage(const QImage& image) { Mix({}, image, 1); }
    // At 0 the first is seen, at 1 the second; a null one is transparent.
    void Mix(const QImage& before, const QImage& now, double progress);
    // False where no shaders run.
    bool CanMix() const;

protected:
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;

private:
    QSGNode* PlainPicture(QSGNode* old) const;

    QImage _before, _now;
    double _progress = 1;
};

} // namespace Code
