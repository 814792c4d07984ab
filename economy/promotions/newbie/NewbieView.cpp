#include "economy/promotions/newbie/NewbieView.h"

#include "economy/promotions/TimeLeft.h"
#include "economy/promotions/newbie/NewbiePackageService.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

void NewbieView::Awake()
{
    _changes += _newbiePackageService->Status().Watch([this](NewbiePackageStatus) { emit changed(); });
    _changes += _newbiePackageService->RemainMilliSeconds().Watch([this](qint64) { emit changed(); });
    _changes += _returns->WhenSeenAgain(*this, [this] { _newbiePackageService->LoadData(); });
}

bool NewbieView::IsShown() const
{
    return _newbiePackageService->Status() != NewbiePackageStatus::NotOffered;
}

bool NewbieView::IsExpired() const
{
    return _newbiePackageService->Status() == NewbiePackageStatus::Expired;
}

QString NewbieView::Time() const
{
    return FormatHours(_newbiePackageService->RemainMilliSeconds());
}

} // namespace Code
