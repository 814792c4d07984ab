#pragma once

#include "economy/IPaymentService.h"
#include "outfits/IOutfitPurchaseService.h"
#include "platform/Ref.h"

namespace Code {

struct AppSettingsConfig;
class ChaptersModelsStorage;
class FailedPayments;
class IAccountService;
class ICurrencyService;
class IFortuneService;
class IInGamePurchasesService;
class ILocalizationManager;
class IMainAudioSource;
class IPopupBuilderService;
class ISlotsProgress;
class IStoreService;
class LocalizedString;
class PopupBuilder;
enum class StoreButtonType;

class OutfitPurchaseService : public IOutfitPurchaseService, public IDisposable
{
public:
    void Construct(OutfitShop& shop, IOutfitContainerService& outfits, IPaymentService& payments,
        FailedPayments& failedPayments, ICurrencyService& currency, IAccountService& account,
        ISubscriptionsService& subscriptions, ISlotsProgress& slotsService, ChaptersModelsStorage& chapters,
        IPopupBuilderService& popups, ILocalizationManager& localization, IInGamePurchasesService& purchases,
        const AppSettingsConfig& settings, IMainAudioSource* sounds, IStoreService* store, IFortuneService* fortune);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    bool IsEnoughStars(int price) const override;
    using Cover = Ref<SimpleLoadingScreen>;
    Task<bool> PurchaseOutfitAsync(OutfitEntry entry, SimpleLoadingScreen& cover) override;
    Task<bool> Sell(OutfitEntry entry, Cover cover); // the cover may be null

private:
    // Shows the popup with that button, and returns whether the player has pressed it. A button with a price of 0 takes
    // the free outfit.
    Task<bool> Ask(PopupBuilder popup, LocalizedString button, std::optional<int> price = {});
    Task<bool> Confirm(const OutfitEntry& entry, OutfitOffer offer, int price, const char* text);
    const char* TextFor(OutfitEntry seen, const OutfitEntry& now) const;
    Task<> TellItIsGone();
    Task<bool> OfferSubscription();
    Task<bool> ShowWayToStars();
    bool OpenStore(StoreButtonType tab);

    // Gets the entry for the player. Nothing when it isn't offered like that any more.
    Task<std::optional<Payment>> Obtain(OutfitEntry entry, OutfitOffer offer, int price, Cover cover);
    // Asks whether all of the entry can be worn; false when the server doesn't tell. Before anybody is led to another
    // purchase for it, everything is asked for that could spare them that.
    Task<bool> LookUp(OutfitEntry entry, int price, Cover cover);
    // Asks for all that decides how the entry is had: another device may have bought it or subscribed, the shop may
    // have changed.
    Task<bool> ReadOffer(OutfitEntry entry);
    Task<bool> LookUpClothes(OutfitEntry entry);
    // Reads what the player owns. One of the server's two lists will do.
    Task<bool> ReadOwned();
    Task<bool> ReadSubscription();
    Purchase Describe(const OutfitEntry& entry, OutfitOffer offer, int price);
    Task<std::optional<bool>> IsStillFree(std::stop_token stop);

    OutfitShop* _shop = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    IPaymentService* _payments = nullptr;
    FailedPayments* _failedPayments = nullptr;
    ICurrencyService* _currency = nullptr;
    IAccountService* _account = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    IPopupBuilderService* _popups = nullptr;
    ILocalizationManager* _localization = nullptr;
    IInGamePurchasesService* _purchases = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    IMainAudioSource* _sounds = nullptr;
    IStoreService* _store = nullptr;
    IFortuneService* _fortune = nullptr;
    std::stop_source _life;
};

} // namespace Code
