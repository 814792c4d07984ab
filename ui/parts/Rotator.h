#pragma once

#include "platform/Behaviour.h"
#include "platform/FrameLoop.h"

namespace Code {

// Turns an item at a steady speed: a waiting sign. Where the wait is long it turns once in a while, as Waiting does.
class Rotator : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _rectTransform MEMBER _rectTransform)
    Q_PROPERTY(double _rotateSpeed MEMBER _rotateSpeed) // degrees a second
    Q_PROPERTY(bool _runWhileEnabled MEMBER _runWhileEnabled)
    QML_ELEMENT
public:
    void StartRotate()
    {
        _isRotating = true;
        _turned = 0;
        _restsUntil = {};
    }
    void Finish() { _isRotating = false; }

protected:
    void OnEnable() override
    {
        if (_runWhileEnabled)
            StartRotate();
    }
    void OnDisable() override { _isRotating &= !_runWhileEnabled; }
    void Update() override;

private:
    QPointer<QQuickItem> _rectTransform;
    double _rotateSpeed = 0;
    bool _runWhileEnabled = false;
    bool _isRotating = false;
    double _turned = 0; // degrees
    Seconds _restsUntil{};
};

} // namespace Code
