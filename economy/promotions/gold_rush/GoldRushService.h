#pragma once

#include "economy/promotions/IGoldRushService.h"
#include "economy/promotions/gold_rush/GoldRushStoryWidget.h"
#include "platform/Container.h"
#include "platform/Countdown.h"
#include "platform/Json.h"
#include "ui/popups/IInfoPopupWidget.h"

namespace Code {

class AppActivityController;
class IAppServerService;
class ILocalizationManager;
class IPopupBuilderService;
class IRequestService;
class ISubscriptionsService;

struct GoldRushResponseData
{
    static constexpr std::array Needed{"golden_rush|golden_rush_premium"};

    bool golden_rush = false;         // for everybody
    bool golden_rush_premium = false; // for subscribers
    double golden_rush_timer = 0;     // seconds that are left
    double golden_rush_timer_premium = 0;
    bool disable_promocodes = false;
};
BOOST_DESCRIBE_STRUCT(GoldRushResponseData, (),
    (golden_rush, golden_rush_premium, golden_rush_timer, golden_rush_timer_premium, disable_promocodes))

// Knows of the rush what the server last said. A countdown that is over switches nothing off: the server is asked. Only
// when it is silent and somebody wants to buy, the countdown counts.
class GoldRushService : public IGoldRushService, public IInitializable
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService,
        IPopupBuilderService& popupBuilder, ISubscriptionsService& subscriptionsService,
        AppActivityController& appActivityController, GoldRushStoryWidget::Factory& storyWidgetFactory,
        ILocalizationManager& localizationManager);
    void Initialize() override;

    const Observable<double>& RemainSeconds() const { return _remainSeconds; }
    const Observable<double>& RemainSecondsPremium() const { return _remainSecondsPremium; }
    bool IsBaseGoldRushAvailable() const { return _last && _last->golden_rush; }
    bool IsPremiumGoldRushAvailable() const { return _last && _last->golden_rush_premium; }
    // The same, unless its time is over and the server hasn't said yet whether it goes on.
    bool IsBaseGoldRushRunning() const;
    bool IsPremiumGoldRushRunning() const;
    // Whether it is for this player, as they are now.
    bool IsGoldRushAvailableNow() const;

    bool IsPromoCodesEnabled() const override { return _last && !_last->disable_promocodes; }
    bool IsGoldRushCanBeOpened() const override;
    Task<> CheckGoldenRushStatus(std::stop_token stop) override;
    Task<GoldRush> CheckGoldenRushStatusFromStory(std::stop_token stop) override;
    Task<bool> IsNoneEnding(std::stop_token stop) override;
    Task<> WaitForExplanation() override { return _explanation.value_or(Finished()); }
    Task<> CheckGoldenRushStatusAndCreateMessagePopup() override;

private:
    // Whether it lasts long enough for something that is taken now.
    bool IsGoldRushLongEnough() const;
    Task<bool> Ask();
    // For whoever waits for the answer: false when it takes too long.
    Task<bool> IsHeard(std::stop_token stop);
    Task<> Fetch(std::stop_token overtaken);
    void Apply(const GoldRushResponseData& state);
    Task<> AskAtTheEnd();
    void BelieveClocks();
    Task<> TellAfterSubscribing();
    Task<> Explain();

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    AppActivityController* _appActivityController = nullptr;
    GoldRushStoryWidget::Factory* _storyWidgetFactory = nullptr;
    ILocalizationManager* _localizationManager = nullptr;

    std::optional<GoldRushResponseData> _last;
    Observable<double> _remainSeconds, _remainSecondsPremium;
    std::optional<Task<>> _explanation;
    Subscriptions _subscriptions;
    Countdown _countdown, _countdownPremium;
    TaskSource<bool> _answer; // whether there is one; for all who wait
    Routine _asking;
};

} // namespace Code
