#include "economy/daily_bonus/DailyBonusService.h"

#include "core/AppSettingsConfig.h"
#include "economy/ICurrencyService.h"
#include "economy/ISubscriptionsService.h"
#include "economy/ITimersService.h"
#include "economy/IsInMenu.h"
#include "economy/NewDay.h"
#include "economy/SendQuietly.h"
#include "economy/daily_bonus/DailyBonusSaver.h"
#include "platform/SettledWithin.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IAuthService.h"
#include "server/IRequestService.h"
#include "server/ServerClock.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/WidgetQueueService.h"

namespace Code {

namespace {

const QString DAILY_REWARD_URL = "user/everyday_reward";
constexpr Seconds Patience = 10s;
constexpr Seconds PatienceBefore = 3s; // with what has to be known before the calendar is asked for
constexpr Seconds Midnight = 30s;      // before it, whoever asks may be given the next day's gift

} // namespace

void DailyBonusService::Construct(IAppServerService& appServerService, IRequestService& requestService,
    IAccountService& accountService, IAuthService& authService, ITimersService& timersService,
    ICurrencyService& balances, ISubscriptionsService& subscriptionsService, WidgetQueueService& widgetQueueService,
    DailyBonusWidget::Factory& dailyBonusWidgetFactory, SimpleLoadingScreenContainer::Factory& loadingScreenFactory,
    IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popupBuilder,
    DailyBonusSaver& dailyBonusSaver, DailyBonusCurrencyAnimator& counters, IScenes& scenes, ServerClock& clock,
    const AppSettingsConfig& config)
{
    _appServerService = &appServerService;
    _requestService = &requestService;
    _accountService = &accountService;
    _authService = &authService;
    _timersService = &timersService;
    _balances = &balances;
    _subscriptionsService = &subscriptionsService;
    _widgetQueueService = &widgetQueueService;
    _dailyBonusWidgetFactory = &dailyBonusWidgetFactory;
    _loadingScreenFactory = &loadingScreenFactory;
    _mainMenuScreensManager = &mainMenuScreensManager;
    _popupBuilder = &popupBuilder;
    _dailyBonusSaver = &dailyBonusSaver;
    _counters = &counters;
    _scenes = &scenes;
    _clock = &clock;
    _config = &config;
}

void DailyBonusService::Initialize()
{
    _subscriptions += _subscriptionsService->SubscriptionPurchased.Subscribe([this] { Forget(GreetSubscriber()); });
    _subscriptions += _subscriptionsService->LoadDataCompleted.Subscribe([this](bool) {
        _subscriptionToldOn = _clock->Now().date();
        FollowSubscription();
    });
    for (const auto* state : {&_subscriptionsService->SubscriptionStatus(), &_subscriptionsService->IsTold()})
        _subscriptions += state->Watch([this](bool) { FollowSubscription(); });
    _subscriptions += _widgetQueueService->Ended.Subscribe([this] {
        if (_waiting)
            _counters->LeaveOut({});
    });
}

void DailyBonusService::BeginPlayer()
{
    std::exchange(_player, {}).request_stop();
    _asking.reset();
    _waiting.reset();
    _subscriptionToldOn = {};
    _counters->LeaveOut({});
}

Task<> DailyBonusService::Greet()
{
    const auto model = co_await Ask();
    const bool isYesterdaysOpen = _widget && _shown.Day != model.Day;
    if (!ShouldShowWidget(model)) {
        if (isYesterdaysOpen) // today's was taken on another device
            _widget->Close();
        co_return;
    }
    if (_widget && !_widget->IsTaken() && !isYesterdaysOpen) {
        _shown = model;
        co_return ShowNews();
    }
    _waiting = model;
    if (_widget) // yesterday's, or taken before there was more
        _widget->Close();
    LeaveOutWaiting();
    _widgetQueueService->EnqueueAndRun<DailyBonusWidget>(
        [this] { return Finished(ShowWaiting()); }, WidgetQueuePriority::BonusPopupPriority);
}

// A question that is on its way may have left before the server knew of the subscription.
Task<> DailyBonusService::GreetSubscriber()
{
    if (_asking && !_asking->IsDone()) {
        const auto asking = *_asking;
        co_await Settled(asking);
        if (!asking.IsFailed() && IsPremiumCredited(asking.Result()))
            co_return;
    }
    co_await Greet();
}

Task<DailyRewardStatusModel> DailyBonusService::Ask()
{
    if (!_asking || _asking->IsDone())
        _asking = CreateStatusModelAsync();
    return *_asking;
}

// Only the server's timer tells: after a gift it runs until the next one. It has to be read before the calendar, since
// asking for that takes the gift. A guest has no timer, and testers choose the day.
Task<DailyBonusService::Given> DailyBonusService::FindGiven()
{
    if (_dailyBonusSaver->GetOffset() != 0)
        co_return Given::Nowhere;
    const auto timer = co_await ReadTimer();
    const qint64 left = timer && !timer->available ? timer->nextAction.value_or(0) : 0;
    const bool isGiven = left > Midnight / 1ms;
    const auto now = _clock->Now();
    const auto dayBegan =
        isGiven ? now.addMSecs(left - qint64(Midnight / 1ms)).addDays(-1) : now.date().startOfDay(Qt::UTC);
    const bool hasAsked = _dailyBonusSaver->HasExpectedSince(dayBegan);
    if (isGiven)
        co_return hasAsked ? Given::Here : Given::Elsewhere;
    _dailyBonusSaver->ExpectGift();
    co_return hasAsked && !timer ? Given::Here : Given::Nowhere;
}

Task<std::optional<TimerData>> DailyBonusService::ReadTimer()
{
    if (_authService->GetAuthStatus() == AuthStatus::Guest)
        co_return std::nullopt;
    const auto timer = _timersService->GetTimerStatus(TimerType::Daily);
    co_await SettledWithin(PatienceBefore, timer, Life());
    co_return timer.IsDone() && !timer.IsFailed() ? timer.Result() : std::nullopt;
}

DailyReward DailyBonusService::Balances() const
{
    return {_balances->hardCurrencyProperty(), _balances->trophyCurrencyProperty(), _balances->softCurrencyProperty()};
}

// Each question brings what hasn't been given yet. Who subscribes later in the day gets the subscriber's gift by
// another question, maybe of another device: then only the balance tells whether it was this one.
Task<DailyRewardStatusModel> DailyBonusService::CreateStatusModelAsync()
{
    const auto given = co_await FindGiven();
    const bool isPremiumOurs = given == Given::Nowhere || _dailyBonusSaver->IsPremiumExpected();
    if (!isPremiumOurs)
        co_await SettledWithin(PatienceBefore, _accountService->UpdateOldAccount(), Life());
    const auto before = Balances();
    _dailyBonusSaver->ExpectPremium(true); // the answer may get lost
    auto request = RequestData::Get(_appServerService->GetBackendURL() + DAILY_REWARD_URL);
    if (_config->EnableCheatsPanel)
        request.Url += "/" + QString::number(_dailyBonusSaver->GetOffset());
    request.IsChange = true; // to ask is to be given the gift
    request.Source = Life();
    const auto answer = co_await AskQuietly<EverydayRewardResponseDto>(*_requestService, request);
    if (!answer) // the player has left, or the log tells of the refusal
        throw Cancelled();
    if (answer->day < 1 || answer->day > int(answer->days.size()))
        throw std::runtime_error("The calendar has no gift for today.");

    DailyRewardStatusModel model{.GivenAt = _clock->Now(),
        .Day = answer->day,
        .IsPremiumCredited = answer->days[size_t(answer->day - 1)].premium_taken};
    for (const auto& day : answer->days)
        model.Days.push_back({
            .Free = {day.donuts.value_or(0), day.star.value_or(0), day.coffee.value_or(0)},
            .Premium = {day.donuts_premium.value_or(0), day.star_premium.value_or(0), day.coffee_premium.value_or(0)},
        });
    if (!model.IsPremiumCredited && _subscriptionToldOn != model.GivenAt.date() && _config->EnableSubscription)
        co_await SettledWithin(Patience, _subscriptionsService->LoadDataAndCheckStoreAsync(false, true, Life()));
    if (given == Given::Elsewhere && IsNew(model))
        _dailyBonusSaver->SaveTakenDay(model.Day, false, model.GivenAt);
    if (ShouldShowWidget(model)) // else nothing has been given since the account was read
        co_await _accountService->UpdateAccount();
    model.HasBroughtPremium = isPremiumOurs || Balances().Holds(before + model.Today().Premium);
    _dailyBonusSaver->ExpectPremium(IsPremiumNew(model));
    if (!model.HasBroughtPremium && IsPremiumCredited(model) && !IsNew(model)) // another device has told of it
        SaveTaken(model);
    co_return model;
}

void DailyBonusService::SaveTaken(const DailyRewardStatusModel& model)
{
    _dailyBonusSaver->SaveTakenDay(model.Day, IsPremiumCredited(model), model.GivenAt);
}

bool DailyBonusService::ShouldShowWidget(const DailyRewardStatusModel& model) const
{
    return _dailyBonusSaver->IsForcedShowingWidget() || IsNew(model) || IsPremiumNew(model);
}

bool DailyBonusService::IsNew(const DailyRewardStatusModel& model) const
{
    return _dailyBonusSaver->IsNewDay(model.Day);
}
bool DailyBonusService::IsPremiumNew(const DailyRewardStatusModel& model) const
{
    return model.HasBroughtPremium && IsPremiumCredited(model) && (IsNew(model) || !_dailyBonusSaver->HasPremium());
}
// Where the server says nothing of it, the subscription tells, as read on the same day: yesterday's may have ended.
bool DailyBonusService::IsPremiumCredited(const DailyRewardStatusModel& model) const
{
    return model.IsPremiumCredited.value_or(
        _subscriptionToldOn == model.GivenAt.date() && _subscriptionsService->IsSubscriptionActive());
}

void DailyBonusService::LeaveOutWaiting()
{
    if (_waiting && IsInMenu(*_scenes))
        _counters->LeaveOut(_waiting->Today().New(IsNew(*_waiting), IsPremiumNew(*_waiting)));
}

// Called when it is the gift's turn among the greetings. That may be on the next day, which has a gift of its own: then
// this one isn't shown.
Ref<DailyBonusWidget> DailyBonusService::ShowWaiting()
{
    const auto model = std::exchange(_waiting, std::nullopt);
    if (model && NextReset(model->GivenAt) > _clock->Now() && ShouldShowWidget(*model))
        return &Show(*model);
    if (model)
        _counters->LeaveOut({});
    return nullptr;
}

DailyBonusWidget& DailyBonusService::Show(const DailyRewardStatusModel& model)
{
    _waiting.reset();
    _shown = model;
    auto& widget = _dailyBonusWidgetFactory->Create();
    _widget = &widget;
    widget.Initialize(model);
    _widgetEvents.EndAll();
    _widgetEvents += widget.OnTaken.Subscribe([this] { SaveTaken(_shown); });
    _widgetEvents += widget.OnPremiumClaimed.Subscribe([this] { OpenStore(); });
    ShowNews();
    return widget;
}

void DailyBonusService::FollowSubscription()
{
    LeaveOutWaiting();
    ShowNews();
}

void DailyBonusService::ShowNews()
{
    if (!_widget || _widget->IsTaken())
        return;
    const bool isKnown = _subscriptionsService->RemainSeconds() >= 0, isCredited = IsPremiumCredited(_shown);
    _widget->SetNew(IsNew(_shown), IsPremiumNew(_shown));
    _widget->SetPremium(isKnown ? _subscriptionsService->IsSubscriptionActive() : isCredited, isCredited);
}

void DailyBonusService::OpenStore()
{
    if (!_mainMenuScreensManager->CanOpen(ScreenName::Store) || !_subscriptionsService->IsOnSale()) {
        Forget(
            NewSimpleErrorOkPopup(*_popupBuilder, "Profile.PopUp.Header", "Profile.PopUp.Text", "GameUpdateWidget.Ok")
                .CreateAndShow());
        return;
    }
    _widget->leave();
    _mainMenuScreensManager->OpenStoreScreen(StoreButtonType::Subscriptions, "MainMenu");
}

Task<> DailyBonusService::CreateModelAndShowDailyBonusWidgetFromProfile()
{
    if (_widget)
        co_return;
    const auto asking = Ask();
    {
        const OverlayCover cover(*_loadingScreenFactory);
        co_await SettledWithin(Patience, asking, Life());
    }
    if (_widget) // it has greeted meanwhile
        co_return;
    if (asking.IsDone() && !asking.IsFailed()) {
        Show(asking.Result());
        co_return;
    }
    co_await NewSimpleErrorOkPopup(*_popupBuilder, "ChoiceWidget.Oops", "DailyBonusWidget.Failed",
        "GameUpdateWidget.Ok", "CreateModelAndShowDailyBonusWidgetFromProfile")
        .CreateAndShow();
}

} // namespace Code
