#include "economy/subscriptions/SubscribeTimeView.h"

#include "core/ILocalizationManager.h"
#include "core/StringUtils.h"
#include "economy/ISubscriptionsService.h"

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
    const auto days = QString::number(qint64(time.count()) / 86'400);
    _timeText->SetText(Format(_localizationManager->GetLocalizedValueWithoutAsync(DAYS_KEY), {days}) + " " +
                       HoursMinutesSeconds(time));
}

} // namespace Code
