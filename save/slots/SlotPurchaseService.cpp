#include "save/slots/SlotPurchaseService.h"

#include "content/IMainAudioSource.h"
#include "economy/ICurrencyService.h"
#include "economy/ISubscriptionsService.h"
#include "economy/promotions/IPromotionTriggerService.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "save/SaveLanes.h"
#include "save/slots/ShownSlots.h"
#include "save/slots/SlotsProgress.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

namespace {

constexpr Seconds LongestSilence = 5s;
constexpr Seconds LongestQuestions = 10s; // before the purchase
// The button gives up a second later. What hasn't left until then never does, also behind a new login or connection.
constexpr Seconds LongestPurchase = 14s;
constexpr Seconds LongestDoubt = 15s; // after that a purchase without an answer won't be carried out any more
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
    IMainAudioSource* sounds, SlotsProgress& progress, ShownSlots& shown)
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
    _progress = &progress;
    _shown = &shown;
}

// Whoever asks again before it is decided, from a strip that was closed and opened, waits for the same purchase.
Task<SlotPurchaseResult> SlotPurchaseService::BuySlotAsync(int storyId, int price)
{
    const auto last = _purchaseOfStory.find(storyId);
    if (last != _purchaseOfStory.end() && !last->second.IsDone())
        return last->second;
    return _purchaseOfStory.insert_or_assign(storyId, BuyNextSlot(storyId, price)).first->second;
}

// Sells only what the button has offered: the slot may have been bought on another device, or by a request whose answer
// was lost, and a subscription may have begun or ended.
Task<SlotPurchaseResult> SlotPurchaseService::BuyNextSlot(int storyId, int price)
{
    const auto isOpen = [](const auto& view) { return !view.second->IsResting; };
    const int shown = int(std::ranges::count_if(_shown->GetSlotViewModels(storyId), isOpen));
    const int counted = _progress->GetOpenSlotsCount(storyId);
    const auto patience = StopAfter(LongestPurchase);
    const auto reading = ReadPrice(storyId);
    co_await WaitWhileAnswered(reading);
    if (!reading.IsDone() || reading.IsFailed())
        co_return SlotPurchaseResult::Unreached;
    if (const int now = _progress->GetOpenSlotsCount(storyId); now != counted || now > shown)
        co_return SlotPurchaseResult::None;
    if (_progress->GetSlotPrice(storyId) != price)
        co_return SlotPurchaseResult::PriceChanged;
    const int purchased = _progress->GetPurchasedSlotsCount(storyId);
    if (const auto paid = _paidWith.find(storyId); paid != _paidWith.end() && purchased <= paid->second)
        co_return SlotPurchaseResult::Unknown;
    const auto result = co_await Pay(storyId, price, patience);
    if (result == SlotPurchaseResult::Unreached)
        co_return result;
    co_await OrLogged(_progress->CountSlots(storyId)); // if that fails, what was paid stays paid
    if (_progress->GetPurchasedSlotsCount(storyId) > purchased)
        co_return SlotPurchaseResult::HardCurrencyPurchase;
    if (result != SlotPurchaseResult::HardCurrencyPurchase)
        co_return result;
    _paidWith[storyId] = purchased;
    co_return SlotPurchaseResult::Unknown;
}

// A slow server is given more time than a silent one.
Task<> SlotPurchaseService::WaitWhileAnswered(Task<> questions)
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    const auto end = now() + LongestQuestions;
    auto heardAt = now();
    const auto answers = _requestService->AnsweredEvent.Subscribe([&](const QString&) { heardAt = now(); });
    const auto isOver = [&] { return questions.IsDone() || now() >= std::min(end, heardAt + LongestSilence); };
    co_await WaitUntil(isOver, _lanes->Player());
}

// Reads the number of slots and the subscription: one of the open slots may be the subscriber's, and then the next one
// has another price.
Task<> SlotPurchaseService::ReadPrice(int storyId)
{
    const auto counting = _progress->CountSlots(storyId);
    if (_subscriptions) {
        bool isTold = false;
        const auto answers = _subscriptions->LoadDataCompleted.Subscribe([&](bool) { isTold = true; });
        const auto reading = _subscriptions->LoadDataAndCheckStoreAsync(false, true); // and the balances behind that
        Forget(reading);
        co_await WaitUntil([&] { return isTold || reading.IsDone(); }, _lanes->Player());
        if (!isTold)
            throw SaveError("nobody tells of the subscription");
    }
    co_await counting;
}

// Sent once, also when the balance seems too low: the server decides, and makes its offer to who can't pay. Its saves
// tell whether it counts.
Task<SlotPurchaseResult> SlotPurchaseService::Pay(int storyId, int price, std::stop_token patience)
{
    const auto player = _lanes->Player();
    const auto begun = FrameLoop::Current().RealTime();
    auto purchase = RequestData::Post(_appServerService->GetBackendURL() + ADDITIVE_BUY_SLOT_URL, BuySlotDto{storyId});
    purchase.FailedBefore = 0; // the player waits for it: it leaves now or not at all
    purchase.IsOutOfTurn = true;
    purchase.Source = patience;
    const auto response = co_await _requestService->SendWebRequest(purchase);
    ThrowIfStopped(player); // from here on it's about the slots of the next one
    // It was called off, but may have left before: whoever taps again waits until it can't arrive any more.
    if (response.Status == RequestProcessStatus::Cancelled)
        co_await DelayRealtime(std::max(begun + LongestDoubt - FrameLoop::Current().RealTime(), Seconds()), player);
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
    if (!IsRefusal(meaning) || _currencyService->hardCurrencyProperty().Value() >= price)
        co_return SlotPurchaseResult::Failed;
    auto result = _promotionTrigger ? SlotPurchaseResult::None : SlotPurchaseResult::TooLittle;
    if (_promotionTrigger)
        co_await _promotionTrigger->OnInsufficientCurrencyAsync([&] { result = SlotPurchaseResult::TooLittle; });
    co_return result;
}

void SlotPurchaseService::OpenShop()
{
    if (_screens)
        _screens->OpenStoreScreen(StoreButtonType::Subscriptions, "Slot");
}

} // namespace Code
