#include "economy/daily_bonus/DailyBonusWidget.h"

#include "economy/daily_bonus/DailyBonusSaver.h"
#include "economy/promotions/TimeLeft.h"

namespace Code {

namespace {

constexpr Seconds ResetZoneOffset = 3h;
constexpr Seconds ResetHour = 3h;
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

QVariantList Row(const std::vector<DailyRewardEntryModel>& days, DailyReward DailyRewardEntryModel::* reward)
{
    QVariantList row;
    for (const auto& day : days)
        row << QVariant(Shown(day.*reward)); // a list of lists
    return row;
}

} // namespace

QDateTime NextReset(const QDateTime& moment)
{
    const auto local = moment.toUTC().addMSecs(ResetZoneOffset / 1ms);
    auto reset = QDateTime(local.date(), QTime(0, 0), Qt::UTC).addMSecs(ResetHour / 1ms);
    if (local >= reset)
        reset = reset.addDays(1);
    return reset.addMSecs(-qint64(ResetZoneOffset / 1ms));
}

void DailyBonusWidget::Construct(DailyBonusCurrencyAnimator& counters, DailyBonusSaver& saver)
{
    _counters = &counters;
    _saver = &saver;
}

void DailyBonusWidget::Initialize(const DailyRewardStatusModel& model, bool isNew, bool isPremiumNew)
{
    _today = model.Today();
    _day = model.Day;
    _isClaimed = _saver->IsClaimed();
    _isFreeClaimed = _isClaimed || (isPremiumNew && !isNew);
    _freeDays = Row(model.Days, &DailyRewardEntryModel::Free);
    _premiumDays = Row(model.Days, &DailyRewardEntryModel::Premium);
    _scroll->Init(model.Day - 1, int(model.Days.size()));
    emit shown();

    _leftOut = _today.New(isNew, isPremiumNew);
    _counters->LeaveOut(*_leftOut);
    _seconds = _untilNextDay.Left().Watch([this](qint64 left) {
        _untilNextDayText = FormatHours(left);
        emit untilNextDayChanged();
    });
    const auto now = FrameLoop::Current().Now();
    _untilNextDay.Start(now.msecsTo(NextReset(now)), [this] { OnExpired(); });
}

void DailyBonusWidget::AddPremium()
{
    if (!_leftOut)
        return;
    _leftOut = *_leftOut + _today.Premium;
    _counters->LeaveOut(*_leftOut);
}

void DailyBonusWidget::SetPremium(bool hasPremium, bool isCredited)
{
    _hasPremium = hasPremium;
    _isClaimed = _saver->IsClaimed();
    _total = Shown(isCredited ? _today.Free + _today.Premium : _today.Free);
    emit shown();
}

void DailyBonusWidget::claim()
{
    if (std::exchange(_isClosing, true))
        return;
    _saver->RecordClaim();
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
    if (std::exchange(_isClosing, true))
        return;
    _saver->RecordClaim();
    Close();
}

void DailyBonusWidget::Close()
{
    if (std::exchange(_leftOut, std::nullopt))
        _counters->GiveBack();
    PopupWidget::Close();
}

void DailyBonusWidget::OnDestroy()
{
    if (_leftOut)
        _counters->LeaveOut({});
}

} // namespace Code
