/*
 * Sells a single outfit or a pack for stars, hands it out as a subscriber's free one, or leads the
 * player to the wheel or the store. Sell runs a loop: it looks the entry up, narrows it to what is
 * left, asks the player, then lets Obtain read everything once more and pay. When the offer or the
 * star price has changed in between, the loop starts over, so nobody pays more than the price last
 * agreed to. Popups and server readings are awaited in order, and Dispose stops those waits that
 * were given the token of Life.
 */
#include "outfits/OutfitPurchaseService.h"

#include "characters/IOutfitContainerService.h"
#include "content/IMainAudioSource.h"
#include "core/AppSettingsConfig.h"
#include "core/ILocalizationManager.h"
#include "economy/FailedPayments.h"
#include "economy/ICurrencyService.h"
#include "economy/IInGamePurchasesService.h"
#include "economy/ISubscriptionsService.h"
#include "economy/store/IStoreService.h"
#include "features/fortune_wheel/IFortuneService.h"
#include "platform/FrameLoop.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "save/ISlotsProgress.h"
#include "server/AnalyticsEvent.h"
#include "server/IAccountService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "ui/kit/Theme.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/popups/IPopupBuilderService.h"

#include <algorithm>

namespace Code {

namespace {
// Bounds the waits for the account, for the second list of purchases and for the subscription. The
// other readings here get no limit from this class.
constexpr Seconds PatienceOfBuyer = 5s;
}

using PriceKind = StoryCurrencyPanel::CurrencyType;

// Keeps plain pointers, so everything passed in has to outlive the service. The last three may be
// null, and each is checked before use.
void OutfitPurchaseService::Construct(OutfitShop& shop, IOutfitContainerService& outfits, IPaymentService& payments,
    FailedPayments& failedPayments, ICurrencyService& currency, IAccountService& account,
    ISubscriptionsService& subscriptions, ISlotsProgress& slotsService, ChaptersModelsStorage& chapters,
    IPopupBuilderService& popups, ILocalizationManager& localization, IInGamePurchasesService& purchases,
    const AppSettingsConfig& settings, IMainAudioSource* sounds, IStoreService* store, IFortuneService* fortune)
{
    _shop = &shop;
    _outfits = &outfits;
    _payments = &payments;
    _failedPayments = &failedPayments;
    _currency = &currency;
    _account = &account;
    _subscriptions = &subscriptions;
    _slotsService = &slotsService;
    _chapters = &chapters;
    _popups = &popups;
    _localization = &localization;
    _purchases = &purchases;
    _settings = &settings;
    _sounds = sounds;
    _store = store;
    _fortune = fortune;
}

bool OutfitPurchaseService::IsEnoughStars(int price) const
{
    return _currency->trophyCurrencyProperty() >= price;
}

Task<bool> OutfitPurchaseService::PurchaseOutfitAsync(OutfitEntry entry, SimpleLoadingScreen& cover)
{
    return Sell(std::move(entry), &cover);
}

// True means that nothing is left to do here: the entry is owned, is gone, or the player was led
// to the wheel or the store. False means that the player declined, no way led on, or the purchase
// failed.
Task<bool> OutfitPurchaseService::Sell(OutfitEntry entry, Cover cover)
{
    std::optional<int> named; // by the server when it was to be paid: the shop's list may be older
    std::optional<int> agreed;
    // Asked for anew each time, as what the server tells of the clothes may change the offer.
    const auto findPrice = [&] {
        return _shop->Offer(entry) == OutfitOffer::Buy ? named.value_or(entry.Model().Price) : 0;
    };
    while (true) {
        if (!co_await LookUp(entry, findPrice(), cover)) {
            co_await _failedPayments->Tell(PaymentResult::Unreached);
            co_return false;
        }
        // Rest is worked out from the old entry before the exchange replaces it. In the first
        // round, seen is what the caller passed; later it is what the last question was about, so
        // the text tells only of changes since then. As findPrice refers to entry, the price below
        // is that of the narrowed one.
        const auto seen = std::exchange(entry, _shop->Rest(entry));
        const auto offer = _shop->Offer(entry);
        const int price = findPrice();
        if (offer == OutfitOffer::Owned)
            co_return true;
        if (offer == OutfitOffer::Gone) {
            co_await TellItIsGone();
            co_return true;
        }
        if (offer == OutfitOffer::Subscribe)
            co_return co_await OfferSubscription();
        if (!IsEnoughStars(price))
            co_return co_await ShowWayToStars();
        // Only a rise above the last agreed price is announced. After agreeing to 50, a price of
        // 60 gets the PriceChanged text, while 40 gets the usual one. When the outfits changed
        // too, that matters more and TextFor chooses.
        const bool isDearer = agreed && price > *agreed;
        if (!co_await Confirm(entry, offer, price,
                isDearer && entry.Outfits == seen.Outfits ? "ChoiceWidget.PriceChanged" : TextFor(seen, entry)))
            co_return false;
        agreed = price;

        const auto payment = co_await Obtain(entry, offer, price, cover);
        // Nothing was paid, as the offer no longer matched the question. The shop has been read
        // anew by then, so the price named earlier gives way to the one in the model.
        if (!payment) {
            named.reset();
            continue;
        }
        if (payment->Result == PaymentResult::Owned)
            co_return true;
        if (payment->Result == PaymentResult::TooLittle)
            co_return co_await ShowWayToStars();
        // Only a new price in stars leads to another round, because the question can show no other
        // currency. All other failures are told and end the sale.
        if (payment->Result != PaymentResult::PriceChanged || payment->Currency != PriceKind::Star) {
            co_await _failedPayments->Tell(payment->Result);
            co_return false;
        }
        named = payment->Price;
    }
}

Task<bool> OutfitPurchaseService::Ask(PopupBuilder popup, LocalizedString title, std::optional<int> price)
{
    // The click handler shares this flag, so it stays valid however long the popup keeps the
    // handler. Closing the popup in another way leaves it false.
    const auto isPressed = std::make_shared<bool>(false);
    popup.AddButton([&](PopupButtonBuilder& button) {
        button.WithTitle(title).OnClick([isPressed](IInfoPopupWidget& open) {
            *isPressed = true;
            open.Close();
        });
        // Without a price the button bears only its title, as in the offer of a subscription. Zero
        // and a missing price must therefore be told apart.
        if (price == 0)
            button.Taking("the free outfit");
        else if (price)
            button.OfType(PopupButtonType::Currency).WithCurrency(PopupCurrencyIconType::Star, Theme::figure(*price));
    });
    // A popup without a close button at the top gets one here, or the player could not decline.
    if (!popup.Desc()->IsTopCloseButton)
        popup.AddDefaultCloseButton(PopupBuilder::DEFAULT_CLOSE_BUTTON);
    if (const auto shown = co_await popup.CreateAndShow())
        co_await shown->WaitForClose();
    co_return *isPressed;
}

// The question's text. It says so when the entry brings less than the player has seen, or something else.
const char* OutfitPurchaseService::TextFor(OutfitEntry seen, const OutfitEntry& now) const
{
    if (now.Outfits == seen.Outfits)
        return now.Outfits.size() > 1 ? "Store.OutfitPurchaseConfirmationPopup.DescriptionMany"
                                      : "Store.OutfitPurchaseConfirmationPopup.Description";
    // Takes out what the player has come to own since. If 1, 2 and 3 were seen and 2 is now owned,
    // 1 and 3 give the Rest text; 1 alone gives Changed, as 3 went for another reason.
    std::erase_if(seen.Outfits, [this](const auto& outfit) { return _outfits->IsPurchased(outfit->Id); });
    return now.Outfits == seen.Outfits ? "Store.OutfitPurchaseConfirmationPopup.Rest"
                                       : "Store.OutfitPurchaseConfirmationPopup.Changed";
}

Task<bool> OutfitPurchaseService::Confirm(const OutfitEntry& entry, OutfitOffer offer, int price, const char* text)
{
    auto question = _localization->GetLocalizedValueWithoutAsync("Store.OutfitPurchaseConfirmationPopup.Header");
    return Ask(_popups->NewAnimatedPopup("CreatePurchaseConfirmationPopup")
                   .WithTitle(ToConstantLocalizedString(question.replace("{0}", entry.Shown().EntityName)))
                   .AddContent(text)
                   .AddContent(offer == OutfitOffer::TakeFree ? "Store.OutfitPurchaseConfirmationPopup.Free" : "")
                   .WithTopCloseButton(),
        price > 0 ? "PurchaseError.Buy" : "Store.TakeOutfit", price);
}

Task<> OutfitPurchaseService::TellItIsGone()
{
    const auto shown = co_await _popups->NewAnimatedPopup("CreateMissingOutfitPopup")
                           .WithErrorTitle("Settings.Error.Exclamation")
                           .AddContent("Store.OutfitDeletedDescription")
                           .WithCloseButtons()
                           .CreateAndShow();
    if (shown)
        co_await shown->WaitForClose();
}

Task<bool> OutfitPurchaseService::OfferSubscription()
{
    const bool wasTaken = _subscriptions->Info().IsAvailableFreeOutfit == false;
    auto popup = _popups->NewAnimatedPopup("CreateBuySubscriptionPopup")
                     .WithTitle("Resrart.Attention")
                     .AddContent("Store.OutfitWithSubscription1")
                     .AddContent(wasTaken ? "" : "Store.OutfitWithSubscription2");
    // Read once, so that the buttons and the outcome agree even if the sale ends while the popup
    // is open. Without a sale the popup only informs, and the result is false whichever button was
    // pressed.
    const bool isOnSale = _subscriptions->IsOnSale();
    popup.WithTopCloseButton(!isOnSale);
    const bool isAgreed = co_await Ask(popup, isOnSale ? "MenuWidget.ToShop.Exclamation" : "GameUpdateWidget.Ok");
    if (!isOnSale || !isAgreed)
        co_return false;
    co_return OpenStore(StoreButtonType::Subscriptions);
}

// Leads a player who has too few stars to the wheel, which gives some, or to where they are sold.
Task<bool> OutfitPurchaseService::ShowWayToStars()
{
    // The buttons only store the chosen way and close the popup; it is taken after the popup has
    // closed. If none is chosen, the initial function answers false.
    const auto go = std::make_shared<std::function<bool()>>([] { return false; });
    auto popup = _popups->NewAnimatedPopup("CreateLackingStarsPopup")
                     .WithTitle("LackingStars.Header")
                     .AddContent("LackingStars.Description")
                     .WithTopCloseButton();
    const auto addWay = [&](const char* title, PopupIconType icon, std::function<bool()> way) {
        popup.AddButton(title, ButtonIconArgs{PopupButtonType::Primary, PopupIconType::Disabled, icon},
            [go, way = std::move(way)](IInfoPopupWidget& open) {
                *go = way;
                open.Close();
            });
    };
    if (_fortune)
        addWay("LackingStars.OpenButton", PopupIconType::Wheel, [this] {
            _fortune->ShowFortuneWidget();
            return true;
        });
    if (_store)
        addWay("LackingStars.BuyButton", PopupIconType::Star, [this] { return OpenStore(StoreButtonType::Stars); });
    if (const auto shown = co_await popup.CreateAndShow())
        co_await shown->WaitForClose();
    co_return (*go)();
}

bool OutfitPurchaseService::OpenStore(StoreButtonType tab)
{
    auto* store = _store ? _store->TryGetStoreScreen(false) : nullptr;
    if (!store)
        return false;
    store->SelectTab(tab);
    AnalyticsEvent::ShopOpen(tab == StoreButtonType::Subscriptions ? "SubscriptionScreen" : "Outfits");
    return true;
}

Task<std::optional<Payment>> OutfitPurchaseService::Obtain(OutfitEntry entry, OutfitOffer offer, int price, Cover cover)
{
    std::optional<LoadingCover> waiting;
    if (cover)
        waiting.emplace(*cover);
    if (!co_await ReadOffer(entry))
        co_return Payment{PaymentResult::Unreached};
    // The question may have stood open for long, so the fresh data is compared with what was
    // agreed. For a purchase only a rise counts: with 50 agreed, a list price of 60 returns
    // nothing, while 40 goes on to Pay with the agreed 50.
    const bool isSame = _shop->Rest(entry).Outfits == entry.Outfits;
    // If anything is different by now, the player decides again.
    if (!isSame || _shop->Offer(entry) != offer || (offer == OutfitOffer::Buy && entry.Model().Price > price))
        co_return std::nullopt;

    auto purchase = Describe(entry, offer, price);
    // Copied before the purchase is moved away, as ReceiveOutfits needs the ids after the payment.
    const auto outfits = purchase.Outfits;
    const auto payment = co_await _payments->Pay(std::move(purchase), Life());
    // For a free outfit this means that it isn't free any more, so the player is asked again under
    // the new offer instead of being told of an error.
    if (offer == OutfitOffer::TakeFree && payment.Result == PaymentResult::PriceChanged)
        co_return std::nullopt;
    if (payment.Result != PaymentResult::Owned) {
        Forget(_outfits->RefreshData()); // it may have been bought all the same
        co_return payment;
    }
    // Owned is also the result when nothing was paid now. Only a payment made now uses up the free
    // outfit and plays the sound, but the outfits are received either way.
    if (payment.IsPaidNow && offer == OutfitOffer::TakeFree)
        _subscriptions->SetFreeOutfitValue();
    if (payment.IsPaidNow && offer == OutfitOffer::TakeFree && _sounds)
        _sounds->PlayWheelOneShot(AudioClipType::RewardOutfit);
    _outfits->ReceiveOutfits(outfits);
    co_return payment;
}

Task<bool> OutfitPurchaseService::LookUp(OutfitEntry entry, int price, Cover cover)
{
    std::optional<LoadingCover> waiting;
    if (cover)
        waiting.emplace(*cover);
    // The short way will do when the player can go on to the question, since Obtain calls
    // ReadOffer before it pays.
    if (_shop->Offer(entry) != OutfitOffer::Subscribe && IsEnoughStars(price))
        co_return co_await LookUpClothes(entry);
    // Started before ReadOffer and awaited after it, so both run at the same time. Its outcome
    // isn't checked: if the account doesn't answer in time, the known number of stars counts.
    const auto stars = SettledWithin(PatienceOfBuyer, _account->UpdateOldAccount(), Life());
    const bool isKnown = co_await ReadOffer(entry);
    co_await stars;
    co_return isKnown;
}

Task<bool> OutfitPurchaseService::ReadOffer(OutfitEntry entry)
{
    const auto [isOwnershipKnown, isSaleKnown, isSubscriptionKnown, areClothesKnown] =
        co_await WhenAll(ReadOwned(), _outfits->FetchShopData(), ReadSubscription(), LookUpClothes(entry));
    const bool isKnown = isOwnershipKnown && isSaleKnown && isSubscriptionKnown && areClothesKnown;
    co_return isKnown;
}

Task<bool> OutfitPurchaseService::LookUpClothes(OutfitEntry entry)
{
    const auto offer = _shop->Offer(entry);
    if (offer == OutfitOffer::Owned || offer == OutfitOffer::Gone)
        co_return true;
    std::vector<int> ids;
    for (const auto& outfit : _shop->Rest(entry).Outfits)
        ids.push_back(outfit->Id);
    // An empty list is an answer too and gives true; only a missing one gives false.
    co_return (co_await _outfits->FindUnwearable(ids)).has_value(); // what can't be worn is gone from now on
}

Task<bool> OutfitPurchaseService::ReadOwned()
{
    if (co_await _outfits->RefreshData())
        co_return true;
    // Asked only when the first list didn't come. IsFailed tells the outcome once Settled has
    // waited for the end.
    const auto reading = _purchases->FetchPurchases(StopAfter(PatienceOfBuyer, Life()));
    co_await Settled(reading);
    co_return !reading.IsFailed();
}

// Purchases for stars ask for the subscription, too: they must not use up a subscriber's free outfit.
Task<bool> OutfitPurchaseService::ReadSubscription()
{
    // Both yes and no count as known here; what matters is that the server answered. With
    // subscriptions switched off nothing is asked.
    co_return !_settings->EnableSubscription || (co_await IsStillFree(StopAfter(PatienceOfBuyer, Life()))).has_value();
}

Purchase OutfitPurchaseService::Describe(const OutfitEntry& entry, OutfitOffer offer, int price)
{
    Purchase purchase{.Price = price, .Currency = PriceKind::Star};
    if (entry.Pack) {
        purchase.Type = PurchaseObjectType::OutfitPack;
        purchase.Id = entry.Pack->PackId;
        // A pack is bought with all the ids it lists, even those the entry no longer holds because
        // the player has them.
        purchase.Outfits = entry.Pack->EntityIds;
    } else {
        purchase.Type = PurchaseObjectType::Outfit;
        // Needs an entry with at least one outfit. The chapter is told for single outfits only.
        purchase.Id = entry.Outfits.front()->Id;
        purchase.ChapterId = _chapters->GetCurrentChapterId(_slotsService->GetActiveSlot(entry.StoryId()));
        purchase.Outfits = {purchase.Id};
    }
    if (offer == OutfitOffer::TakeFree)
        purchase.IsStillFree = [this](std::stop_token stop) { return IsStillFree(std::move(stop)); };
    return purchase;
}

// Asks the server whether the player may still take a free outfit; nothing when it doesn't tell. The same reading goes
// on with the account, for which nobody has to wait.
Task<std::optional<bool>> OutfitPurchaseService::IsStillFree(std::stop_token stop)
{
    bool isTold = false;
    // Declared after isTold, so the subscription ends before the flag that its handler writes to.
    const auto answers = _subscriptions->LoadDataCompleted.Subscribe([&isTold](bool) { isTold = true; });
    const auto reading = _subscriptions->LoadDataAndCheckStoreAsync(false, true, stop);
    // Ends at the first of three: the event, the end of the reading, or the stop. Unless the event
    // came, the result is empty, which ReadSubscription turns into false and Obtain into
    // Unreached.
    co_await IsCancelled(WaitUntil([&] { return isTold || reading.IsDone(); }, stop));
    if (!isTold)
        co_return std::nullopt;
    co_return _subscriptions->Info().IsAvailableFreeOutfit == true;
}

} // namespace Code
