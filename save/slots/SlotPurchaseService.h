#pragma once

#include "platform/Task.h"
#include "save/IPlayerMemory.h"
#include "save/slots/SlotPurchaseResult.h"

#include <map>

namespace Code {

class IAccountService;
class IAppServerService;
class ICurrencyService;
class IMainAudioSource;
class IMainMenuScreensManager;
class IPromotionTriggerService;
class IRequestService;
class ISubscriptionsService;
class SaveLanes;
class ShownSlots;
class SlotsProgress;

// Sells a story one more slot, once however often it is tapped on, and leads to the subscriptions.
class SlotPurchaseService : public IPlayerMemory
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService,
        IAccountService& accountService, ICurrencyService& currencyService, IMainMenuScreensManager* screens,
        IPromotionTriggerService* promotionTrigger, ISubscriptionsService* subscriptions, SaveLanes& lanes,
        IMainAudioSource* sounds, SlotsProgress& progress, ShownSlots& shown);
    void BeginPlayer() override { _purchaseOfStory.clear(), _paidWith.clear(); }

    // See IShownSlots.
    Task<SlotPurchaseResult> BuySlotAsync(int storyId, int price);
    void OpenShop();

private:
    Task<SlotPurchaseResult> BuyNextSlot(int storyId, int price);
    Task<> ReadPrice(int storyId);
    Task<> WaitWhileAnswered(Task<> questions);
    Task<SlotPurchaseResult> Pay(int storyId, int price, std::stop_token patience);

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    IMainMenuScreensManager* _screens = nullptr;
    IPromotionTriggerService* _promotionTrigger = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    SaveLanes* _lanes = nullptr;
    IMainAudioSource* _sounds = nullptr;
    SlotsProgress* _progress = nullptr;
    ShownSlots* _shown = nullptr;
    std::map<int, Task<SlotPurchaseResult>> _purchaseOfStory;
    // How many were bought before, by story, while the server doesn't tell of the one that was paid last.
    std::map<int, int> _paidWith;
};

} // namespace Code
