#include "save/slots/SlotPurchaseService.h"

#include "content/IMainAudioSource.h"
#include "economy/ICurrencyService.h"
#include "economy/promotions/IPromotionTriggerService.h"
#include "platform/SettledWithin.h"
#include "save/SaveLanes.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

namespace {

constexpr auto ADDITIVE_BUY_SLOT_URL = "user/buy_save_slot";

struct BuySlotDto
{
    int storyId = 0;
};
BOOST_DESCRIBE_STRUCT(BuySlotDto, (), (storyId))

} // namespace

void SlotPurchaseService::Construct(IAppServerService& appServerService, IRequestService& requestService,
    IAccountService& accountService, ICurrencyService& currencyService, IMainMenuScreensManager* screens,
    IPromotionTriggerService* promotionTrigger, SaveLanes& lanes, IMainAudioSource* sounds)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _screens = screens;
    _promotionTrigger = promotionTrigger;
    _lanes = &lanes;
    _sounds = sounds;
}

Task<SlotPurchaseResult> SlotPurchaseService::BuySlotAsync(int storyId, int slotPrice)
{
    const auto player = _lanes->Player();
    const auto account = _accountService->UpdateAccount();
    co_await SettledWithin(5s, account);
    ThrowIfStopped(player); // the next one must not pay for it
    if (!account.IsDone() || account.IsFailed())
        co_return SlotPurchaseResult::Unreached;
    if (_currencyService->hardCurrencyProperty().Value() < slotPrice) {
        if (_promotionTrigger)
            co_await _promotionTrigger->OnInsufficientCurrencyAsync([this] { OpenShop(); });
        else
            OpenShop();
        co_return SlotPurchaseResult::None;
    }
    auto purchase = RequestData::Post(_appServerService->GetBackendURL() + ADDITIVE_BUY_SLOT_URL, BuySlotDto{storyId});
    purchase.FailedBefore = 0; // the player waits for it: it leaves now or not at all
    const auto response = co_await _requestService->SendWebRequest(purchase);
    ThrowIfStopped(player); // from here on it's about the slots of the next one
    if (response.Status == RequestProcessStatus::Unsent)
        co_return SlotPurchaseResult::Unreached;
    // Who has paid doesn't wait for a server that has gone silent since.
    co_await SettledWithin(5s, OrLogged(_accountService->UpdateAccount()));
    if (!response.IsCompleted())
        co_return MeaningOf(response.ResponseCode) == AnswerMeaning::Unclear ? SlotPurchaseResult::Unknown
                                                                             : SlotPurchaseResult::Failed;
    if (_sounds)
        _sounds->PlayPaymentSound();
    co_return SlotPurchaseResult::HardCurrencyPurchase;
}

void SlotPurchaseService::OpenShop()
{
    if (_screens)
        _screens->OpenStoreScreen(StoreButtonType::Subscriptions, "Slot");
}

} // namespace Code
