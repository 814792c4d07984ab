#include "economy/NewDay.h"

#include "core/AppActivityController.h"
#include "server/IAccountService.h"
#include "server/ServerClock.h"

namespace Code {

namespace {

constexpr Seconds Inexact = 2s; // who tells the time at the server needn't be who gives the gifts

} // namespace

QDateTime NextReset(const QDateTime& moment)
{
    return moment.toUTC().date().addDays(1).startOfDay(Qt::UTC);
}

void NewDay::Construct(
    std::vector<DailyStep*> steps, AppActivityController& activity, IAccountService& account, ServerClock& clock)
{
    _steps = std::move(steps);
    _activity = &activity;
    _account = &account;
    _clock = &clock;
}

void NewDay::Initialize()
{
    _subscriptions += _activity->PauseEvent.Subscribe([this](bool isPaused) {
        if (!isPaused)
            Look();
    });
    _subscriptions += _clock->Corrected.Subscribe([this] { Look(); });
    Look();
}

void NewDay::Dispose()
{
    _subscriptions.EndAll();
    _untilTomorrow.Stop();
}

void NewDay::Look()
{
    const auto now = _clock->Now().addMSecs(-qint64(Inexact / 1ms));
    _untilTomorrow.Start(now.msecsTo(NextReset(now)), [this] { Look(); });
    const auto before = std::exchange(_today, now.date());
    if (!before.isValid() || before == _today || _account->GetUId().isEmpty())
        return;
    for (const auto* step : _steps)
        Forget(step->Begin());
}

} // namespace Code
