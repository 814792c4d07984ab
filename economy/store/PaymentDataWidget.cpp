#include "economy/store/PaymentDataWidget.h"

#include <QRegularExpression>

namespace Code {

bool PaymentDataWidget::IsAddress(const QString& text)
{
    static const QRegularExpression address(
        R"(\w+([-+.]\w+)*@\w+([-.]\w+)*\.\w+([-.]\w+)*)", QRegularExpression::UseUnicodePropertiesOption);
    return address.match(text).hasMatch();
}

bool PaymentDataWidget::Confirm(const QString& email)
{
    if (!IsAddress(email))
        return false;
    ConfirmationEvent({email});
    Close();
    return true;
}

void PaymentDataWidget::Close()
{
    CloseEvent();
    UIWidget::Close();
}

} // namespace Code
