#pragma once

#include "platform/Behaviour.h"

namespace Code {

// Turns an item at a steady speed: a waiting sign.
class Rotator : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _rectTransform MEMBER _rectTransform)
    Q_PROPERTY(double _rotateSpeed MEMBER _rotateSpeed) // degrees a second
    Q_PROPERTY(bool _runWhileEnabled MEMBER _runWhileEnabled)
    QML_ELEMENT
public:
    void StartRotate() { _isRotating = true; }
    void Finish() { _isRotating = false; }

protected:
    void OnEnable() override { _isRotating |= _runWhileEnabled; }
    void OnDisable() override { _isRotating &= !_runWhileEnabled; }
    void Update() override;

private:
    QPointer<QQuickItem> _rectTransform;
    double _rotateSpeed = 0;
    bool _runWhileEnabled = false;
    bool _isRotating = false;
};

} // namespace Code
