#pragma once

#include "economy/promotions/Promotion.h"

#include <memory>

namespace Code {

class ChaptersModelsStorage;
class ISlotsProgress;

class PromotionFactory
{
public:
    static constexpr int PURCHASE_AVAILABLE_FROM_CHAPTER = 2;

    void Construct(ISlotsProgress& slotsService, const ChaptersModelsStorage& chapters)
    {
        _slotsService = &slotsService;
        _chapters = &chapters;
    }

    static bool IsOffer(const QString& productId);
    // Its time doesn't run yet. None for an offer that this game doesn't know.
    std::shared_ptr<Promotion> CreatePromotion(const PromotionDto& record) const;
    // What the player can do about it now. It may change when they read on.
    PromotionActivity GetPromotionActivity(const Promotion& promotion) const;

    // Whether it can't be bought at all: its story has fewer chapters than must be read for it, or isn't in the
    // catalogue.
    bool IsOutOfReach(const Promotion& promotion) const;

private:
    ISlotsProgress* _slotsService = nullptr;
    const ChaptersModelsStorage* _chapters = nullptr;
};

} // namespace Code
