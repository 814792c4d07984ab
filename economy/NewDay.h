#pragma once

#include "platform/Container.h"
#include "platform/Countdown.h"

#include <QDateTime>

namespace Code {

class AppActivityController;
class IAccountService;
class ServerClock;

// What the server gives anew each day: the calendar's gift, a free spin.
struct DailyStep
{
    std::function<Task<>()> Begin{};
};

// All that a feature has to do for it, where it binds its classes:
//
//     BindDailyStep<DailyBonusService>(application, &DailyBonusService::Greet);
template <class Service>
void BindDailyStep(Container& application, Task<> (Service::*begin)())
{
    application.Bind<DailyStep>().From([=](Container& level) {
        auto* service = &level.Get<Service>();
        return std::make_shared<DailyStep>(DailyStep{[=] { return (service->*begin)(); }});
    });
}

// The moment from which the server counts another day: 00:00 UTC.
QDateTime NextReset(const QDateTime& moment);

// The game may have been open since yesterday: it notices that then, or when the player comes back.
class NewDay : public IInitializable, public IDisposable
{
public:
    void Construct(
        std::vector<DailyStep*> steps, AppActivityController& activity, IAccountService& account, ServerClock& clock);
    void Initialize() override;
    void Dispose() override;

private:
    void Look();

    std::vector<DailyStep*> _steps;
    AppActivityController* _activity = nullptr;
    IAccountService* _account = nullptr;
    ServerClock* _clock = nullptr;
    QDate _today;
    Countdown _untilTomorrow;
    Subscriptions _subscriptions;
};

} // namespace Code
