#pragma once

#include "economy/purchases/yookassa/YookassaRecords.h"
#include "platform/Task.h"

namespace Code {

// Payments on the provider's own page. Nothing when there is no answer that can be read.
class IYookassaService
{
public:
    virtual ~IYookassaService() = default;
    virtual Task<std::optional<Yookassa::PaymentDto>> CreatePayment(
        QString email, float value, QString description) = 0;
    virtual Task<std::optional<Yookassa::PaymentDto>> GetPaymentById(QString paymentId) = 0;
};

} // namespace Code
