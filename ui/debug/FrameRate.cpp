/*
 * Two frame rate displays: one counts frames over a polling window, the other keeps a running
 * average of the real frame time.
 */
#include "ui/debug/FrameRate.h"

#include "core/AppSettingsConfig.h"
#include "platform/FrameLoop.h"

#include <cmath>

namespace Code {

void UIFramerateCounter::Awake()
{
    if (!_appSettingsConfig->EnableFramerateCounter)
        Disable();
}

void UIFramerateCounter::Update()
{
    _accumulatedDeltaTime += FrameLoop::Current().DeltaTime();
    ++_accumulatedFrameCount;
    // Thirty frames of 1/60 s may add up to a hair under 0.5; the tolerance keeps the window from
    // taking one frame more.
    if (_accumulatedDeltaTime + 1e-9 < _pollingTime)
        return;
    _uiText->SetText(QString::number(std::lrint(_accumulatedFrameCount / _accumulatedDeltaTime)));
    _accumulatedDeltaTime = 0;
    _accumulatedFrameCount = 0;
}

void FPSCounter::Update()
{
    // Moves a tenth of the way to the newest frame time: after 0.020, a frame of 0.030 gives
    // 0.021, and 50 FPS becomes 48.
    _deltaTime += (FrameLoop::Current().RealDeltaTime() - _deltaTime) * 0.1;
    _fpsText->SetText(QString("%1 FPS").arg(std::lround(1 / _deltaTime)));
}

} // namespace Code
