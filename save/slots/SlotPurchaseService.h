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
class SaveLanes;

class SlotPurchaseService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService,
        IAccountService& accountService, ICurrencyService& currencyService, IMainMenuScreensManager* screens,
        IPromotionTriggerService* promotionTrigger, SaveLanes& lanes, IMainAudioSource* sounds);

    // Sent once, and only when the balance suffices. The server's saves tell whether it counts.
    Task<SlotPurchaseResult> BuySlotAsync(int storyId, int slotPrice);
    void OpenShop();

private:
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    IMainMenuScreensManager* _screens = nullptr;
    IPromotionTriggerService* _promotionTrigger = nullptr;
    SaveLanes* _lanes = nullptr;
    IMainAudioSource* _sounds = nullptr;
};

} // namespace Code
