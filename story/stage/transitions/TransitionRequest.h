#pragma once

#include "platform/FrameLoop.h"

#include <QEasingCurve>
#include <QImage>

namespace Code {

enum class TransitionType
{
    Crossfade = 0
};

// One of a background's layers gets another picture.
struct TransitionRequest
{
    int LayerIndex = 0;
    QImage NewTexture; // null: the layer goes
    TransitionType Type = TransitionType::Crossfade;
    Seconds Duration = 0.5s;
    Seconds Delay = 0s;
    QEasingCurve Ease = QEasingCurve::Linear;
};

} // namespace Code
