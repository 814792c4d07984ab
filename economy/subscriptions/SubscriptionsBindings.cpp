#include "economy/subscriptions/SubscriptionsBindings.h"

#include "economy/subscriptions/SubscriptionsSettings.h"
#include "platform/Container.h"

namespace Code {

void BindSubscriptions(Container& application)
{
    application.BindValue(SubscriptionsSettings::Read());
}

} // namespace Code
