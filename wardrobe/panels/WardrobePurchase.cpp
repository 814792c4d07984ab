/*
 * Turns a confirmed wardrobe piece into an outcome: already worn, free to wear, paid for, or not
 * to be had. Obtain is the way in: a priced piece goes to Pay, and one that hangs on an outfit is
 * checked with the services again before Lead shows where to get it. Pay settles the gold rush
 * first and may start over on new terms; Refuse takes answers other than Owned. IsWaiting is on
 * during the requests and goes off before Tell, Explain or Lead puts something to the player.
 */
#include "wardrobe/panels/WardrobePurchase.h"

#include "characters/IOutfitContainerService.h"
#include "economy/FailedPayments.h"
#include "economy/ISubscriptionsService.h"
#include "economy/promotions/IGoldRushService.h"
#include "economy/store/IStoreService.h"
#include "features/fortune_wheel/IFortuneService.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "server/AnalyticsEvent.h"
#include "story/gameplay/OpenStory.h"
#include "ui/popups/IPopupBuilderService.h"
#include "wardrobe/panels/WardrobeRules.h"

namespace Code {

namespace {

using enum SelectionProcessingResult;

constexpr Seconds Patience = 3s;

// Keeps the sign on as long as it lives.
class Waiting
{
public:
    // One bool and no count: when two of these overlap on the same sign, the first to end turns it
    // off for both.
    explicit Waiting(Observable<bool>& sign) : _sign(sign) { _sign = true; }
    Waiting(const Waiting&) = delete;
    Waiting& operator=(const Waiting&) = delete;
    ~Waiting() { _sign = false; }

private:
    Observable<bool>& _sign;
};

} // namespace

// What comes by pointer may be null: the code tests it before use and does without it. Nothing is
// owned here, so all of it has to outlive this object and its running tasks.
void WardrobePurchase::Construct(const OpenStory& open, IPaymentService& payments, FailedPayments& failedPayments,
    IPopupBuilderService* popups, IStoreService* store, IFortuneService* fortune, IGoldRushService* goldRush,
    IOutfitContainerService* outfits, const OutfitShop* shop, ISubscriptionsService* subscriptions)
{
    _open = &open;
    _payments = &payments;
    _failedPayments = &failedPayments;
    _popups = popups;
    _store = store;
    _fortune = fortune;
    _goldRush = goldRush;
    _outfits = outfits;
    _shop = shop;
    _subscriptions = subscriptions;
}

Task<WardrobePurchase::Outcome> WardrobePurchase::Obtain(
    WardrobePiece piece, bool isChanged, PurchaseObjectType type, std::stop_token closed)
{
    if (!isChanged)
        co_return Outcome{AlreadySelected};
    if (piece.Offer == WardrobeOffer::Buy)
        co_return co_await Pay(piece, type, closed);
    // Wear is answered without a request; only offers that hang on an outfit reach IsOwnedByNow.
    if (piece.Offer == WardrobeOffer::Wear || co_await IsOwnedByNow(piece, closed))
        co_return Outcome{Selected};
    // The refresh may have changed the shop, so the offer is worked out anew: a piece shown as
    // Store can be Gone by now.
    co_await Lead(WithOutfit(piece, _shop).Offer);
    co_return Outcome{Error};
}

Task<bool> WardrobePurchase::IsOwnedByNow(WardrobePiece piece, std::stop_token closed)
{
    if (!_outfits)
        co_return false;
    const Waiting waiting(IsWaiting);
    // The requests are waited for side by side, each for at most Patience, so three of them take
    // about 3 seconds at worst and not 9.
    std::vector waits{SettledWithin(Patience, _outfits->RefreshData(), closed),
        SettledWithin(Patience, _outfits->FetchShopData(), closed)};
    if (_subscriptions && piece.Offer == WardrobeOffer::Subscription)
        waits.push_back(SettledWithin(
            Patience, _subscriptions->LoadDataAndCheckStoreAsync(false, true, StopAfter(Patience, closed)), closed));
    co_await WhenAll(std::move(waits));
    // One purchased outfit is enough; a piece without outfit ids gives false.
    co_return std::ranges::any_of(piece.Model->OutfitIds, [this](int id) { return _outfits->IsPurchased(id); });
}

Task<WardrobePurchase::Outcome> WardrobePurchase::Pay(
    WardrobePiece piece, PurchaseObjectType type, std::stop_token closed)
{
    // Optional, so that the sign can go off before the player is told something and come on again
    // for the next request.
    std::optional<Waiting> waiting(IsWaiting);
    if (piece.IsStruckThrough && _goldRush) {
        const auto rush = co_await _goldRush->CheckGoldenRushStatusFromStory(closed);
        waiting.reset();
        if (rush == GoldRush::Off) // the player has been told
            co_return Outcome{.IsGoldRushOver = true};
        if (rush == GoldRush::Unknown) {
            co_await _failedPayments->Tell(PaymentResult::Unreached);
            co_return Outcome{Error};
        }
        waiting.emplace(IsWaiting);
    }
    // A struck-through piece that showed 25 is sent with Price 0; otherwise the 25 is sent as
    // shown.
    const Purchase purchase{
        .Type = type,
        .Id = piece.Model->Id,
        .ChapterId = _open->currentChapter->ContentId(),
        .Price = piece.IsStruckThrough ? 0 : piece.Price,
        .Currency = StoryCurrencyPanel::CurrencyType(piece.Currency),
    };
    const auto payment = co_await _payments->Pay(purchase, closed);
    // The piece costs nothing for now, so the purchase is made again at 0: either the price itself
    // becomes 0, or the piece counts as struck through, which also brings in the status check
    // above.
    if (payment.Result == PaymentResult::FreeForNow) {
        if (_goldRush && co_await _goldRush->IsNoneEnding(closed))
            piece.Price = 0;
        else
            piece.IsStruckThrough = true; // Pay asks whether the gold rush is over, and the player is told
        waiting.reset();
        co_return co_await Pay(piece, type, closed);
    }
    waiting.reset();
    if (payment.Result != PaymentResult::Owned)
        co_return co_await Refuse(payment, piece);
    // Owned without IsPaidNow means that nothing was paid this time, hence Selected.
    co_return Outcome{payment.IsPaidNow ? Purchased : Selected};
}

Task<WardrobePurchase::Outcome> WardrobePurchase::Refuse(Payment payment, WardrobePiece piece)
{
    const auto tab = piece.Currency == WardrobeCurrency::Star ? StoreButtonType::Stars : StoreButtonType::Donuts;
    // The callback has its own copy of the stop token and tests it first, so after Dispose it
    // returns true without touching this object.
    co_await _failedPayments->Explain(
        payment.Result, [this, tab, life = Life()] { return life.stop_requested() || OpenStore(tab); });
    if (payment.Result != PaymentResult::PriceChanged)
        co_return Outcome{Error};
    // Result stays Error, but the new price goes back to the caller. A struck-through piece was
    // sent at 0, so a changed price means that it is no longer free.
    co_return Outcome{.Price = payment, .IsGoldRushOver = piece.IsStruckThrough};
}

Task<> WardrobePurchase::Lead(WardrobeOffer offer)
{
    // Captures by reference, but is used up before Lead returns; the actions that it makes hold
    // only `this` and the tab.
    const auto toStore = [&](StoreButtonType tab) {
        return _store && _store->IsEnableStore() ? [this, tab] { OpenStore(tab); } : std::function<void()>();
    };
    if (offer == WardrobeOffer::Gone)
        return Lead("Store.OutfitDeletedDescription", nullptr, nullptr);
    if (offer == WardrobeOffer::Subscription)
        return Lead("Store.OutfitWithSubscription1", "RedirectToShopPopup.Button",
            _subscriptions && _subscriptions->IsOnSale() ? toStore(StoreButtonType::Subscriptions) : nullptr);
    if (offer == WardrobeOffer::Wheel)
        return Lead("RedirectToWheelPopup.Description", "RedirectToWheelPopup.Button",
            _fortune ? [this] { _fortune->ShowFortuneWidget(); } : std::function<void()>());
    return Lead("RedirectToShopPopup.Description", "RedirectToShopPopup.Button", toStore(StoreButtonType::Outfits));
}

// `reason` and `way` stay bare pointers across the awaits, so they must live that long, as
// literals do. `way` may be null only when `open` is empty.
Task<> WardrobePurchase::Lead(const char* reason, const char* way, std::function<void()> open)
{
    if (!_popups)
        co_return;
    auto popup =
        _popups->NewStoryPopup("WardrobeOutfit").WithTitle("Resrart.Attention").AddContent(reason).WithTopCloseButton();
    if (open)
        popup.AddPrimaryButton(way, [open](IInfoPopupWidget& opened) { open(), opened.Close(); });
    else
        popup.AddDefaultCloseButton("GameUpdateWidget.Ok");
    if (const auto shown = co_await popup.CreateAndShow())
        co_await shown->WaitForClose();
}

// False when there is no store, it is disabled or its screen can't be had. The analytics event is
// sent only for a store that was opened.
bool WardrobePurchase::OpenStore(StoreButtonType tab)
{
    auto* store = _store && _store->IsEnableStore() ? _store->TryGetStoreScreen(true) : nullptr;
    if (!store)
        return false;
    store->SelectTab(tab);
    AnalyticsEvent::ShopOpen("Dress");
    return true;
}

} // namespace Code
