/*
 * Takes a hold on the greetings' queue and keeps it until destruction.
 */
#include "ui/screens/NoGreetings.h"

#include "ui/screens/WidgetQueueService.h"

namespace Code {

void NoGreetings::Construct(WidgetQueueService& greetings)
{
    _hold = greetings.Hold();
}

} // namespace Code
