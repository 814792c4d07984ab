#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

struct UserPaymentData
{
    QString Email;
};

// Asks for the address to which the receipt of a payment goes. Only the gallery shows it.
class PaymentDataWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(PaymentDataWidgetBehaviour)
public:
    struct Factory : UIFactory<PaymentDataWidget>
    {
        bool IsSingle() const override { return false; }
    };

    Event<const UserPaymentData&> ConfirmationEvent;
    Event<> CloseEvent;

    static bool IsAddress(const QString& text);

    // False when it is no address.
    Q_INVOKABLE bool Confirm(const QString& email);
    void Close() override;
};

} // namespace Code
