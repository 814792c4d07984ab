/*
 * Offers the state of a subscription to QML as read-only properties and a single action. What can
 * change shares one signal, so one emission refreshes all of it; what is marked constant is read
 * without any such notice. The class keeps no state of its own beyond borrowed pointers and the
 * handles of its watches.
 */
#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IMainMenuScreensManager;
class ISubscriptionsService;
struct SubscriptionsSettings;

// The player's subscription: how it stands, what it brings, and for those without one the plans.
class SubscriptionScreen : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(bool isActive READ IsActive NOTIFY changed)
    Q_PROPERTY(bool isEnding READ IsEnding NOTIFY changed) // cancelled: it ends with the paid time
    Q_PROPERTY(QString startDate READ StartDate NOTIFY changed)
    Q_PROPERTY(QString debitDate READ DebitDate NOTIFY changed)
    Q_PROPERTY(QStringList advantages READ Advantages CONSTANT)
    Q_PROPERTY(bool hasStore READ HasStore CONSTANT)
    Q_PROPERTY(bool hasPlans READ HasPlans NOTIFY changed)
    QML_NAMED_ELEMENT(SubscriptionScreenBehaviour)
public:
    struct Factory : UIFactory<SubscriptionScreen>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(ISubscriptionsService& subscriptionsService, const SubscriptionsSettings& subscriptionsSettings,
        IMainMenuScreensManager& mainMenuScreensManager);

    Q_INVOKABLE void openStore();

signals:
    void changed();

protected:
    void Awake() override;

private:
    bool IsActive() const;
    bool IsEnding() const;
    QString StartDate() const;
    QString DebitDate() const;
    QStringList Advantages() const;
    bool HasPlans() const;
    bool HasStore() const;

    // Null until Construct has run; the screen does not own these.
    ISubscriptionsService* _subscriptionsService = nullptr;
    const SubscriptionsSettings* _subscriptionsSettings = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    // The watches made in Awake capture this, so their handles are kept with the screen.
    Subscriptions _subscriptions;
};

} // namespace Code
