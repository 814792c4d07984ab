#pragma once

#include "platform/Behaviour.h"
#include "platform/Task.h"

namespace Code {

// Keeps an item inside the part of the screen that nothing covers: no notch, no round corner, no bar of the system.
class SafeAreaView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _rectTransform MEMBER _rectTransform) // itself when none is given
    Q_PROPERTY(double _timeInterval MEMBER _timeInterval)        // seconds between looks at the device's orientation
    QML_ELEMENT
public:
    void Refresh();
    // The safe part of a surface as parts of its width and height.
    static QRectF Anchors(QSizeF screen, QMarginsF covered);

protected:
    void Start() override;

private:
    Task<> Watch();

    QPointer<QQuickItem> _rectTransform;
    double _timeInterval = 0.5;
    Qt::ScreenOrientation _deviceOrientation = Qt::PrimaryOrientation;
};

} // namespace Code
