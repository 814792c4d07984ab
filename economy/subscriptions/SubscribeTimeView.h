/*
 * Adds the source of the time and its wording to BaseTimerView, which decides when to show it.
 */
#pragma once

#include "economy/subscriptions/BaseTimerView.h"

namespace Code {

class ILocalizationManager;
class ISubscriptionsService;

// How long the subscription still runs: "12 days 03:04:05".
class SubscribeTimeView : public BaseTimerView
{
    Q_OBJECT
    QML_NAMED_ELEMENT(SubscribeTimeViewBehaviour)
public:
    // Has to run before Awake, which subscribes to the service; the localization is asked anew at
    // each update of the text.
    void Construct(ISubscriptionsService& subscriptionsService, ILocalizationManager& localizationManager);

protected:
    void Awake() override;
    void SetTimerText(Seconds time) override;

private:
    ISubscriptionsService* _subscriptionsService = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
};

} // namespace Code
