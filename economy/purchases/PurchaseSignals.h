#pragma once

#include <QString>

#include <boost/describe.hpp>

namespace Code {

BOOST_DEFINE_FIXED_ENUM_CLASS(PurchaseFailureError, int, Unknown, StorePurchasingUnavailable,
    StoreExistingPurchasePending, StoreProductUnavailable, StoreSignatureInvalid, StoreUserCancelled,
    StorePaymentDeclined, StoreDuplicateTransaction, RuStorePaymentCancelled, RuStorePaymentFailure,
    RuStoreInvalidPaymentState, RuStoreConfirmPurchaseFailed)

// The player has paid. In most stores the server has credited the purchase by now, and it is confirmed to the store;
// what is bought through RuStore is credited later.
struct PurchaseSuccessSignal
{
    QString InnerId;
    QString StoreId{};
    QString TransactionId{};
};
// The newcomer's pack was bought in the web shop, or on another device.
struct NewbiePurchaseSuccessFromOnlineSignal
{
};
// Whoever has to be told is told by PurchaseNotices.
struct PurchaseFailedSignal
{
    PurchaseFailureError Error = PurchaseFailureError::Unknown;
    bool IsAnothersInTheWay = false; // another player of this device has an unsettled order of the same product
};
struct StartPurchasingWithoutInitializationSignal
{
    QString Reason;
};
// Paid perhaps, or not: RuStore still works on it.
struct RustorePurchaseProcessingSignal
{
    QString InnerId;
};

} // namespace Code
