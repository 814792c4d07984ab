#pragma once

#include "platform/Task.h"

#include <QString>

#include <boost/describe.hpp>

#include <stdexcept>

namespace Code {

BOOST_DEFINE_ENUM_CLASS(RuStorePurchaseStatus, INVOICE_CREATED, CANCELLED, PROCESSING, REJECTED, EXPIRED, PAID,
    CONFIRMED, REFUNDING, REFUNDED, REVERSED)

struct RuStoreProduct
{
    QString Id;
    QString AmountLabel; // "199.00 ₽"
    QString Currency;
};

struct RuStorePurchase
{
    QString PurchaseId;
    QString ProductId;
    RuStorePurchaseStatus Status = RuStorePurchaseStatus::INVOICE_CREATED;
};

struct RuStoreError : std::runtime_error
{
    RuStoreError(QString name, QString description)
        : std::runtime_error((name + ' ' + description).toStdString()), Name(std::move(name)),
          Description(std::move(description))
    {
    }
    QString Name, Description;
};
struct RuStoreNetworkError : RuStoreError
{
    using RuStoreError::RuStoreError;
    QString Code, Id;
};
// The player has left the sheet. Money may have moved all the same: the purchase tells, if there is one.
struct RuStorePurchaseCancelled : RuStoreError
{
    using RuStoreError::RuStoreError;
    QString PurchaseId;
};

// RuStore's payment client, as far as the game uses it. Every call may throw a RuStoreError.
class IRuStorePay
{
public:
    struct Availability
    {
        bool IsAvailable = false;
        QString Cause;
    };

    virtual ~IRuStorePay() = default;
    virtual Task<Availability> GetPurchaseAvailability() = 0;
    virtual Task<std::vector<RuStoreProduct>> GetProducts(std::vector<QString> ids) = 0;
    // Shows the player RuStore's own sheet.
    virtual Task<RuStorePurchase> PurchaseOneStep(QString productId, QString appUserId, QString developerPayload) = 0;
    virtual Task<RuStorePurchase> GetPurchase(QString purchaseId) = 0;
};

} // namespace Code
