#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

class IPurchasesService;
class ISubscriptionsService;
struct AppSettingsConfig;
struct SubscriptionsSettings;

// The store's tab of subscriptions: what they bring, the plans that this store sells, and the one that runs.
class SubscriptionsStoreViews : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QList<int> plans READ Plans NOTIFY plansChanged)
    Q_PROPERTY(QStringList advantages READ Advantages CONSTANT)
    Q_PROPERTY(bool isSubscribed READ IsSubscribed NOTIFY statusChanged)
    Q_PROPERTY(bool isEnding READ IsEnding NOTIFY statusChanged) // cancelled: it ends with the paid time
    Q_PROPERTY(bool isStoreAway READ IsStoreAway NOTIFY statusChanged)
    QML_NAMED_ELEMENT(SubscriptionsStoreViewsBehaviour)
public:
    void Construct(const AppSettingsConfig& appSettings, const SubscriptionsSettings& settings,
        ISubscriptionsService& subscriptionsService, IPurchasesService& purchasesService);

signals:
    void plansChanged();
    void statusChanged();

protected:
    void Awake() override;

private:
    QList<int> Plans() const;
    QStringList Advantages() const;
    bool IsSubscribed() const;
    bool IsEnding() const;
    bool IsStoreAway() const;

    const AppSettingsConfig* _appSettings = nullptr;
    const SubscriptionsSettings* _settings = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    IPurchasesService* _purchasesService = nullptr;
    Subscriptions _subscriptions;
};

} // namespace Code
