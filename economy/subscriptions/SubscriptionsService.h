/*
 * Holds what is known of one player's subscription and offers it as observables, which screens can
 * watch, and as Info for the details. Tasks for the menu, for purchases and for renewal change
 * that state, mostly by way of a reading from the server. The private steps split the work: one
 * asks, others take the answer over, count the time down and remember what has been told.
 * BeginPlayer resets it all when the player changes.
 */
#pragma once

#include "economy/ISubscriptionsService.h"
#include "platform/Container.h"
#include "platform/Countdown.h"
#include "platform/Routine.h"
#include "save/IPlayerMemory.h"

#include <deque>

namespace Code {

class AppActivityController;
class IAccountService;
class IAppServerService;
class IPurchasesService;
class IRequestService;
class PlayerPreferences;
struct AppSettingsConfig;
struct SubscriptionsSettings;

class SubscriptionsService : public ISubscriptionsService,
                             public IPlayerMemory,
                             public IInitializable,
                             public IDisposable
{
public:
    void Construct(IRequestService& requestService, IAppServerService& appServerService,
        IAccountService& accountService, AppActivityController& appActivityController, PlayerPreferences& preferences,
        const AppSettingsConfig& appSettings, const SubscriptionsSettings& settings,
        IPurchasesService* purchasesService);
    void Initialize() override;
    void Dispose() override;
    void BeginPlayer() override;

    const Observable<bool>& SubscriptionStatus() const override { return _subscriptionStatus; }
    // -1 while unknown, 0 without a subscription.
    const Observable<double>& RemainSeconds() const override { return _remainSeconds; }
    // Becomes true with the first server answer taken over since BeginPlayer; a recalled answer
    // leaves it false.
    const Observable<bool>& IsTold() const override { return _isTold; }
    const SubscriptionInfo& Info() const override { return _info; }
    const Observable<bool>& SubscriptionAvailable() const override { return _subscriptionAvailable; }
    // Asks for more than SubscriptionAvailable: no subscription may be active, the store must be
    // within reach unless the web shop sells, and there must be a plan for it.
    bool IsOnSale() const override;

    // With isWaitActiveResponse it repeats until the subscription is active, so stop has to come
    // at some time. isWarm leaves out the pause before the first question.
    Task<> LoadDataAndCheckStoreAsync(bool isWaitActiveResponse, bool isWarm, std::stop_token stop) override;
    // Returns at once; the reading waits its turn in the queue.
    void LoadDataAndCheckStore(bool isWaitActiveResponse) override;
    Task<RequestProcessStatus> CancelYookassaSubscription() override;
    Task<RequestProcessStatus> UncancelYookassaSubscription() override;
    // Lasts until the next answer, whose free_image overwrites it.
    void SetFreeOutfitValue() override { _info.IsAvailableFreeOutfit = false; }

    // Reads whether a subscription may be offered to this player, then whether they have one.
    Task<> LoadForMenu();
    // False for a product that is no subscription, without asking the server.
    Task<bool> IsBoughtMeanwhile(QString innerProductId);
    // Without a product something may have been bought in the web shop, or nothing.
    Task<> RefreshAfterPurchase(QString innerProductId);

    // What was begun for a player ends with them.
    std::stop_token Life() const { return _player.get_token(); }

private:
    // What one reading came to. Error means that no answer was had and the state is unchanged, not
    // that there is no subscription.
    enum class SubscriptionStatusOnServer
    {
        Inactive = 0,
        Active = 1,
        Error = 2
    };

    Task<> IdentifyTestUsersAsync(std::stop_token stop);
    Task<SubscriptionStatusOnServer> LoadDataFromServer(std::stop_token stop);
    // For answers from the server alone; Take and Count also serve the recalled one.
    void Apply(const SubscribeServerData& answer);
    void Take(const SubscribeServerData& answer);
    void Count(const SubscribeServerData& answer);
    void Recall();
    void SetOpen(bool isOpen);
    void RememberSubscribed();
    Task<> ProcessQueueAsync();
    Task<> CheckStore();
    Task<RequestProcessStatus> ChangeRenewal(const char* path, bool isProlonged);

    IRequestService* _requestService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IAccountService* _accountService = nullptr;
    AppActivityController* _appActivityController = nullptr;
    PlayerPreferences* _preferences = nullptr;
    const AppSettingsConfig* _appSettings = nullptr;
    const SubscriptionsSettings* _settings = nullptr;
    IPurchasesService* _purchasesService = nullptr;

    Observable<bool> _subscriptionStatus, _subscriptionAvailable, _isTold;
    Observable<double> _remainSeconds{-1};
    SubscriptionInfo _info;
    Seconds _heardOf{};      // when the question left whose answer counts
    bool _isOpen = false;    // its sale, to this player
    // The front one is under way.
    std::deque<bool> _queue; // of readings: whether each waits for a subscription
    Subscriptions _subscriptions;
    // Replaced for each player, so a token from Life() is good for one player only.
    std::stop_source _player;
    Routine _identifying;
    Countdown _countdown;
};

} // namespace Code
