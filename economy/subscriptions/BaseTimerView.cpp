/*
 * Hides the timer and empties its text at zero or below, and otherwise leaves the wording to
 * SetTimerText.
 */
#include "economy/subscriptions/BaseTimerView.h"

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

} // namespace Code
