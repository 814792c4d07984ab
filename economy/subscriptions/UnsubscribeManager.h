#pragma once

#include "economy/subscriptions/SubscriptionWidgets.h"
#include "server/browser/WebBrowserScreen.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/notices/MessageWidgets.h"

namespace Code {

class AppLife;
class IPopupBuilderService;
class ISubscriptionsService;
class SubscriptionPages;

// The button that ends the payments for a running subscription, or resumes them: in the web shop by a call to the
// server, in a phone's store on its own page. What is told afterwards is what the server says then.
class UnsubscribeManager : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    Q_PROPERTY(bool isSubscribed READ IsSubscribed NOTIFY changed)
    Q_PROPERTY(bool isCancelled READ IsCancelled NOTIFY changed)
    Q_PROPERTY(bool isBusy MEMBER _isBusy NOTIFY changed)
    QML_NAMED_ELEMENT(UnsubscribeManagerBehaviour)
public:
    void Construct(ISubscriptionsService& subscriptionsService, SubscriptionPages& pages, AppLife& life,
        WebBrowserScreen::Factory& webBrowserFactory, WarningWidget::Factory& warningWidgetFactory,
        UnsubscribeConfWidget::Factory& unsubscribeConfWidgetFactory,
        SubscribeConfWidget::Factory& subscribeConfWidgetFactory,
        UnsubscribeCompliteWidget::Factory& unsubscribeCompliteWidgetFactory, IPopupBuilderService& popups);

    Q_INVOKABLE void OnClickButton();
    // Whoever shows the subscription shows it anew.
    Event<> SubscriptionCanceledEvent;

signals:
    void changed();

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    bool IsSubscribed() const;
    bool IsCancelled() const;

    Task<> ChangeRenewal(bool isCancelling);
    Task<bool> Ask(SubscriptionQuestion& question);
    enum class Outcome
    {
        Told,
        Open, // nobody has said yet what came of it
        Unsent
    };
    Task<Outcome> ChangeInWebShop(bool isCancelling);
    Task<Outcome> VisitStore();
    void TellItIsOpen(const char* text);
    // Open when it takes long; then the status is read later, while nobody waits.
    Task<Outcome> ReadStatus(std::stop_token patience);

    SimpleLoadingScreen* _loadingScreen = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    SubscriptionPages* _pages = nullptr;
    AppLife* _life = nullptr;
    WebBrowserScreen::Factory* _webBrowserFactory = nullptr;
    WarningWidget::Factory* _warningWidgetFactory = nullptr;
    UnsubscribeConfWidget::Factory* _unsubscribeConfWidgetFactory = nullptr;
    SubscribeConfWidget::Factory* _subscribeConfWidgetFactory = nullptr;
    UnsubscribeCompliteWidget::Factory* _unsubscribeCompliteWidgetFactory = nullptr;
    IPopupBuilderService* _popups = nullptr;

    Ref<UIElement> _open; // what asks the player, or waits for them
    bool _isBusy = false;
    Subscriptions _subscriptions;
};

} // namespace Code
