#pragma once

#include "platform/FrameLoop.h"

#include <QAnimationDriver>

namespace Code {

// Lets the animations of templates go by the stepped clock, too: what has slid in for a second lies where it belongs,
// however long the machine took for that second.
class SteppedAnimations : public QAnimationDriver
{
public:
    explicit SteppedAnimations(FrameLoop& loop) : _loop(loop)
    {
        install();
        _step = loop.LateUpdating.Subscribe([this] {
            if (isRunning())
                advance();
        });
    }
    qint64 elapsed() const override { return _loop.RealTime() / 1ms; }

private:
    FrameLoop& _loop;
    Subscription _step;
};

} // namespace Code
