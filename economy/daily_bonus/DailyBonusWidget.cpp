/*
 * Fills the gift calendar for one day and settles with the currency counters when it goes.
 * Initialize has to come first, as SetNew works on today's gift from it, and SetPremium on what
 * SetNew left out. Taking, by claim or leave, happens once; Close then goes by whether it did to
 * decide how the counters get their amounts back.
 */
#include "economy/daily_bonus/DailyBonusWidget.h"

#include "economy/NewDay.h"
#include "economy/promotions/TimeLeft.h"
#include "server/ServerClock.h"

namespace Code {

namespace {

constexpr Seconds ClaimedIsSeen = 3s;

QVariantList Shown(const DailyReward& reward)
{
    QVariantList shown;
    const auto add = [&](const char* icon, int amount) {
        if (amount != 0)
            shown << QVariantMap{{"icon", icon}, {"amount", amount}};
    };
    add("donut", reward.Donut);
    add("star", reward.Star);
    add("coffee", reward.Coffee);
    return shown;
}

// Each day's list is wrapped in a QVariant because streaming a bare list into another would join
// their items, and the days could no longer be told apart.
QVariantList Row(const std::vector<DailyRewardEntryModel>& days, DailyReward DailyRewardEntryModel::* reward)
{
    QVariantList row;
    for (const auto& day : days)
        row << QVariant(Shown(day.*reward)); // a list of lists
    return row;
}

} // namespace

void DailyBonusWidget::Construct(DailyBonusCurrencyAnimator& counters, ServerClock& clock)
{
    _counters = &counters;
    _clock = &clock;
}

void DailyBonusWidget::Initialize(const DailyRewardStatusModel& model)
{
    _today = model.Today();
    _day = model.Day;
    _freeDays = Row(model.Days, &DailyRewardEntryModel::Free);
    _premiumDays = Row(model.Days, &DailyRewardEntryModel::Premium);
    // Days count from 1 and scroll positions from 0: day 5 stands at 4.
    _scroll->Init(model.Day - 1, int(model.Days.size()));
    _seconds = _untilNextDay.Left().Watch([this](qint64 left) {
        _untilNextDayText = FormatHours(left);
        emit untilNextDayChanged();
    });
    _corrections = _clock->Corrected.Subscribe([this] { CountToNextDay(); });
    CountToNextDay();
}

void DailyBonusWidget::CountToNextDay()
{
    const auto now = _clock->Now();
    _untilNextDay.Start(now.msecsTo(NextReset(now)));
}

void DailyBonusWidget::SetNew(bool isNew, bool isPremiumNew)
{
    _isFreeClaimed = !isNew;
    _isClaimed = !isNew && !isPremiumNew;
    _leftOut = _today.New(isNew, isPremiumNew);
    _counters->LeaveOut(*_leftOut);
    emit shown();
}

void DailyBonusWidget::SetPremium(bool hasPremium, bool isCredited)
{
    _hasPremium = hasPremium;
    // Until all is claimed this needs the amount from SetNew, so it must not run before SetNew or
    // after Close.
    _total = Shown(_isClaimed ? _today.New(true, isCredited) : *_leftOut);
    emit shown();
}

bool DailyBonusWidget::Take()
{
    // The flag is up before OnTaken runs, so a second tap, or leave during the delay after claim,
    // does nothing.
    if (std::exchange(_isTaken, true))
        return false;
    OnTaken();
    return true;
}

void DailyBonusWidget::claim()
{
    if (!Take())
        return;
    _isClaimed = _isFreeClaimed = true;
    emit shown();
    Forget(ShowClaimedAndClose());
}

Task<> DailyBonusWidget::ShowClaimedAndClose()
{
    co_await Delay(ClaimedIsSeen);
    Close();
}

// Nothing is lost by it: the gift counts as taken too.
void DailyBonusWidget::leave()
{
    if (Take())
        Close();
}

void DailyBonusWidget::Close()
{
    // Emptying _leftOut first means that neither a second Close nor OnDestroy touches the counters
    // again.
    if (std::exchange(_leftOut, std::nullopt))
        _isTaken ? _counters->GiveBack() : _counters->LeaveOut({});
    PopupWidget::Close();
}

void DailyBonusWidget::OnDestroy()
{
    if (_leftOut)
        _counters->LeaveOut({});
}

} // namespace Code
