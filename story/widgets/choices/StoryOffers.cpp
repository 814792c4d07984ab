/*
 * Carries the taking of an answer or item from the tap to the payment's result. Take refuses a tap
 * while the screen is held, then hands Pay the price and a step that does the choosing. Pay holds
 * the screen, checks a gold rush with the server, runs the step and sees that the player is told
 * of a failure; Take writes the record after success. ShowPrices sets the shared state, IsGoldRush
 * and _areFullPrices, and payments read the former to decide whether to try for free. Construct
 * must come before Initialize.
 */
#include "story/widgets/choices/StoryOffers.h"

#include "core/StringUtils.h"
#include "economy/FailedPayments.h"
#include "economy/IInGamePurchasesService.h"
#include "economy/ISubscriptionsService.h"
#include "economy/promotions/IGoldRushService.h"
#include "platform/FrameLoop.h"
#include "platform/LifeOf.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StatInfo.h"
#include "story/screen/IStoryScreen.h"
#include "story/screen/SlideTexts.h"
#include "story/widgets/choices/ChoiceRecords.h"
#include "story/widgets/choices/StoryStore.h"
#include "ui/kit/Theme.h"
#include "ui/loading/SimpleLoadingScreen.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

void StoryOffers::Construct(IStoryScreen& screen, ChapterSteps& steps, ChoiceRecords& records, const OpenStory& open,
    IInGamePurchasesService& inGamePurchasesService, FailedPayments& failedPayments, StoryStore& store,
    const StatsService& stats, const IRelationController& relations, const SlideTexts& texts,
    const ILocalizationManager& localization, IGoldRushService* goldRushService,
    ISubscriptionsService* subscriptionsService)
{
    _screen = &screen;
    _steps = &steps;
    _records = &records;
    _open = &open;
    _inGamePurchasesService = &inGamePurchasesService;
    _failedPayments = &failedPayments;
    _store = &store;
    _stats = &stats;
    _relations = &relations;
    _texts = &texts;
    _localization = &localization;
    _goldRushService = goldRushService;
    _subscriptionsService = subscriptionsService;
}

void StoryOffers::Initialize()
{
    // Works IsGoldRush out anew, but keeps full prices that the player was already told of.
    if (_goldRushService)
        _rushes += _goldRushService->OnStatusChanged.Subscribe([this] { ShowPrices(_areFullPrices); });
    // A subscription that becomes active lifts the full prices; one that lapses leaves them as
    // they are.
    if (_subscriptionsService)
        _rushes += _subscriptionsService->SubscriptionStatus().Watch(
            [this](bool isActive) { ShowPrices(_areFullPrices && !isActive); });
}

void StoryOffers::Begin(const SlideModel& slide)
{
    // If full prices were set on slide 12, Begin for 12 keeps them and Begin for 13 clears them;
    // coming back to 12 afterwards starts without them.
    const bool isSame = std::exchange(_slideId, slide.id) == slide.id;
    ShowPrices(_areFullPrices && isSame);
}

void StoryOffers::ShowPrices(bool areFull)
{
    _areFullPrices = areFull;
    // Without a gold rush service this is false, so a payment that starts as a rush can rely on
    // the service being there.
    IsGoldRush = !areFull && _goldRushService && _goldRushService->IsGoldRushCanBeOpened();
}

// Whoever pays with points sees them fall before the page turns.
Task<Payment> StoryOffers::Take(Shared<SlideModel> slide, ChoiceModel choice)
{
    constexpr Seconds timeToSee = 1s;
    // Must precede Pay, which holds the screen itself.
    ThrowIfHeld();
    // Settled before paying, since the payment may change the answer; both the rush check and the
    // record need the state from before.
    const bool isSold = choice.price.value_or(0) != 0 &&
                        !_inGamePurchasesService->IsChoicePurchased(_open->currentStoryId(), choice.id);
    const auto payment = co_await Pay({choice.currencyType, choice.price.value_or(0), choice.characterId},
        IsGoldRushFor(choice.currencyType, isSold),
        [this, choice](bool isRush) { return _steps->Choose(choice, isRush); });
    if (payment.Result != PaymentResult::Owned)
        co_return payment;
    _records->Note(*slide, choice, isSold);
    // An answer that was already owned passes without the wait. Pay's own hold ended when it
    // returned, so the wait takes a new one.
    if (payment.IsPaidNow && choice.currencyType == PriceKind::Stat) {
        const auto hold = _screen->Hold();
        const LoadingCover cover(_screen->InGameLoadingScreen());
        co_await Delay(timeToSee, LifeOf(*this));
    }
    co_return payment;
}

