#pragma once

#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

namespace Code {

class GoldRushService;
class IStoreService;
class ISubscriptionsService;

// In a story: what was tapped on costs nothing today, but only for subscribers.
class GoldRushStoryWidget : public PopupWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GoldRushStoryWidgetBehaviour)
    Q_PROPERTY(QString time MEMBER _time NOTIFY timeChanged) // empty when nobody knows it
    Q_PROPERTY(bool canSubscribe READ CanSubscribe CONSTANT)
public:
    struct Factory : UIElementFactory<GoldRushStoryWidget>
    {
    };
    void Construct(
        GoldRushService& goldRushService, ISubscriptionsService& subscriptionsService, IStoreService* storeService)
    {
        _goldRushService = &goldRushService;
        _subscriptionsService = &subscriptionsService;
        _storeService = storeService;
    }

    Q_INVOKABLE void OnClickBuyButton();

signals:
    void timeChanged();

protected:
    void Awake() override;

private:
    bool CanSubscribe() const;
    // Closes when the rush is over, or is for this player without a further subscription.
    void LeaveWhenOver();

    GoldRushService* _goldRushService = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    IStoreService* _storeService = nullptr;
    QString _time;
    bool _isInStore = false;
    Subscriptions _subscriptions;
};

} // namespace Code
