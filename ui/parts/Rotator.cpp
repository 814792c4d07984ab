#include "ui/parts/Rotator.h"

#include "platform/FrameLoop.h"

#include <cmath>

namespace Code {

void Rotator::Update()
{
    if (_isRotating && _rectTransform)
        _rectTransform->setRotation(
            std::fmod(_rectTransform->rotation() + _rotateSpeed * FrameLoop::Current().DeltaTime(), 360));
}

} // namespace Code
