#pragma once

#include "platform/Behaviour.h"
#include "platform/Countdown.h"

namespace Code {

class AdRewards;
class AdShows;
class AppActivityController;
class IAccountService;
class IAdsProviderService;
class IPopupBuilderService;
class ITimersService;
struct TimerData;

// The menu's advertisement: what it pays, how many of today's were watched, and when the next one comes.
class RewardedAdView : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(RewardedAdViewBehaviour)
    Q_PROPERTY(bool hasAds READ HasAds NOTIFY changed) // this build can show some at all
    Q_PROPERTY(bool interactable READ IsInteractable NOTIFY changed)
    Q_PROPERTY(int bonus MEMBER _bonus NOTIFY changed)
    Q_PROPERTY(int viewed MEMBER _viewed NOTIFY changed)
    Q_PROPERTY(int maxAmount MEMBER _maxAmount NOTIFY changed) // 0: no number makes sense
    Q_PROPERTY(QString timeLeft READ TimeLeft NOTIFY changed)  // until the next one; empty when it is there
public:
    void Construct(AdShows& shows, AdRewards& rewards, IAdsProviderService& adsProviderService,
        ITimersService& timersService, IAccountService& accounts, IPopupBuilderService& popupBuilderService,
        AppActivityController& activity);

    Q_INVOKABLE void PlayAds();
    Event<> OnFailedShowAd;

signals:
    void changed();

protected:
    void Awake() override;

private:
    bool HasAds() const;
    bool IsInteractable() const { return _isAvailable && !_isPlaying; }
    QString TimeLeft() const;

    Task<> PlayAdsAsync();
    // Asks how many advertisements are left today. False when the server doesn't say.
    Task<bool> CheckButtonStatus();
    void ShowStatus();
    Task<> OnTimerFinished();
    // The same for a player who has tapped. False, too, when the answer takes long.
    Task<bool> IsToldInTime();
    Task<> TellAllWatched();
    Task<> CreateUnavailableAdsPopup();

    AdShows* _shows = nullptr;
    AdRewards* _rewards = nullptr;
    IAdsProviderService* _adsProviderService = nullptr;
    ITimersService* _timersService = nullptr;
    IAccountService* _accounts = nullptr;
    IPopupBuilderService* _popupBuilderService = nullptr;
    AppActivityController* _activity = nullptr;

    int _bonus = 0, _viewed = 0, _maxAmount = 0;
    bool _isAvailable = false, _isPlaying = false;
    Subscriptions _subscriptions;
    Countdown _countdown;
};

} // namespace Code
