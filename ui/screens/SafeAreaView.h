#pragma once

#include "platform/Behaviour.h"
#include "platform/Task.h"

namespace Code {

// Keeps an item inside the part of the window that nothing covers: no notch, no round corner, no bar of the system.
// Each canvas has one around all that it shows. Backgrounds go on to the edges (SafeEdges). A keyboard takes no room:
// what lies there is lifted above it (AboveKeyboard).
class SafeAreaView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _rectTransform MEMBER _rectTransform) // itself when none is given
    Q_PROPERTY(double _timeInterval MEMBER _timeInterval)        // seconds between looks at what is covered
    // What it leaves free by itself there.
    Q_PROPERTY(double freeAbove MEMBER _freeAbove)
    Q_PROPERTY(double freeBelow MEMBER _freeBelow)
    QML_ELEMENT
public:
    void Keep(QQuickItem& item) { _rectTransform = &item; }
    void Refresh();
    // For a system without a notch, to see how the game looks with one. In the window's pixels.
    static void Pretend(QQuickWindow& window, QMarginsF covered);
    // The safe part of a surface as parts of its width and height.
    static QRectF Anchors(QSizeF screen, QMarginsF covered);

protected:
    void Start() override;
    void Update() override;

private:
    Task<> Watch();

    QPointer<QQuickItem> _rectTransform;
    double _timeInterval = 0.5;
    double _freeAbove = 0, _freeBelow = 0;
    double _lifted = 0;
};

} // namespace Code
