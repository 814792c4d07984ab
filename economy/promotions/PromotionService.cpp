/*
 * Keeps the offers that the server listed last, and tells Changed when the list is replaced or one
 * is taken out. Readings are numbered as they begin, so that an answer overtaken by a later one,
 * or meant for the previous player, is dropped. An offer whose time runs out is removed and starts
 * a new reading. Lookups go through GetActivePromotions, which hides what is out of reach.
 */
#include "economy/promotions/PromotionService.h"

#include "economy/promotions/PromotionFactory.h"
#include "economy/purchases/SoldOnce.h"
#include "platform/SettledWithin.h"
#include "platform/StopAfter.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr auto Who = "PromotionService";
constexpr auto GET_OFFERS = "user/get_offers";
constexpr Seconds Patience = 10s;

} // namespace

void PromotionService::Construct(
    IAppServerService& appServerService, IRequestService& requestService, PromotionFactory& factory)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
    _promotionFactory = &factory;
}

void PromotionService::BeginPlayer()
{
    _lastReading = ++_begunReadings; // what is still on its way was meant for somebody else
    _isKnown = false;
    RefreshPromotions({});
}

bool PromotionService::IsOffer(const QString& productId) const
{
    return PromotionFactory::IsOffer(productId);
}

PromotionService::Promotions PromotionService::GetActivePromotions() const
{
    auto promotions = _promotions;
    // Filtered at each call and not on arrival, because the answer changes when the catalogue is
    // read or the player reads on.
    std::erase_if(promotions, [this](const auto& promotion) { return _promotionFactory->IsOutOfReach(*promotion); });
    return promotions;
}

std::shared_ptr<const Promotion> PromotionService::Find(const QString& id) const
{
    const auto promotions = GetActivePromotions();
    const auto found = std::ranges::find(promotions, id, [](const auto& promotion) { return promotion->Id; });
    return found == promotions.end() ? nullptr : *found;
}

std::shared_ptr<const Promotion> PromotionService::Find(PromotionType type) const
{
    const auto promotions = GetActivePromotions();
    const auto found = std::ranges::find(promotions, type, [](const auto& promotion) { return promotion->Type; });
    return found == promotions.end() ? nullptr : *found;
}

Task<> PromotionService::RefreshPromotionsAsync()
{
    const int reading = ++_begunReadings;
    const auto records = co_await FetchPromotionsAsync();
    // Say readings 4 and 5 are under way: if 5 is answered first, _lastReading is 5 and 4 is
    // dropped, as 4 < 5. If 5 fails, 4 still counts.
    if (!records || reading < _lastReading) // a later one was quicker
        co_return;
    _lastReading = reading;
    _isKnown = true;
    RefreshPromotions(*records);
}

Task<bool> PromotionService::IsOverByNow(QString productId)
{
    if (!IsOffer(productId))
        co_return false;
    // Without an answer in time IsOver judges by the list at hand, so an offer that is still in it
    // doesn't count as over.
    co_await SettledWithin(PatienceOfBuyer, RefreshPromotionsAsync());
    co_return IsOver(productId);
}

Task<> PromotionService::RefreshAfterPurchase(QString productId)
{
    // The number that the reading below will take. If _lastReading has reached it afterwards, this
    // reading or a later one was answered, or another player began, and the list stands.
    const int reading = _begunReadings + 1;
    co_await RefreshPromotionsAsync();
    if (_lastReading >= reading || !Find(productId))
        co_return;
    // The list is no longer the server's word: IsOver says false until the next answer, and
    // LoadForMenu asks again. Set before Remove, which tells the listeners.
    _isKnown = false;
    Remove(productId);
}

Task<std::optional<std::vector<PromotionDto>>> PromotionService::FetchPromotionsAsync()
{
    auto request = RequestData::Get(_appServerService->GetBackendURL() + GET_OFFERS);
    request.IsResendAfterError = false;
    request.IsPatient = true;
    request.Source = StopAfter(Patience);
    auto answer = co_await _requestService->Ask<std::vector<PromotionDto>>(std::move(request));
    co_return std::move(answer.Record);
}

void PromotionService::RefreshPromotions(const std::vector<PromotionDto>& records)
{
    _promotions.clear();
    for (const auto& record : records) {
        const auto promotion = _promotionFactory->CreatePromotion(record);
        if (!promotion || record.timer <= 0 || Find(promotion->Id))
            continue;
        promotion->Timer.Start(record.timer, [this, id = promotion->Id] { Expire(id); });
        _promotions.push_back(promotion);
    }
    // Told even if the same offers are listed again, since the promotions and their timers are new
    // objects.
    Changed.TellAll(Who);
}

// The server decides whether it comes back.
void PromotionService::Expire(const QString& id)
{
    Remove(id);
    Forget(RefreshPromotionsAsync());
}

void PromotionService::Remove(const QString& id)
{
    std::erase_if(_promotions, [&](const auto& promotion) { return promotion->Id == id; });
    Changed.TellAll(Who);
}

} // namespace Code
