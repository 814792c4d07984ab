/*
 * Feeds one of the two countdowns into a text and tells QML when it stands at zero.
 */
#include "economy/promotions/gold_rush/GoldRushTimeView.h"

#include "economy/promotions/TimeLeft.h"
#include "economy/promotions/gold_rush/GoldRushService.h"

namespace Code {

void GoldRushTimeView::Awake()
{
    // The choice is made once, so isPremium has to be set before Awake.
    const auto& seconds = _isPremium ? _goldRushService->RemainSecondsPremium() : _goldRushService->RemainSeconds();
    _timerDisposable = seconds.Watch([this](double left) { SetTimerText(Seconds(left)); });
}

void GoldRushTimeView::SetTimerText(Seconds time)
{
    // 93270 seconds are 93270000 milliseconds and show as "25:54:30".
    _timeText->SetText(FormatHours(qint64(time / 1ms)));
    _hasStopped = time <= 0s;
    emit hasStoppedChanged();
}

} // namespace Code
