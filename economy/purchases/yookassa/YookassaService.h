#pragma once

#include "economy/purchases/yookassa/IYookassaService.h"

namespace Code {

struct HttpRequest;

// Whose money it is. Neither the game nor its repository has a key: whoever runs the client sets YOOKASSA_URL,
// YOOKASSA_SHOP_ID and YOOKASSA_API_KEY.
struct YookassaAccess
{
    QString Url; // with a slash at the end
    QString ShopId;
    QString ApiKey;

    static YookassaAccess FromEnvironment();
};

class YookassaService : public IYookassaService
{
public:
    void Construct(const YookassaAccess& access) { _access = access; }

    Task<std::optional<Yookassa::PaymentDto>> CreatePayment(QString email, float value, QString description) override;
    Task<std::optional<Yookassa::PaymentDto>> GetPaymentById(QString paymentId) override;

    static QByteArray Authenticate(const QString& userName, const QString& password);

private:
    Task<std::optional<Yookassa::PaymentDto>> Ask(HttpRequest request) const;

    YookassaAccess _access;
};

} // namespace Code
