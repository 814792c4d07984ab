/*
 * Declares a timer view that follows either the rush for everybody or the subscribers', as QML
 * chooses.
 */
#pragma once

#include "economy/subscriptions/BaseTimerView.h"

namespace Code {

class GoldRushService;

// How long a rush still lasts: "26:14:30", unless nobody knows.
class GoldRushTimeView : public BaseTimerView
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GoldRushTimeViewBehaviour)
    Q_PROPERTY(bool isPremium MEMBER _isPremium) // the subscribers'
    Q_PROPERTY(bool hasStopped MEMBER _hasStopped NOTIFY hasStoppedChanged)
public:
    void Construct(GoldRushService& goldRushService) { _goldRushService = &goldRushService; }

signals:
    void hasStoppedChanged();

protected:
    void Awake() override;
    // Also updates hasStopped, so the text and the flag change together.
    void SetTimerText(Seconds time) override;

private:
    GoldRushService* _goldRushService = nullptr;
    // Read in Awake only; a later change doesn't switch the countdown.
    bool _isPremium = false;
    // True at zero, and false again when a new answer brings more time.
    bool _hasStopped = false;
};

} // namespace Code
