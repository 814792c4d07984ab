/*
 * Turns the item by speed times frame time, and from the tenth full round on rests ten seconds
 * whenever a round is completed.
 */
#include "ui/parts/Rotator.h"

#include <cmath>

namespace Code {

void Rotator::Update()
{
    constexpr double round = 360, untilRest = 10 * round;
    const auto& loop = FrameLoop::Current();
    if (!_isRotating || !_rectTransform || loop.Time() < _restsUntil)
        return;
    const double step = _rotateSpeed * loop.DeltaTime();
    _rectTransform->setRotation(std::fmod(_rectTransform->rotation() + step, round));
    const double before = std::exchange(_turned, _turned + std::abs(step));
    // From 3590 to 3605 degrees the count of rounds goes from 9 to 10, so the rest begins; from
    // 3605 to 3620 it stays 10 and the item turns on. Either direction counts, as _turned adds up
    // absolute steps.
    if (_turned >= untilRest && std::floor(_turned / round) > std::floor(before / round))
        _restsUntil = loop.Time() + 10s;
}

} // namespace Code
