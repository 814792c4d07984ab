#pragma once

#include "platform/Container.h"
#include "platform/Countdown.h"

namespace Code {

class AppActivityController;
class IAccountService;
class ICurrencyService;
class ITimersService;

// Counts down to the next cup of coffee. The server's timer is the authority: it is read again whenever the coffee
// changes, when the game comes back from the background, and after each refill.
class SoftCurrencyService : public IInitializable, public IDisposable
{
public:
    void Construct(ITimersService& timersService, IAccountService& accountService, ICurrencyService& currencyService,
        AppActivityController& appActivityController);
    void Initialize() override;
    void Dispose() override;

    // At each load of the main menu. Before the first one nothing is read.
    void Init();
    // 0 when no refill is awaited.
    const Observable<qint64>& RemainMilliSeconds() const { return _countdown.Left(); }

private:
    void InitDataTimerCoffee();
    Task<> InitDataTimerCoffeeAsync();
    Task<bool> ReadServerTimer();
    Task<> OnTimerFinished();

    ITimersService* _timersService = nullptr;
    IAccountService* _accountService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    AppActivityController* _appActivityController = nullptr;
    Subscriptions _subscriptions;
    Countdown _countdown;
    std::stop_source _life, _nextTry;
    bool _isCheckingTimerStatus = false;
    bool _isInitialized = false;
};

} // namespace Code
