/*
 * Declares the menu popup and the offer through which the rest of the menu reaches it. The offer
 * holds the popup's factory and publishes the remaining seconds, so its users need to know neither
 * the widget nor the service. Construct has to come before Awake or Initialize, which use the
 * stored pointers.
 */
#pragma once

#include "economy/promotions/IGoldRushOffer.h"
#include "platform/Container.h"
#include "platform/Routine.h"
#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

#include <QImage>

namespace Code {

class GoldRushService;
class ILocalizationManager;
class IMainMenuScreensManager;
class ISubscriptionsService;

// In the menu: for whom paid choices cost nothing, and how long.
class GoldRushMenuWidget : public PopupWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GoldRushMenuWidgetBehaviour)
    Q_PROPERTY(QImage title MEMBER _title NOTIFY titleChanged)
    Q_PROPERTY(bool canSubscribe READ CanSubscribe NOTIFY subscriptionChanged)
    Q_PROPERTY(bool isForAll READ IsForAll NOTIFY rushChanged)
    Q_PROPERTY(bool isForSubscribers READ IsForSubscribers NOTIFY rushChanged)
    Q_PROPERTY(bool isLongerForSubscribers READ IsLongerForSubscribers NOTIFY rushChanged)
public:
    // Lets the offer create the widget without knowing what Construct needs.
    struct Factory : UIFactory<GoldRushMenuWidget>
    {
    };
    void Construct(IMainMenuScreensManager& mainMenuScreensManager, ILocalizationManager& localizationManager,
        ISubscriptionsService& subscriptionsService, GoldRushService& goldRushService);

    Q_INVOKABLE void OnClickBuyButton();

signals:
    void titleChanged();
    void subscriptionChanged();
    // Covers all three rush properties, since a single tick can change each of them.
    void rushChanged();

protected:
    void Awake() override;

private:
    bool CanSubscribe() const;
    bool IsForAll() const;
    bool IsForSubscribers() const;
    bool IsLongerForSubscribers() const;
    Task<> SetTitleSprite(QString locale);

    // Borrowed, not owned: they have to outlive the widget.
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    GoldRushService* _goldRushService = nullptr;
    QImage _title;
    Subscriptions _changes;
    // Holds the drawing of the title that is under way; restarting it replaces the older one.
    Routine _drawing;
};

// Initialize keeps the seconds up to date whether or not a widget has been created.
class GoldRushOffer : public IGoldRushOffer, public IInitializable
{
public:
    void Construct(GoldRushMenuWidget::Factory& factory, GoldRushService& goldRushService,
        ISubscriptionsService& subscriptionsService);
    void Initialize() override;

    const Observable<double>& RemainSeconds() const override { return _remainSeconds; }
    // Each call asks the factory for a widget; the offer keeps no reference to it.
    UIWidget& Create() override { return _factory->Create(); }

private:
    GoldRushMenuWidget::Factory* _factory = nullptr;
    GoldRushService* _goldRushService = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    // Derived from both countdowns and the subscription; only Initialize's handler writes it.
    Observable<double> _remainSeconds;
    Subscriptions _subscriptions;
};

} // namespace Code
