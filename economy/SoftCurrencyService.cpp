#include "economy/SoftCurrencyService.h"

#include "core/AppActivityController.h"
#include "economy/ICurrencyService.h"
#include "economy/ITimersService.h"
#include "server/IAccountService.h"

namespace Code {

namespace {
constexpr Seconds PauseAfterFailure = 30s;
}

void SoftCurrencyService::Construct(ITimersService& timersService, IAccountService& accountService,
    ICurrencyService& currencyService, AppActivityController& appActivityController)
{
    _timersService = &timersService;
    _accountService = &accountService;
    _currencyService = &currencyService;
    _appActivityController = &appActivityController;
}

void SoftCurrencyService::Initialize()
{
    const auto startAnew = [this] {
        _countdown.Stop();
        InitDataTimerCoffee();
    };
    _subscriptions += _appActivityController->PauseEvent.Subscribe([=, this](bool isPaused) {
        if (_isInitialized)
            isPaused ? _countdown.Stop() : startAnew();
    });
    _subscriptions += _currencyService->softCurrencyProperty().Watch([=, this](int) {
        if (_isInitialized)
            startAnew();
    });
}

void SoftCurrencyService::Dispose()
{
    _subscriptions.EndAll();
    _countdown.Stop();
    _nextTry.request_stop();
    _life.request_stop();
}

void SoftCurrencyService::Init()
{
    _countdown.Start(0);
    InitDataTimerCoffee();
    _isInitialized = true;
}

void SoftCurrencyService::InitDataTimerCoffee()
{
    if (_isCheckingTimerStatus)
        return;
    std::exchange(_nextTry, {}).request_stop();
    Forget(InitDataTimerCoffeeAsync());
}

Task<> SoftCurrencyService::InitDataTimerCoffeeAsync()
{
    const auto nextTry = _nextTry.get_token();
    while (!co_await ReadServerTimer())
        co_await Delay(PauseAfterFailure, nextTry);
}

Task<bool> SoftCurrencyService::ReadServerTimer()
{
    _isCheckingTimerStatus = true;
    const auto done = qScopeGuard([this] { _isCheckingTimerStatus = false; });
    while (!_accountService->isHasJwtProperty())
        co_await Delay(1s, _life.get_token());
    const auto timer = co_await _timersService->GetTimerStatus(TimerType::Coffee);
    if (timer)
        _countdown.Start(timer->nextAction.value_or(0), [this] { Forget(OnTimerFinished()); });
    co_return timer.has_value();
}

Task<> SoftCurrencyService::OnTimerFinished()
{
    co_await OrLogged(_accountService->UpdateAccount());
    InitDataTimerCoffee();
}

} // namespace Code
