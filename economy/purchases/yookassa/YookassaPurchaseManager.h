#pragma once

#include "economy/purchases/yookassa/IYookassaService.h"
#include "platform/Event.h"

namespace Code {

// Takes one payment from its making to its end.
class YookassaPurchaseManager
{
public:
    void Construct(IYookassaService& yookassaService) { _yookassaService = &yookassaService; }

    Event<const QString&> PaymentGenerated; // the page on which the buyer pays
    Event<> PaymentCanceled, PaymentApproved;

    // Watches the payment until the token stops; without one that can stop, only the page is told.
    Task<> MakePayment(QString email, int price, QString description, std::stop_token stop = {});

private:
    IYookassaService* _yookassaService = nullptr;
};

} // namespace Code
