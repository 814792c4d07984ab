#include "economy/daily_bonus/DailyBonusService.h"

#include "core/AppSettingsConfig.h"
#include "economy/ISubscriptionsService.h"
#include "economy/ITimersService.h"
#include "economy/SendQuietly.h"
#include "economy/daily_bonus/DailyBonusSaver.h"
#include "platform/Scenes.h"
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
constexpr Seconds TimerPatience = 3s;
constexpr Seconds Midnight = 30s; // before it, whoever asks may be given the next day's gift

} // namespace

void DailyBonusService::Construct(IAppServerService& appServerService, IRequestService& requestService,
    IAccountService& accountService, IAuthService& authService, ITimersService& timersService,
    ISubscriptionsService& subscriptionsService, WidgetQueueService& widgetQueueService,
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
    _subscriptions += _subscriptionsService->SubscriptionPurchased.Subscribe([this] { Forget(Greet()); });
    for (const auto* state : {&_subscriptionsService->SubscriptionStatus(), &_subscriptionsService->IsTold()})
        _subscriptions += state->Watch([this](bool) { LeaveOutWaiting(); });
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
    _counters->LeaveOut({});
}

Task<> DailyBonusService::Greet()
{
    const auto model = co_await Ask();
    if (!ShouldShowWidget(model))
        co_return;
    if (_widget && !_widget->IsTaken() && _shown.Day == model.Day) {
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

Task<DailyRewardStatusModel> DailyBonusService::Ask()
{
    if (!_asking || _asking->IsDone())
        _asking = CreateStatusModelAsync();
    return *_asking;
}

// Whether today's gift was taken on another device. Only the server's timer tells: after a gift it runs until the next
// one. It has to be read before the calendar, since asking for that takes the gift. A guest has no timer, and testers
// choose the day.
Task<bool> DailyBonusService::IsTakenElsewhere()
{
    if (_authService->GetAuthStatus() == AuthStatus::Guest || _dailyBonusSaver->GetOffset() != 0)
        co_return false;
    const auto timer = _timersService->GetTimerStatus(TimerType::Daily);
    co_await SettledWithin(TimerPatience, timer, Life());
    const auto status = timer.IsDone() && !timer.IsFailed() ? timer.Result() : std::nullopt;
    const qint64 left = status && !status->available ? status->nextAction.value_or(0) : 0;
    if (left > Midnight / 1ms) {
        const auto dayBegan = _clock->Now().addMSecs(left).addDays(-1);
        co_return !_dailyBonusSaver->HasExpectedSince(dayBegan.addMSecs(-qint64(Midnight / 1ms)));
    }
    _dailyBonusSaver->ExpectGift();
    co_return false;
}

Task<DailyRewardStatusModel> DailyBonusService::CreateStatusModelAsync()
{
    const bool isTakenElsewhere = co_await IsTakenElsewhere();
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
    if (_subscriptionsService->IsSubscriptionActive() && model.IsPremiumCredited != true)
        model.IsPremiumCredited = _subscriptionsService->IsTold() ? std::optional(true) : std::nullopt;
    for (const auto& day : answer->days)
        model.Days.push_back({
            .Free = {day.donuts.value_or(0), day.star.value_or(0), day.coffee.value_or(0)},
            .Premium = {day.donuts_premium.value_or(0), day.star_premium.value_or(0), day.coffee_premium.value_or(0)},
        });
    if (isTakenElsewhere && IsNew(model))
        SaveTaken(model);
    if (ShouldShowWidget(model)) // else nothing has been given since the account was read
        co_await _accountService->UpdateAccount();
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
    return IsPremiumCredited(model) && (IsNew(model) || !_dailyBonusSaver->HasPremium());
}
// The server may tell of the subscription later than of the gifts, and one that the device remembers may have ended.
bool DailyBonusService::IsPremiumCredited(const DailyRewardStatusModel& model) const
{
    return model.IsPremiumCredited.value_or(
        _subscriptionsService->IsTold() && _subscriptionsService->IsSubscriptionActive());
}

void DailyBonusService::LeaveOutWaiting()
{
    if (_waiting && _scenes->CurrentPath() == "Scenes/MainMenuScene")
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
    for (const auto* state : {&_subscriptionsService->SubscriptionStatus(), &_subscriptionsService->IsTold()})
        _widgetEvents += state->Watch([this](bool) { ShowNews(); });
    return widget;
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
