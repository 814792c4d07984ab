/*
 * Keeps the bar's properties in step with mail and the wheel by emitting change signals, upon
 * which QML reads HasMail and DoesWheelCall again. Either service may be null, and its mark then
 * stays off.
 */
#include "menu/bars/BottomBarView.h"

#include "features/mail/IMailService.h"
#include "ui/parts/BlinkView.h"

namespace Code {

void BottomBarView::Start()
{
    if (_wheel)
        _subscriptions += _wheel->OnNotificationChanged.Subscribe([this](bool) { emit wheelChanged(); });
    if (!_mailService)
        return;
    UpdateMailStatus();
    for (const auto* event : {&_mailService->LattersInitializedEvent, &_mailService->LattersCheckedEvent})
        _subscriptions += event->Subscribe([this] { UpdateMailStatus(); });
}

void BottomBarView::SetPlaces(Place current, QList<int> open)
{
    // Both values are stored before the one signal that announces them.
    _current = current;
    _openPlaces = std::move(open);
    emit placesChanged();
}

bool BottomBarView::HasMail() const
{
    return _mailService && _mailService->HasUnreadLetters();
}

bool BottomBarView::DoesWheelCall() const
{
    return _wheel && _wheel->IsNotificationEnabled();
}

} // namespace Code
