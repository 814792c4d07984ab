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

// Leads readers past slides that offer things which the story doesn't have any more. When none of them is left, the
// slide offers nothing, and a tap leads where its first free thing did. The same happens when the free one is gone and
// the reader can't pay for any other.
class LostThings
{
public:
    void Construct(const OpenStory& open, const IInGamePurchasesService& purchases, const ICurrencyService& balances,
        const StatsService& stats, const IRelationController& relations);

    // The slide offers things, and the list of the story's things hasn't come yet.
    bool AreAwaited(const SlideModel& slide) const;
    Task<> UntilThere(std::stop_token stop) const;

    // The slide as the reader gets it: as it is, or without its things. As long as the list of things hasn't come, none
    // counts as lost, unless `isTooLate` says that nobody waits for it any more.
    Shared<SlideModel> LeadPast(Shared<SlideModel> slide, bool isTooLate = false) const;
    // Ends when the slide has something to offer after all: the reader may have come into money.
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
