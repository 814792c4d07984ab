#include "economy/SoftCurrencyService.h"

#include "core/AppActivityController.h"
#include "economy/ICurrencyService.h"
#include "economy/ITimersService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "server/IAccountService.h"

namespace Code {

namespace {
constexpr qint64 MillisecondsPeriod = 1000;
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
        StopTimer();
        InitDataTimerCoffee();
    };
    _subscriptions += _appActivityController->PauseEvent.Subscribe([=, this](bool isPaused) {
        if (_isInitialized)
            isPaused ? StopTimer() : startAnew();
    });
    _subscriptions += _currencyService->softCurrencyProperty().Watch([=, this](int) {
        if (_isInitialized)
            startAnew();
    });
}

void SoftCurrencyService::Dispose()
{
    _subscriptions.EndAll();
    StopTimer();
    _nextTry.request_stop();
    _life.request_stop();
}

void SoftCurrencyService::Init()
{
    StopTimer();
    _remainMilliSeconds = 0;
    InitDataTimerCoffee();
    _isInitialized = true;
}

void SoftCurrencyService::InitDataTimerCoffee()
{
    if (_isCheckingTimerStatus)
        return;
    std::exchange(_nextTry, {}).request_stop();
    Forget(InitDataTimerCoffeeAsync(), "SoftCurrencyService");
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
    try {
        const auto timer = co_await _timersService->GetTimerStatus(TimerType::Coffee);
        if (!timer)
            throw std::runtime_error("the server's coffee timer could not be read");
        _remainMilliSeconds = std::max<qint64>(0, timer->nextAction.value_or(0));
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("[SoftCurrencyService] ") + error.what());
        co_return false;
    }
    _remainMilliSeconds > 0 ? StartTimer() : StopTimer();
    co_return true;
}

void SoftCurrencyService::StopTimer()
{
    _timer.request_stop();
}

void SoftCurrencyService::StartTimer()
{
    StopTimer();
    _timer = {};
    Forget(CountDown(_timer.get_token()), "SoftCurrencyService");
}

Task<> SoftCurrencyService::CountDown(std::stop_token stop)
{
    const auto& loop = FrameLoop::Current();
    for (auto tick = loop.Time() + 1s; _remainMilliSeconds > 0; tick += 1s) { // each second counts from the last one
        co_await Delay(tick - loop.Time(), stop);
        _remainMilliSeconds = std::max<qint64>(0, _remainMilliSeconds - MillisecondsPeriod);
    }
    Forget(OnTimerFinished(), "SoftCurrencyService");
}

Task<> SoftCurrencyService::OnTimerFinished()
{
    try {
        co_await _accountService->UpdateAccount();
    } catch (const std::exception& error) {
        Log::Error(QString("[SoftCurrencyService] ") + error.what());
    }
    InitDataTimerCoffee();
}

} // namespace Code
