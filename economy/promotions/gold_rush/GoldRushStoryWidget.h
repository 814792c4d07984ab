#pragma once

#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

namespace Code {

class GoldRushService;
class IStoreService;

// In a story: what was tapped on costs nothing today, but only for subscribers.
class GoldRushStoryWidget : public PopupWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GoldRushStoryWidgetBehaviour)
    Q_PROPERTY(QString time MEMBER _time NOTIFY timeChanged)
public:
    struct Factory : UIElementFactory<GoldRushStoryWidget>
    {
    };
    void Construct(GoldRushService& goldRushService, IStoreService* storeService)
    {
        _goldRushService = &goldRushService;
        _storeService = storeService;
    }

    Q_INVOKABLE void OnClickBuyButton();

signals:
    void timeChanged();

protected:
    void Awake() override;

private:
    GoldRushService* _goldRushService = nullptr;
    IStoreService* _storeService = nullptr;
    QString _time;
    Subscriptions _subscriptions;
};

} // namespace Code
