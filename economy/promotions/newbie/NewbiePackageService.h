#pragma once

#include "economy/promotions/newbie/NewbieWidget.h"
#include "platform/Countdown.h"
#include "save/IPlayerMemory.h"

namespace Code {

class AppActivityController;
class IAccountService;
class IAppServerService;
class IPurchasesService;
class IRequestService;
class IScenes;
class ITimersService;
class PlayerPreferences;
class SignalBus;
class WidgetQueueService;

enum class NewbiePackageStatus
{
    NotOffered, // not known yet, bought, or long over
    Offered,
    Expired // before the player's eyes
};

// The newcomer's pack: offered once, while a timer of the server's runs.
class NewbiePackageService : public IPlayerMemory, public IInitializable, public IDisposable
{
public:
    void Construct(SignalBus& signalBus, IAppServerService& appServerService, IRequestService& requestService,
        ITimersService& timersService, IAccountService& accountService, AppActivityController& activity,
        PlayerPreferences& preferences, NewbieWidget::Factory& widgets, WidgetQueueService& widgetQueue,
        IScenes& scenes, IPurchasesService* purchases = nullptr);
    void Initialize() override;
    void Dispose() override;
    void BeginPlayer() override;

    const Observable<NewbiePackageStatus>& Status() const { return _status; }
    const Observable<qint64>& RemainMilliSeconds() const { return _countdown.Left(); }
    // As this device knows, maybe before the server does.
    bool CheckPackagePurchased() const;

    // Asks the server how long the offer still runs. Without an answer everything stays as it was.
    void LoadData();
    // Asks the server first.
    Task<bool> IsOver(QString innerProductId);
    // Without a product something may have been bought in the web shop, or nothing. Nobody has to wait for it.
    Task<> RefreshAfterPurchase(QString innerProductId);

private:
    Task<> ReadServerTimer(std::stop_token stop);
    void Apply(qint64 milliseconds);
    void EndOffer();
    // Again after each start, until the server's timer is over.
    void TellServerThatNotNew();
    Task<> OnCreateNewbieWidgetAsync(std::stop_token stop);
    NewbieWidget* CreateNewbieWidget();

    SignalBus* _signalBus = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    ITimersService* _timersService = nullptr;
    IAccountService* _accountService = nullptr;
    AppActivityController* _activity = nullptr;
    PlayerPreferences* _preferences = nullptr;
    NewbieWidget::Factory* _widgets = nullptr;
    WidgetQueueService* _widgetQueue = nullptr;
    IScenes* _scenes = nullptr;
    IPurchasesService* _purchases = nullptr;

    Observable<NewbiePackageStatus> _status;
    bool _isPaymentProcessed = false; // by RuStore: whoever has perhaps paid isn't offered it again in this run
    bool _hasGreeted = false;         // once a run is enough
    bool _isReadingDue = false;
    Seconds _toldAt{}; // of WorldTime
    std::optional<Task<>> _reading;
    std::optional<Task<>> _telling;
    Ref<NewbieWidget> _newbieWidget;
    Subscriptions _subscriptions;
    std::stop_source _player; // stops when they leave
    Countdown _countdown;
};

} // namespace Code
