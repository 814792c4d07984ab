#include "economy/NewDay.h"

#include "core/AppActivityController.h"
#include "server/IAccountService.h"

namespace Code {

namespace {

constexpr Seconds WrongClock = 10s; // by so much the device may be ahead of the server

} // namespace

void NewDay::Construct(std::vector<DailyStep*> steps, AppActivityController& activity, IAccountService& account)
{
    _steps = std::move(steps);
    _activity = &activity;
    _account = &account;
}

void NewDay::Initialize()
{
    _returns = _activity->PauseEvent.Subscribe([this](bool isPaused) {
        if (!isPaused)
            Look();
    });
    Look();
}

void NewDay::Dispose()
{
    _returns.End();
    _untilTomorrow.Stop();
}

void NewDay::Look()
{
    const auto now = FrameLoop::Current().Now().toUTC().addMSecs(-qint64(WrongClock / 1ms));
    _untilTomorrow.Start(now.msecsTo(now.date().addDays(1).startOfDay(Qt::UTC)), [this] { Look(); });
    const auto before = std::exchange(_today, now.date());
    if (!before.isValid() || before == _today || _account->GetUId().isEmpty())
        return;
    for (const auto* step : _steps)
        Forget(step->Begin());
}

} // namespace Code
