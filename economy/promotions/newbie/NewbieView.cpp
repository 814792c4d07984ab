#include "economy/promotions/newbie/NewbieView.h"

#include "economy/promotions/TimeLeft.h"
#include "economy/promotions/newbie/NewbiePackageService.h"
#include "economy/purchases/IPurchasesService.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

void NewbieView::Awake()
{
    _changes += _newbiePackageService->Status().Watch([this](NewbiePackageStatus status) {
        if (status != NewbiePackageStatus::NotOffered)
            _isExpired = status == NewbiePackageStatus::Expired;
        emit changed();
    });
    _changes += _newbiePackageService->RemainMilliSeconds().Watch([this](qint64) { emit changed(); });
    _changes += _returns->WhenSeenAgain(*this, [this] { _newbiePackageService->LoadData(); });
}

// Whether it has a place in the store is settled when its tab is opened. Until it is opened again nothing there moves,
// as a thumb may be on its way.
void NewbieView::OnEnable()
{
    _isShown = _newbiePackageService->Status() != NewbiePackageStatus::NotOffered &&
               !_purchases->PurchaseInitializationStatus().IsStoreAway();
    emit changed();
}

bool NewbieView::IsOver() const
{
    return _newbiePackageService->Status() != NewbiePackageStatus::Offered;
}

QString NewbieView::Time() const
{
    return FormatHours(_newbiePackageService->RemainMilliSeconds());
}

} // namespace Code
