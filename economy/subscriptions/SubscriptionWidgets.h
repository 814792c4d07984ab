#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Asks before the payments end or go on. Who leaves it says no.
class SubscriptionQuestion : public UIWidget
{
    Q_OBJECT
    QML_ANONYMOUS
public:
    Event<> OnContineuEvent;

    // Goes without telling those who follow its closing.
    Q_INVOKABLE void OnContinue()
    {
        OnContineuEvent();
        Destroy();
    }
};

class UnsubscribeConfWidget : public SubscriptionQuestion
{
    Q_OBJECT
    QML_NAMED_ELEMENT(UnsubscribeConfWidgetBehaviour)
public:
    struct Factory : UIFactory<UnsubscribeConfWidget>
    {
    };
};
class SubscribeConfWidget : public SubscriptionQuestion
{
    Q_OBJECT
    QML_NAMED_ELEMENT(SubscribeConfWidgetBehaviour)
public:
    struct Factory : UIFactory<SubscribeConfWidget>
    {
    };
};
class UnsubscribeCompliteWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(UnsubscribeCompliteWidgetBehaviour)
public:
    struct Factory : UIFactory<UnsubscribeCompliteWidget>
    {
    };
};

} // namespace Code
