#include "economy/purchases/yookassa/YookassaService.h"

#include "platform/Json.h"
#include "platform/Log.h"
#include "server/AnswerMeaning.h"

#include <QUuid>

namespace Code {

namespace {

constexpr auto ADDITIVE_PAYMENT_URL = "payments/";
constexpr auto CURRENCY_RUB = "RUB";
constexpr int MostAttempts = 3;
constexpr Seconds Patience = 15s, Pause = 1s;

QByteArray GetIdempotenceKey()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces).toUtf8().toBase64();
}

QByteArray GetPaymentJson(const QString& email, float value, const QString& description)
{
    const Yookassa::Amount price{value, CURRENCY_RUB};
    return Json::Write(Yookassa::Payment{.amount = price,
        .confirmation = {.type = "redirect", .return_url = ""},
        .receipt = {{.email = email}, {{.description = description, .amount = price}}},
        .description = description});
}

} // namespace

YookassaAccess YookassaAccess::FromEnvironment()
{
    return {qEnvironmentVariable("YOOKASSA_URL"), qEnvironmentVariable("YOOKASSA_SHOP_ID"),
        qEnvironmentVariable("YOOKASSA_API_KEY")};
}

QByteArray YookassaService::Authenticate(const QString& userName, const QString& password)
{
    return "Basic " + (userName + ':' + password).toUtf8().toBase64();
}

Task<std::optional<Yookassa::PaymentDto>> YookassaService::CreatePayment(
    QString email, float value, QString description)
{
    return Ask({.Url = _access.Url + ADDITIVE_PAYMENT_URL,
        .Method = "POST",
        .Headers = {{"Idempotence-Key", GetIdempotenceKey()}, {"Content-Type", "application/json"}},
        .Body = GetPaymentJson(email, value, description)});
}

Task<std::optional<Yookassa::PaymentDto>> YookassaService::GetPaymentById(QString paymentId)
{
    return Ask({.Url = _access.Url + ADDITIVE_PAYMENT_URL + paymentId});
}

// The key in a repeated request makes the provider answer with the payment that it has made already.
Task<std::optional<Yookassa::PaymentDto>> YookassaService::Ask(HttpRequest request) const
{
    if (_access.Url.isEmpty() || _access.ApiKey.isEmpty()) {
        Log::Error("There is no key: no payment can be made.");
        co_return std::nullopt;
    }
    request.Headers["Authorization"] = Authenticate(_access.ShopId, _access.ApiKey);
    request.ConnectTimeout = request.StallTimeout = Patience;
    HttpAnswer answer;
    for (int attempt = 0; attempt < MostAttempts; ++attempt) {
        if (attempt > 0)
            co_await DelayRealtime(Pause);
        answer = OfServer(co_await Send(request));
        if (MeaningOf(answer) != AnswerMeaning::Unclear)
            break;
    }
    if (!answer.IsSuccess())
        Log::Error(QString("%1 %2").arg(answer.Code).arg(answer.Error));
    try {
        co_return Json::Read<Yookassa::PaymentDto>(answer.Body);
    } catch (const JsonError&) { // its message may quote the buyer's address
        Log::Error("The answer can't be read.");
        co_return std::nullopt;
    }
}

} // namespace Code
