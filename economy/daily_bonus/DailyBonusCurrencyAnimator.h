#pragma once

#include "economy/daily_bonus/DailyBonusRecords.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Routine.h"
#include "platform/Task.h"

namespace Code {

class ICurrencyDisplayService;
class ICurrencyService;

// A gift is on the balance before the player takes it. Until then the counters leave it out, whatever else comes or
// goes; then they run up.
class DailyBonusCurrencyAnimator : public IInitializable
{
public:
    void Construct(ICurrencyService& balances, ICurrencyDisplayService& counters);
    void Initialize() override;

    // Leaves this gift out from now on, instead of the one before.
    void LeaveOut(const DailyReward& gift);
    // Lets the counters run up, a moment later.
    void GiveBack();

private:
    void Show();
    Task<> GiveBackLater(std::stop_token stop);

    ICurrencyService* _balances = nullptr;
    ICurrencyDisplayService* _counters = nullptr;
    DailyReward _gift;
    Subscriptions _changes;
    Routine _givingBack;
};

} // namespace Code
