#include "wardrobe/panels/WardrobePurchase.h"

#include "characters/IOutfitContainerService.h"
#include "economy/FailedPayments.h"
#include "economy/promotions/IGoldRushService.h"
#include "economy/store/IStoreService.h"
#include "features/fortune_wheel/IFortuneService.h"
#include "platform/SettledWithin.h"
#include "server/AnalyticsEvent.h"
#include "story/gameplay/OpenStory.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

using enum SelectionProcessingResult;

constexpr Seconds Patience = 3s;

// Keeps the sign on as long as it lives.
class Waiting
{
public:
    explicit Waiting(Observable<bool>& sign) : _sign(sign) { _sign = true; }
    Waiting(const Waiting&) = delete;
    Waiting& operator=(const Waiting&) = delete;
    ~Waiting() { _sign = false; }

private:
    Observable<bool>& _sign;
};

} // namespace

void WardrobePurchase::Construct(const OpenStory& open, IPaymentService& payments, FailedPayments& failedPayments,
    IPopupBuilderService* popups, IStoreService* store, IFortuneService* fortune, IGoldRushService* goldRush,
    IOutfitContainerService* outfits)
{
    _open = &open;
    _payments = &payments;
    _failedPayments = &failedPayments;
    _popups = popups;
    _store = store;
    _fortune = fortune;
    _goldRush = goldRush;
    _outfits = outfits;
}

Task<WardrobePurchase::Outcome> WardrobePurchase::Obtain(
    WardrobePiece piece, bool isChanged, PurchaseObjectType type, std::stop_token closed)
{
    if (!isChanged)
        co_return Outcome{AlreadySelected};
    const bool isElsewhere = piece.Offer == WardrobeOffer::Store || piece.Offer == WardrobeOffer::Wheel;
    if (isElsewhere && co_await IsOwnedByNow(piece, closed))
        co_return Outcome{Selected};
    switch (piece.Offer) {
    case WardrobeOffer::Nothing: break;
    case WardrobeOffer::Store: co_await LeadToStore(); break;
    case WardrobeOffer::Wheel: co_await LeadToWheel(); break;
    case WardrobeOffer::Buy: co_return co_await Pay(piece, type, closed);
    case WardrobeOffer::Wear: co_return Outcome{Selected};
    }
    co_return Outcome{Error};
}

Task<bool> WardrobePurchase::IsOwnedByNow(WardrobePiece piece, std::stop_token closed)
{
    if (!_outfits)
        co_return false;
    const Waiting waiting(IsWaiting);
    co_await SettledWithin(Patience, _outfits->RefreshData(), closed);
    co_return std::ranges::any_of(piece.Model->OutfitIds, [this](int id) { return _outfits->IsPurchased(id); });
}

Task<WardrobePurchase::Outcome> WardrobePurchase::Pay(
    WardrobePiece piece, PurchaseObjectType type, std::stop_token closed)
{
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
    const Purchase purchase{
        .Type = type,
        .Id = piece.Model->Id,
        .ChapterId = _open->currentChapter->ContentId(),
        .Price = piece.IsStruckThrough ? 0 : piece.Price,
        .Currency = StoryCurrencyPanel::CurrencyType(piece.Currency),
    };
    const auto payment = co_await _payments->Pay(purchase, closed);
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
    co_return Outcome{payment.IsPaidNow ? Purchased : Selected};
}

Task<WardrobePurchase::Outcome> WardrobePurchase::Refuse(Payment payment, WardrobePiece piece)
{
    const auto tab = piece.Currency == WardrobeCurrency::Star ? StoreButtonType::Stars : StoreButtonType::Donuts;
    co_await _failedPayments->Explain(
        payment.Result, [this, tab, life = Life()] { return life.stop_requested() || OpenStore(tab); });
    if (payment.Result != PaymentResult::PriceChanged)
        co_return Outcome{Error};
    co_return Outcome{.Price = payment, .IsGoldRushOver = piece.IsStruckThrough};
}

Task<> WardrobePurchase::LeadToStore()
{
    const auto open = [this] { OpenStore(StoreButtonType::Outfits); };
    return Lead("RedirectToShopPopup", _store && _store->IsEnableStore() ? open : std::function<void()>());
}

Task<> WardrobePurchase::LeadToWheel()
{
    const auto open = [this] { _fortune->ShowFortuneWidget(); };
    return Lead("RedirectToWheelPopup", _fortune ? open : std::function<void()>());
}

Task<> WardrobePurchase::Lead(QString texts, std::function<void()> open)
{
    if (!_popups)
        co_return;
    auto popup = _popups->NewStoryPopup("WardrobeOutfit")
                     .WithTitle("Resrart.Attention")
                     .AddContent(texts + ".Description")
                     .WithTopCloseButton();
    if (open)
        popup.AddPrimaryButton(texts + ".Button", [open](IInfoPopupWidget& opened) { open(), opened.Close(); });
    else
        popup.AddDefaultCloseButton("GameUpdateWidget.Ok");
    if (const auto shown = co_await popup.CreateAndShow())
        co_await shown->WaitForClose();
}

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
