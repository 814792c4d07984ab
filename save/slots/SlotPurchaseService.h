#pragma once

#include "platform/Task.h"
#include "save/slots/SlotPurchaseResult.h"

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
enum class StoreButtonType;

class SlotPurchaseService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService,
        IAccountService& accountService, ICurrencyService& currencyService, IMainMenuScreensManager* screens,
        IPromotionTriggerService* promotionTrigger, ISubscriptionsService* subscriptions, SaveLanes& lanes,
        IMainAudioSource* sounds);

    // Sent once, also when the balance seems too low: the server decides, and makes its offer to who can't pay. Its
    // saves tell whether it counts.
    Task<SlotPurchaseResult> BuySlotAsync(int storyId, int slotPrice);
    void OpenShop();

private:
    bool ShowWayToSlot();
    bool OpenStore(StoreButtonType tab);

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    IMainMenuScreensManager* _screens = nullptr;
    IPromotionTriggerService* _promotionTrigger = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    SaveLanes* _lanes = nullptr;
    IMainAudioSource* _sounds = nullptr;
};

} // namespace Code
