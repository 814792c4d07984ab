#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"
#include "platform/FrameLoop.h"
#include "platform/Label.h"

namespace Code {

// Shows how much time is left of something. Without any it is hidden.
class BaseTimerView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Label* _timeText MEMBER _timeText)
    QML_ANONYMOUS
public:
    void OnRemainSeconds(double remainSeconds);

protected:
    virtual void SetTimerText(Seconds time) = 0;

    Label* _timeText = nullptr;
    Subscription _timerDisposable;
};

} // namespace Code
