#pragma once

#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class ICurrencyService;
class IInGamePurchasesService;
class IRelationController;
class StatsService;
struct ItemChoiceModel;
struct OpenStory;
struct SlideModel;

// Things that a slide offers and the catalogue doesn't have any more. Where none is left, the slide offers nothing, and
// its first free way leads on. So it does where the free one is gone and the reader can't pay for any other.
class LostThings
{
public:
    void Construct(const OpenStory& open, const IInGamePurchasesService& purchases, const ICurrencyService& balances,
        const StatsService& stats, const IRelationController& relations);

    // Their list may come later than all else.
    bool AreAwaited(const SlideModel& slide) const;
    Task<> UntilThere(std::stop_token stop) const;

    // The slide as it is for the reader now. While their list isn't there nothing is lost, unless it is too late for
    // it.
    Shared<SlideModel> LeadPast(Shared<SlideModel> slide, bool isTooLate = false) const;
    // Whoever was led past it may come into money.
    Task<> UntilOffered(Shared<SlideModel> slide, std::stop_token stop) const;

private:
    bool IsOffered(const SlideModel& slide) const;
    bool IsThere(const ItemChoiceModel& choice) const;
    bool CanPay(const ItemChoiceModel& choice) const;

    const OpenStory* _open = nullptr;
    const IInGamePurchasesService* _purchases = nullptr;
    const ICurrencyService* _balances = nullptr;
    const StatsService* _stats = nullptr;
    const IRelationController* _relations = nullptr;
};

} // namespace Code
