/*
 * Declares the profile page as QML sees it: properties to read, invokable methods for its buttons,
 * and one signal for whatever can change. Construct must come before QML reads the properties,
 * since those marked CONSTANT are derived from the services it is given and aren't announced
 * later. In return QML supplies two items, the loading screen and the parent for notices, which
 * the methods use when a button is pressed.
 */
#pragma once

#include "economy/store/RestoreTransactionsWidget.h"
#include "features/profile/SubscriptionScreen.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/popups/IInfoPopupWidget.h"
#include "ui/popups/PopupWindowSystem.h"
#include "ui/screens/UIScreen.h"

#include <QImage>

namespace Code {

class IAccountService;
class IDailyBonusService;
class ILocalizationManager;
class IMainMenuScreensManager;
class IPopupBuilderService;
class IPurchasesService;
// Declaring the enum without its values is enough here: a scoped enum has int beneath it unless
// told otherwise, so it can already be passed by value.
enum class RestoreOutcome;
class ISubscriptionsService;

// A page of the player's own: their number, what they have, and where gifts come from. What this build lacks isn't
// offered.
class ProfileScreen : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::SimpleLoadingScreen* _simpleLoadingScreen MEMBER _simpleLoadingScreen)
    Q_PROPERTY(QQuickItem* _infoPopupParent MEMBER _infoPopupParent)
    Q_PROPERTY(QString uid MEMBER _uid NOTIFY changed)
    Q_PROPERTY(bool hasSubscription READ HasSubscription CONSTANT)
    Q_PROPERTY(bool isSubscribed READ IsSubscribed NOTIFY changed)
    Q_PROPERTY(bool canSubscribe READ CanSubscribe NOTIFY changed) // else nobody knows whether they are subscribed
    Q_PROPERTY(bool hasGallery READ HasGallery CONSTANT)
    Q_PROPERTY(QImage galleryArt MEMBER _galleryArt NOTIFY changed)
    Q_PROPERTY(bool hasDailyReward READ HasDailyReward CONSTANT)
    Q_PROPERTY(bool canRestore READ CanRestore NOTIFY changed)
    QML_NAMED_ELEMENT(ProfileScreenBehaviour)
public:
    struct Factory : UIFactory<ProfileScreen>
    {
        bool IsSingle() const override { return false; }
    };

    // What is passed as a reference has to be there; the three services passed as pointers may be
    // null, and the page then leaves out what depends on them.
    void Construct(const AppSettingsConfig& appSettingsConfig, IAccountService& accountService,
        ILocalizationManager& localizationManager, PopupWindowSystem::Factory& popupWindowFactory,
        IPopupBuilderService& popupBuilder, IMainMenuScreensManager& mainMenuScreensManager,
        ISubscriptionsService* subscriptionsService, IPurchasesService* purchasesService,
        IDailyBonusService* dailyBonusService, SubscriptionScreen::Factory& subscriptionFactory,
        RestoreTransactionsWidget::Factory& restoreWidgetFactory);

    Q_INVOKABLE void leave();
    Q_INVOKABLE void copyUid();
    Q_INVOKABLE void openSubscription();
    Q_INVOKABLE void openGallery();
    // Uses the daily bonus service without a check of its own, so it is meant for a page where
    // hasDailyReward is true.
    Q_INVOKABLE void openDailyReward();
    // Returns at once; the waiting and the result are handled by RestoreTransactions.
    Q_INVOKABLE void restore();

signals:
    // Shared by the properties that can change, so a single emit makes QML read them all again,
    // even those whose value is the same.
    void changed();

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    // True when the pointer isn't null. That is settled in Construct, hence the CONSTANT property.
    bool HasSubscription() const { return _subscriptionsService; }
    bool IsSubscribed() const;
    bool CanSubscribe() const;
    bool HasGallery() const;
    bool HasDailyReward() const { return _dailyBonusService; }
    bool CanRestore() const;
    Task<> ShowGalleryArt();
    Task<> RestoreTransactions();
    void ShowRestored(RestoreOutcome outcome);

    const AppSettingsConfig* _appSettingsConfig = nullptr;
    IAccountService* _accountService = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    PopupWindowSystem::Factory* _popupWindowFactory = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    // Null where the build lacks the service, so these three need a check before use, here or
    // through the matching property.
    ISubscriptionsService* _subscriptionsService = nullptr;
    IPurchasesService* _purchasesService = nullptr;
    IDailyBonusService* _dailyBonusService = nullptr;
    SubscriptionScreen::Factory* _subscriptionFactory = nullptr;
    RestoreTransactionsWidget::Factory* _restoreWidgetFactory = nullptr;

    // Set by QML through the property. RestoreTransactions dereferences it, so it has to be
    // assigned before restore is called.
    SimpleLoadingScreen* _simpleLoadingScreen = nullptr;
    QQuickItem* _infoPopupParent = nullptr;
    // A copy of the account's user id, renewed by the watch in Awake; it is what copyUid puts on
    // the clipboard.
    QString _uid;
    QImage _galleryArt;
    // Tested before a new screen is created, and used by OnDestroy to close the one that is open.
    Ref<SubscriptionScreen> _subscriptionScreen;
    Ref<RestoreTransactionsWidget> _restoreWidget;
    // Holds the watches begun in Awake. Their callbacks capture this, so they must not outlive the
    // page.
    Subscriptions _subscriptions;
};

} // namespace Code
