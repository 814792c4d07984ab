#pragma once

#include "economy/promotions/IOffers.h"
#include "economy/promotions/Promotion.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "save/IPlayerMemory.h"

#include <memory>

namespace Code {

class IAppServerService;
class IRequestService;
class PromotionFactory;

// The offers that the player has now, each with the time that it is still there.
class PromotionService : public IOffers, public IPlayerMemory, public IDisposable
{
public:
    using Promotions = std::vector<std::shared_ptr<const Promotion>>;

    void Construct(IAppServerService& appServerService, IRequestService& requestService, PromotionFactory& factory);
    void BeginPlayer() override;
    void Dispose() override { _promotions.clear(); }

    bool IsOffer(const QString& productId) const override;
    bool IsOver(const QString& productId) const override { return _isKnown && !Find(productId); }
    bool IsKnown() const { return _isKnown; }

    // The same, but asks the server first.
    Task<bool> IsOverByNow(QString productId);

    // There is a new list, or the time of an offer is over. Whoever holds an old one has to look for its successor.
    Event<> Changed;

    Promotions GetActivePromotions() const;
    // None when it is over.
    std::shared_ptr<const Promotion> Find(const QString& id) const;
    std::shared_ptr<const Promotion> Find(PromotionType type) const;

    // Asks the server, for ten seconds at most. Without an answer the offers stay, each for its time.
    Task<> RefreshPromotionsAsync();
    // Reads the offers anew. Without an answer the one that was bought is over: it is sold again only when the server
    // lists it again.
    Task<> RefreshAfterPurchase(QString productId);

private:
    Task<std::optional<std::vector<PromotionDto>>> FetchPromotionsAsync();
    void RefreshPromotions(const std::vector<PromotionDto>& records);
    void Expire(const QString& id);
    void Remove(const QString& id);

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    PromotionFactory* _promotionFactory = nullptr;

    Promotions _promotions;
    bool _isKnown = false; // the server has given its list: if that is empty, there are no offers
    int _begunReadings = 0;
    int _lastReading = 0; // whose answer the list is
};

} // namespace Code
