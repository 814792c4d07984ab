#include "menu/bars/BottomBarView.h"

#include "features/mail/IMailService.h"

namespace Code {

void BottomBarView::Start()
{
    if (!_mailService)
        return;
    UpdateMailStatus();
    for (const auto* event : {&_mailService->LattersInitializedEvent, &_mailService->LattersCheckedEvent})
        _subscriptions += event->Subscribe([this] { UpdateMailStatus(); });
}

void BottomBarView::SetPlaces(Place current, QList<int> open)
{
    _current = current;
    _openPlaces = std::move(open);
    emit placesChanged();
}

bool BottomBarView::HasMail() const
{
    return _mailService && _mailService->HasUnreadLetters();
}

} // namespace Code
