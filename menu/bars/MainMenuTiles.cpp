/*
 * Decides which shortcuts the menu shows and what each one opens. Awake subscribes to whatever may
 * change the answer, and every such change leads to ChangeButtonStatus, which builds the list of
 * tiles anew. QML shows the list and hands the chosen name back to choose. Services passed as
 * pointers may be null, and their subscriptions are then skipped.
 */
#include "menu/bars/MainMenuTiles.h"

#include "economy/ISubscriptionsService.h"
#include "economy/promotions/IGoldRushOffer.h"
#include "economy/promotions/IGoldRushService.h"
#include "economy/promotions/TimeLeft.h"
#include "economy/purchases/IPurchasesService.h"
#include "economy/subscriptions/ISubscriptionsOffer.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void MainMenuTiles::Construct(ISubscriptionsService* subscriptionsService, ISubscriptionsOffer* subscriptionsOffer,
    IGoldRushService* goldRushService, IGoldRushOffer* goldRushOffer, IPurchasesService* purchases,
    IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popupBuilder)
{
    _subscriptionsService = subscriptionsService;
    _subscriptionsOffer = subscriptionsOffer;
    _goldRushService = goldRushService;
    _goldRushOffer = goldRushOffer;
    _purchases = purchases;
    _mainMenuScreensManager = &mainMenuScreensManager;
    _popupBuilder = &popupBuilder;
}

void MainMenuTiles::Awake()
{
    _subscriptions += _rewardAdView->OnFailedShowAd.Subscribe([this] { Forget(ShowUnavailableAdsPopup()); });
    if (_goldRushService)
        _subscriptions += _goldRushService->OnStatusChanged.Subscribe([this] { ChangeButtonStatus(); });
    if (_goldRushOffer)
        _subscriptions += _goldRushOffer->RemainSeconds().Watch([this](double seconds) {
            // Seconds become milliseconds for FormatHours, so 90.5 gives 90500. Zero or less
            // clears the text.
            _rushTime = seconds > 0 ? FormatHours(qint64(seconds * 1000)) : "";
            emit rushTimeChanged();
        });
    if (_subscriptionsService) {
        _subscriptions += _subscriptionsService->SubscriptionStatus().Watch([this](bool) { ChangeButtonStatus(); });
        _subscriptions += _subscriptionsService->SubscriptionAvailable().Watch([this](bool) { ChangeButtonStatus(); });
    }
    // Fills the list once even if no service is there to report a change.
    ChangeButtonStatus();
    // Not awaited, so the tiles above are there at once and are corrected when the purchases are
    // ready.
    if (_purchases)
        Forget(FollowStore());
}

// It may turn out only now that nothing can be bought.
Task<> MainMenuTiles::FollowStore()
{
    co_await _purchases->CheckAndWaitPurchaseInitialization();
    ChangeButtonStatus();
}

void MainMenuTiles::ChangeButtonStatus()
{
    const bool isRush = _goldRushOffer && _goldRushService && _goldRushService->IsGoldRushCanBeOpened();
    const bool isSubscribed = _subscriptionsService && _subscriptionsService->IsSubscriptionActive();
    // Built from nothing each time, so a tile whose reason is gone disappears. The order of the
    // additions is the order of the list.
    _tiles.clear();
    const bool hasStore = _mainMenuScreensManager->CanOpen(ScreenName::Store);
    if (hasStore && _subscriptionsOffer && _subscriptionsService->IsOnSale())
        _tiles << "Subscription";
    if (isRush)
        _tiles << "GoldRush";
    // A gold rush takes the place of Outfits unless the player is subscribed. With a store, a rush
    // and no subscription, Outfits is left out; with an active subscription, both stand side by
    // side.
    if (hasStore && (!isRush || isSubscribed))
        _tiles << "Outfits";
    emit tilesChanged();
}

// Expects a name from the current list, since the offers are dereferenced unchecked. Any name but
// the first two leads to the outfits.
void MainMenuTiles::choose(const QString& tile)
{
    if (tile == "Subscription")
        ShowOffer(*_subscriptionsOffer);
    else if (tile == "GoldRush")
        ShowOffer(*_goldRushOffer);
    else
        _mainMenuScreensManager->OpenScreen(ScreenName::Store, StoreButtonType::Outfits);
}

// A template, because the two offers need share no base, only a Create that returns a widget.
// While _offer holds a widget, neither kind opens another.
void MainMenuTiles::ShowOffer(auto& offer)
{
    if (!_offer)
        _offer = &offer.Create();
}

Task<> MainMenuTiles::ShowUnavailableAdsPopup()
{
    // Ads that fail while a popup is held here don't add a second one.
    if (_unavailableAdsWidget)
        co_return;
    _unavailableAdsWidget = co_await _popupBuilder->NewAnimatedPopup("ShowUnavailableAdsPopup")
                                .WithTitle("UnavailableAds.Header")
                                .AddContent("UnavailableAds.Description")
                                .WithCloseButtons()
                                .CreateAndShow(Life());
}

} // namespace Code