Task<Payment> StoryOffers::Take(ItemChoiceModel item, QString name)
{
    ThrowIfHeld();
    // An item's price is a plain number, so 0 alone means free. The rest follows the answer's
    // path, without the wait for points to be seen.
    const bool isSold =
        item.Price != 0 && !_inGamePurchasesService->IsItemChoicePurchased(_open->currentStoryId(), item.Id);
    const auto payment = co_await Pay({item.CurrencyType, item.Price, item.StatId},
        IsGoldRushFor(item.CurrencyType, isSold), [this, item](bool isRush) { return _steps->Choose(item, isRush); });
    if (payment.Result != PaymentResult::Owned)
        co_return payment;
    _records->Note(item, name, isSold);
    co_return payment;
}

// When something has just opened over the story, the tap was meant for that.
void StoryOffers::ThrowIfHeld() const
{
    if (_screen->IsHeld())
        throw Cancelled();
}

bool StoryOffers::IsGoldRushFor(PriceKind currency, bool isSold) const
{
    return isSold && currency == PriceKind::Donut && IsGoldRush;
}

// Shows the loading sign over the story if the work isn't done at once.
template <class T>
Task<T> StoryOffers::Behind(Task<T> work)
{
    // Declared outside the condition so that the cover lasts until the work is done.
    std::optional<LoadingCover> cover;
    if (!work.IsDone())
        cover.emplace(_screen->InGameLoadingScreen());
    co_return co_await work;
}

Task<Payment> StoryOffers::Pay(Price price, bool isRush, std::function<Task<Payment>(bool)> step)
{
    // Lasts through the explanation too, so that ThrowIfHeld turns away further taps until the
    // player has been told.
    const auto hold = _screen->Hold();
    // Refused goes back without SayWhyNot, because IsStillGoldRush has already told the player.
    if (isRush && !co_await IsStillGoldRush())
        co_return Payment{PaymentResult::Refused};
    auto payment = co_await Behind(step(isRush));
    // A step tried with false may find that the offer is free just now. If no rush is ending, it
    // is run again with true; otherwise Pay starts over as a rush, which asks the server first.
    if (payment.Result == PaymentResult::FreeForNow && _goldRushService) {
        // A gold rush may be ending: that is asked anew, and the player told.
        if (!co_await Behind(_goldRushService->IsNoneEnding(LifeOf(*this))))
            co_return co_await Pay(price, true, std::move(step));
        payment = co_await Behind(step(true));
    }
    // Comes before SayWhyNot, so the explanation doesn't appear over prices that are still struck
    // through.
    if (isRush && payment.Result == PaymentResult::PriceChanged)
        ShowPrices(true);
    if (payment.Result != PaymentResult::Owned)
        co_await SayWhyNot(payment.Result, price);
    co_return payment;
}

// Asks the server whether the gold rush is still on. If not, the player is told, and sees what it really costs.
Task<bool> StoryOffers::IsStillGoldRush()
{
    const auto answer = co_await Behind(_goldRushService->CheckGoldenRushStatusFromStory(LifeOf(*this)));
    if (answer == GoldRush::Off) {
        // Set before the wait, so the full price is already there while the explanation is up.
        ShowPrices(true);
        co_await _goldRushService->WaitForExplanation();
    }
    // Unknown counts as no rush: the player hears that the server wasn't reached, and the step
    // isn't run.
    if (answer == GoldRush::Unknown)
        co_await _failedPayments->Tell(PaymentResult::Unreached);
    co_return answer == GoldRush::On;
}

Task<> StoryOffers::SayWhyNot(PaymentResult result, Price price)
{
    // Missing points get a message with the figures, in place of the general explanation and its
    // way to the store.
    if (result == PaymentResult::TooLittle && price.Currency == PriceKind::Stat)
        return _failedPayments->Tell(ToConstantLocalizedString(LackOfPoints(price)));
    // The life is tested first, so once this object is gone the callback returns true without
    // touching it.
    return _failedPayments->Explain(result,
        [this, price, life = LifeOf(*this)] { return life.stop_requested() || _store->OpenFor(price.Currency); });
}

QString StoryOffers::LackOfPoints(const Price& price) const
{
    const StatInfo stat(price.StatId, price.Amount, *_open, *_stats, *_relations);
    // The hero's name is put in last, over the whole text, so a placeholder inside the stat's name
    // is replaced too. With a price of 5 and 3 points, the figures are passed as 5, then 3.
    return _texts->ReplaceHeroName(Format(_localization->GetLocalizedValueWithoutAsync("ChoiceWidget.Description"),
        {stat.StatModel->GetName(_localization->CurrentLocaleCode()), Theme::figure(stat.Price),
            Theme::figure(stat.CurrentPoints)}));
}

} // namespace Code
