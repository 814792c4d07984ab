/*
 * Follows the subscription's remaining seconds and writes them as days and hours, through the base
 * class, which calls SetTimerText only while time is left.
 */
#include "economy/subscriptions/SubscribeTimeView.h"

#include "core/ILocalizationManager.h"
#include "core/StringUtils.h"
#include "economy/ISubscriptionsService.h"
#include "economy/promotions/TimeLeft.h"

namespace Code {

namespace {
const QString DAYS_KEY = "Subscribe.DaysCount";
}

void SubscribeTimeView::Construct(
    ISubscriptionsService& subscriptionsService, ILocalizationManager& localizationManager)
{
    _subscriptionsService = &subscriptionsService;
    _localizationManager = &localizationManager;
}

void SubscribeTimeView::Awake()
{
    _timerDisposable =
        _subscriptionsService->RemainSeconds().Watch([this](double seconds) { OnRemainSeconds(seconds); });
}

void SubscribeTimeView::SetTimerText(Seconds time)
{
    // In milliseconds, like left. 1,047,845 seconds are 1,047,845,000 ms: 12 whole days, and a
    // rest of 11,045,000 ms, which is 03:04:05.
    constexpr qint64 day = 86'400'000;
    const auto left = qint64(time / 1ms);
    const auto days = QString::number(left / day);
    _timeText->SetText(
        Format(_localizationManager->GetLocalizedValueWithoutAsync(DAYS_KEY), {days}) + " " + FormatHours(left % day));
}

} // namespace Code
