#pragma once

#include "economy/IPaymentService.h"
#include "platform/Container.h"
#include "platform/Observable.h"
#include "wardrobe/panels/IWardrobePanel.h"

namespace Code {

class FailedPayments;
class IFortuneService;
struct OpenStory;
class IGoldRushService;
class IOutfitContainerService;
class IPopupBuilderService;
class IStoreService;
class ISubscriptionsService;
class OutfitShop;
class PopupBuilder;
enum class StoreButtonType;

enum class SelectionProcessingResult
{
    Purchased = 0, // paid just now
    Selected = 1,  // theirs, or free
    Error = 2,     // nothing has changed, and the player knows why
    AlreadySelected = 3
};

// How a piece is had when the player confirms it: whatever stands between the button and wearing it.
class WardrobePurchase : public IDisposable
{
public:
    struct Outcome
    {
        SelectionProcessingResult Result = SelectionProcessingResult::Error;
        std::optional<Payment> Price{}; // when it isn't the one that the button showed
        bool IsGoldRushOver = false;
    };

    void Construct(const OpenStory& open, IPaymentService& payments, FailedPayments& failedPayments,
        IPopupBuilderService* popups, IStoreService* store, IFortuneService* fortune, IGoldRushService* goldRush,
        IOutfitContainerService* outfits, const OutfitShop* shop, ISubscriptionsService* subscriptions);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    // The server is being asked: a spinner belongs over the wardrobe.
    Observable<bool> IsWaiting;

    // Gets the piece as its button offers it. `type` tells the server what kind of thing it is. `closed` calls
    // everything off as long as nothing has been debited.
    Task<Outcome> Obtain(WardrobePiece piece, bool isChanged, PurchaseObjectType type, std::stop_token closed);

private:
    // Asks whether another device has got an outfit with the piece, or a subscription that it takes, and whether it is
    // still sold.
    Task<bool> IsOwnedByNow(WardrobePiece piece, std::stop_token closed);
    Task<Outcome> Pay(WardrobePiece piece, PurchaseObjectType type, std::stop_token closed);
    Task<Outcome> Refuse(Payment payment, WardrobePiece piece);
    // Tells the player where the piece can be had, with a button that opens that place, if it can be opened.
    Task<> Lead(WardrobeOffer offer);
    Task<> Lead(const char* reason, const char* way, std::function<void()> open);
    bool OpenStore(StoreButtonType tab);

    const OpenStory* _open = nullptr;
    IPaymentService* _payments = nullptr;
    FailedPayments* _failedPayments = nullptr;
    IPopupBuilderService* _popups = nullptr; // none where nobody could see them
    IStoreService* _store = nullptr;
    IFortuneService* _fortune = nullptr;
    IGoldRushService* _goldRush = nullptr;
    IOutfitContainerService* _outfits = nullptr; // none while outfits can't be had
    const OutfitShop* _shop = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    std::stop_source _life;
};

} // namespace Code
