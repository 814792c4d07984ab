#include "economy/subscriptions/BaseTimerView.h"

#include <QTime>

namespace Code {

void BaseTimerView::OnRemainSeconds(double remainSeconds)
{
    const bool isRunning = remainSeconds > 0;
    SetActive(isRunning);
    if (isRunning)
        SetTimerText(Seconds(remainSeconds));
    else
        _timeText->SetText("");
}

QString BaseTimerView::HoursMinutesSeconds(Seconds time)
{
    return QTime::fromMSecsSinceStartOfDay(int(qint64(time / 1ms) % 86'400'000)).toString("hh:mm:ss");
}

} // namespace Code
