#pragma once

#include "economy/daily_bonus/DailyBonusWidget.h"
#include "economy/daily_bonus/IDailyBonusService.h"
#include "save/IPlayerMemory.h"
#include "ui/loading/SimpleLoadingScreen.h"

namespace Code {

class DailyBonusSaver;
class IAccountService;
class IAppServerService;
class IAuthService;
class ICurrencyService;
class IMainMenuScreensManager;
class IPopupBuilderService;
class IRequestService;
class IScenes;
class ISubscriptionsService;
class ITimersService;
class ServerClock;
class WidgetQueueService;
struct AppSettingsConfig;
struct TimerData;

class DailyBonusService : public IDailyBonusService, public IPlayerMemory, public IInitializable
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService,
        IAccountService& accountService, IAuthService& authService, ITimersService& timersService,
        ICurrencyService& balances, ISubscriptionsService& subscriptionsService, WidgetQueueService& widgetQueueService,
        DailyBonusWidget::Factory& dailyBonusWidgetFactory, SimpleLoadingScreenContainer::Factory& loadingScreenFactory,
        IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popupBuilder,
        DailyBonusSaver& dailyBonusSaver, DailyBonusCurrencyAnimator& counters, IScenes& scenes, ServerClock& clock,
        const AppSettingsConfig& config);
    void Initialize() override;
    void BeginPlayer() override;

    // Fetches today's gifts. What the player hasn't taken of them greets in the menu, also when the answer comes late.
    Task<> Greet();
    Task<> CreateModelAndShowDailyBonusWidgetFromProfile() override;

    std::stop_token Life() const { return _player.get_token(); }

private:
    // Where today's gift has been given already.
    enum class Given
    {
        Nowhere,
        Here,
        Elsewhere
    };

    Task<> GreetSubscriber();
    Task<DailyRewardStatusModel> CreateStatusModelAsync();
    Task<DailyRewardStatusModel> Ask();
    Task<Given> FindGiven();
    Task<std::optional<TimerData>> ReadTimer();
    DailyReward Balances() const;
    bool ShouldShowWidget(const DailyRewardStatusModel& model) const;
    // Whether the player hasn't taken the gift yet, and the subscriber's.
    bool IsNew(const DailyRewardStatusModel& model) const;
    bool IsPremiumNew(const DailyRewardStatusModel& model) const;
    bool IsPremiumCredited(const DailyRewardStatusModel& model) const;
    // Leaves the gift that waits for its turn out of the counters: others may greet before it.
    void LeaveOutWaiting();
    Ref<DailyBonusWidget> ShowWaiting();
    DailyBonusWidget& Show(const DailyRewardStatusModel& model);
    // Brings the open calendar up to date.
    void ShowNews();
    // The server may tell of the subscription later than of the gifts.
    void FollowSubscription();
    void SaveTaken(const DailyRewardStatusModel& model);
    void OpenStore();

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IAccountService* _accountService = nullptr;
    IAuthService* _authService = nullptr;
    ITimersService* _timersService = nullptr;
    ICurrencyService* _balances = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    WidgetQueueService* _widgetQueueService = nullptr;
    DailyBonusWidget::Factory* _dailyBonusWidgetFactory = nullptr;
    SimpleLoadingScreenContainer::Factory* _loadingScreenFactory = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    DailyBonusSaver* _dailyBonusSaver = nullptr;
    DailyBonusCurrencyAnimator* _counters = nullptr;
    IScenes* _scenes = nullptr;
    ServerClock* _clock = nullptr;
    const AppSettingsConfig* _config = nullptr;

    std::optional<Task<DailyRewardStatusModel>> _asking;
    std::optional<DailyRewardStatusModel> _waiting; // in the queue of greetings
    DailyRewardStatusModel _shown;
    QDate _subscriptionToldOn;
    Ref<DailyBonusWidget> _widget;
    Subscriptions _subscriptions, _widgetEvents;
    std::stop_source _player;
};

} // namespace Code
