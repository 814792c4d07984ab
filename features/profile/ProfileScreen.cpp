/*
 * Fills the player's profile page from several services and opens other screens from it. Awake
 * watches the user id and the subscription's state; their callbacks emit changed, upon which QML
 * reads the getters again, and most of these ask the services anew instead of keeping a copy.
 * Restoring purchases runs as a coroutine that waits under a loading cover for a limited time,
 * boils the result down to one outcome and shows that in a widget.
 */
#include "features/profile/ProfileScreen.h"

#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "economy/ISubscriptionsService.h"
#include "economy/daily_bonus/IDailyBonusService.h"
#include "economy/purchases/IPurchasesService.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/SettledWithin.h"
#include "server/IAccountService.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"

#include <QClipboard>
#include <QGuiApplication>

namespace Code {

namespace {

constexpr Seconds LongestRestore = 15s; // what comes later is told by the subscription itself

// Whatever isn't the App Store counts as Google Play, which suffices because CanRestore holds for
// these two stores alone.
const char* NameForPlayers(StoreName store)
{
    return store == StoreName::AppStore ? "App Store" : "Google Play";
}

} // namespace

void ProfileScreen::Construct(const AppSettingsConfig& appSettingsConfig, IAccountService& accountService,
    ILocalizationManager& localizationManager, PopupWindowSystem::Factory& popupWindowFactory,
    IPopupBuilderService& popupBuilder, IMainMenuScreensManager& mainMenuScreensManager,
    ISubscriptionsService* subscriptionsService, IPurchasesService* purchasesService,
    IDailyBonusService* dailyBonusService, SubscriptionScreen::Factory& subscriptionFactory,
    RestoreTransactionsWidget::Factory& restoreWidgetFactory)
{
    _appSettingsConfig = &appSettingsConfig;
    _accountService = &accountService;
    _localizationManager = &localizationManager;
    _popupWindowFactory = &popupWindowFactory;
    _popupBuilder = &popupBuilder;
    _mainMenuScreensManager = &mainMenuScreensManager;
    // These three come as pointers and may be null; the getters turn a missing service into
    // something that isn't offered.
    _subscriptionsService = subscriptionsService;
    _purchasesService = purchasesService;
    _dailyBonusService = dailyBonusService;
    _subscriptionFactory = &subscriptionFactory;
    _restoreWidgetFactory = &restoreWidgetFactory;
}

void ProfileScreen::Awake()
{
    _subscriptions += _accountService->userIdProperty().Watch([this](const QString& uid) {
        _uid = uid;
        emit changed();
    });
    // Either value can alter isSubscribed, canSubscribe and canRestore. The bool that comes along
    // is ignored, as the getters ask the service themselves.
    if (_subscriptionsService)
        for (const auto* state :
            {&_subscriptionsService->SubscriptionStatus(), &_subscriptionsService->SubscriptionAvailable()})
            _subscriptions += state->Watch([this](bool) { emit changed(); });
    if (HasGallery())
        Forget(ShowGalleryArt());
}

Task<> ProfileScreen::ShowGalleryArt()
{
    // Until the decoding is done galleryArt is a null image, so the page can be shown before it;
    // changed then makes QML fetch the picture.
    _galleryArt = co_await DecodeImageAsync(ReadFile(":/Game/profile_outfits.webp"), Life());
    emit changed();
}

void ProfileScreen::OnDestroy()
{
    // The subscription screen was opened from this page and doesn't outlast it.
    if (_subscriptionScreen)
        _subscriptionScreen->Close();
}

void ProfileScreen::leave()
{
    _mainMenuScreensManager->CloseAllScreens();
}

void ProfileScreen::copyUid()
{
    QGuiApplication::clipboard()->setText(_uid);
    auto& notice = _popupWindowFactory->Create(_localizationManager->GetLocalizedValueWithoutAsync("UIDCopied"));
    notice.setParentItem(_infoPopupParent);
    notice.SetTimer(2);
    notice.Show(true);
}

bool ProfileScreen::IsSubscribed() const
{
    // Without the service nobody counts as subscribed, so in CanRestore this condition then holds
    // nothing back.
    return _subscriptionsService && _subscriptionsService->IsSubscriptionActive();
}

bool ProfileScreen::CanSubscribe() const
{
    return _subscriptionsService && _subscriptionsService->SubscriptionAvailable();
}

void ProfileScreen::openSubscription()
{
    // A second tap while the screen is there must not create another one.
    if (_subscriptionScreen)
        return;
    // A subscriber gets the screen even when nothing can be bought at the moment. The popup is
    // left for the case where neither is true, which includes a missing service.
    if (IsSubscribed() || CanSubscribe())
        _subscriptionScreen = &_subscriptionFactory->Create();
    else
        Forget(NewSimpleOkPopup(*_popupBuilder, "Profile.PopUp.Header", "Profile.PopUp.Text", "GameUpdateWidget.Ok")
                .CreateAndShow());
}

bool ProfileScreen::HasGallery() const
{
    return _mainMenuScreensManager->CanOpen(ScreenName::OutfitGallery);
}

void ProfileScreen::openGallery()
{
    _mainMenuScreensManager->OpenScreen(ScreenName::OutfitGallery, StoreButtonType::None, false);
}

void ProfileScreen::openDailyReward()
{
    Forget(_dailyBonusService->CreateModelAndShowDailyBonusWidgetFromProfile());
}

// All that can be restored are subscriptions, and only by the phones' stores.
bool ProfileScreen::CanRestore() const
{
    const auto store = _appSettingsConfig->ReleaseStoreName;
    return _purchasesService && (store == StoreName::GooglePlay || store == StoreName::AppStore) && !IsSubscribed();
}

void ProfileScreen::restore()
{
    Forget(RestoreTransactions());
}

Task<> ProfileScreen::RestoreTransactions()
{
    // Needs the purchases service, whose presence is part of CanRestore. The task is kept in a
    // variable because its state is looked at again after the wait.
    const auto restoring = _purchasesService->RestorePurchases();
    {
        // The block ends the cover's life before the outcome is shown; without it the cover would
        // stay until the end of the coroutine.
        const LoadingCover cover(*_simpleLoadingScreen);
        co_await SettledWithin(LongestRestore, restoring, Life());
    }
    // The wait can end with the task still running, so Result is read only from one that is done
    // and hasn't failed. If the store takes 20 seconds, the player is shown Failed after 15.
    const bool isAnswered = restoring.IsDone() && !restoring.IsFailed();
    ShowRestored(isAnswered ? restoring.Result() : RestoreOutcome::Failed);
}

void ProfileScreen::ShowRestored(RestoreOutcome outcome)
{
    // While a result is still on display, a further one is dropped rather than laid over it.
    if (_restoreWidget)
        return;
    const auto text = [this](const char* key) { return _localizationManager->GetLocalizedValueWithoutAsync(key); };
    const auto show = [&](const char* header, const char* description) {
        _restoreWidget = &_restoreWidgetFactory->Create();
        // Puts the store's name where the description has "{0}"; a text without this mark stays as
        // it is.
        _restoreWidget->Init(
            text(header), text(description).replace("{0}", NameForPlayers(_appSettingsConfig->ReleaseStoreName)));
    };
    switch (outcome) {
    case RestoreOutcome::Restored: return show("Settings.Success.Exclamation", "RetoreTransactions.Success");
    case RestoreOutcome::NothingFound: return show("Resrart.Attention", "RetoreTransactions.Nothing");
    case RestoreOutcome::Failed: return show("Settings.Error.Exclamation", "RetoreTransactions.Error");
    }
}

} // namespace Code
