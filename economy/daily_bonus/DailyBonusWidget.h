#pragma once

#include "economy/daily_bonus/DailyBonusCurrencyAnimator.h"
#include "economy/daily_bonus/DailyRewardScrollController.h"
#include "platform/Countdown.h"
#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

#include <QVariant>

namespace Code {

class ServerClock;

// The calendar of gifts, with today's in the middle. They are on the balance already: who takes them sees the counters
// run up. They count as seen once the player has taken them or closed the calendar, not when the game does.
class DailyBonusWidget : public PopupWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(DailyBonusWidgetBehaviour)
    Q_PROPERTY(Code::DailyRewardScrollController* _scroll MEMBER _scroll)
    Q_PROPERTY(int day MEMBER _day NOTIFY shown)
    Q_PROPERTY(bool hasPremium MEMBER _hasPremium NOTIFY shown)
    Q_PROPERTY(bool isClaimed MEMBER _isClaimed NOTIFY shown)
    Q_PROPERTY(bool isFreeClaimed MEMBER _isFreeClaimed NOTIFY shown)
    // What taking brings; once all is taken, what the day has brought. Icon and amount of each currency, as in the
    // days.
    Q_PROPERTY(QVariantList total MEMBER _total NOTIFY shown)
    Q_PROPERTY(QVariantList freeDays MEMBER _freeDays NOTIFY shown)
    Q_PROPERTY(QVariantList premiumDays MEMBER _premiumDays NOTIFY shown)
    Q_PROPERTY(QString untilNextDay MEMBER _untilNextDayText NOTIFY untilNextDayChanged)
public:
    struct Factory : UIFactory<DailyBonusWidget>
    {
    };
    Event<> OnTaken;
    // Who has no subscription wants the subscriber's gift.
    Event<> OnPremiumClaimed;

    void Construct(DailyBonusCurrencyAnimator& counters, ServerClock& clock);
    void Initialize(const DailyRewardStatusModel& model);
    // What the player hasn't taken yet runs up on the counters in the end.
    void SetNew(bool isNew, bool isPremiumNew);
    // Whether the player has a subscription, and today's gift of it.
    void SetPremium(bool hasPremium, bool isCredited);
    bool IsTaken() const { return _isTaken; }

    Q_INVOKABLE void claim();
    Q_INVOKABLE void leave();
    Q_INVOKABLE void claimPremium() { OnPremiumClaimed(); }
    void Close() override;

signals:
    void shown();
    void untilNextDayChanged();

protected:
    void OnDestroy() override;

private:
    void CountToNextDay();
    bool Take();
    Task<> ShowClaimedAndClose();

    DailyBonusCurrencyAnimator* _counters = nullptr;
    ServerClock* _clock = nullptr;
    DailyRewardScrollController* _scroll = nullptr;
    DailyRewardEntryModel _today;
    int _day = 0;
    bool _hasPremium = false;
    bool _isClaimed = false;
    bool _isFreeClaimed = false;
    bool _isTaken = false;
    QVariantList _total, _freeDays, _premiumDays;
    QString _untilNextDayText;
    std::optional<DailyReward> _leftOut; // of the counters, until it closes
    Subscription _seconds, _corrections;
    Countdown _untilNextDay;
};

} // namespace Code
