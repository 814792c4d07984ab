#include "save/slots/SlotPurchaseService.h"

#include "content/IMainAudioSource.h"
#include "economy/ICurrencyService.h"
#include "economy/ISubscriptionsService.h"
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
    IPromotionTriggerService* promotionTrigger, ISubscriptionsService* subscriptions, SaveLanes& lanes,
    IMainAudioSource* sounds)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _screens = screens;
    _promotionTrigger = promotionTrigger;
    _subscriptions = subscriptions;
    _lanes = &lanes;
    _sounds = sounds;
}

Task<SlotPurchaseResult> SlotPurchaseService::BuySlotAsync(int storyId, int slotPrice)
{
    const auto player = _lanes->Player();
    auto purchase = RequestData::Post(_appServerService->GetBackendURL() + ADDITIVE_BUY_SLOT_URL, BuySlotDto{storyId});
    purchase.FailedBefore = 0; // the player waits for it: it leaves now or not at all
    const auto response = co_await _requestService->SendWebRequest(purchase);
    ThrowIfStopped(player); // from here on it's about the slots of the next one
    if (response.Status == RequestProcessStatus::Unsent)
        co_return SlotPurchaseResult::Unreached;
    // Who has paid doesn't wait for a server that has gone silent since.
    co_await SettledWithin(5s, OrLogged(_accountService->UpdateAccount()));
    ThrowIfStopped(player);
    if (response.IsCompleted()) {
        if (_sounds)
            _sounds->PlayPaymentSound();
        co_return SlotPurchaseResult::HardCurrencyPurchase;
    }
    const auto meaning = MeaningOf(response.ResponseCode);
    if (meaning == AnswerMeaning::Unclear)
        co_return SlotPurchaseResult::Unknown;
    if (!IsRefusal(meaning) || _currencyService->hardCurrencyProperty().Value() >= slotPrice)
        co_return SlotPurchaseResult::Failed;
    bool isWayShown = true;
    const auto showWay = [&] { isWayShown = ShowWayToSlot(); };
    if (_promotionTrigger)
        co_await _promotionTrigger->OnInsufficientCurrencyAsync(showWay);
    else
        showWay();
    co_return isWayShown ? SlotPurchaseResult::None : SlotPurchaseResult::TooLittle;
}

void SlotPurchaseService::OpenShop()
{
    OpenStore(StoreButtonType::Subscriptions);
}

// A subscriber has the free one already.
bool SlotPurchaseService::ShowWayToSlot()
{
    const bool isFreeOneOnSale = _subscriptions && _subscriptions->IsOnSale();
    return OpenStore(isFreeOneOnSale ? StoreButtonType::Subscriptions : StoreButtonType::Donuts);
}

bool SlotPurchaseService::OpenStore(StoreButtonType tab)
{
    return _screens && _screens->OpenStoreScreen(tab, "Slot");
}

} // namespace Code
