#pragma once

#include "platform/Behaviour.h"

namespace Code {

class WidgetQueueService;

// Lies in what covers the menu: nothing greets beneath or over it, but once it has gone.
class NoGreetings : public Behaviour
{
    Q_OBJECT
    QML_ELEMENT
public:
    void Construct(WidgetQueueService& greetings);

protected:
    void OnDestroy() override { _hold.reset(); }

private:
    std::shared_ptr<const void> _hold;
};

} // namespace Code
