#include "economy/purchases/yookassa/YookassaPurchaseManager.h"

#include "platform/FrameLoop.h"

namespace Code {

namespace {

constexpr auto SUCCEEDED = "succeeded";
constexpr auto CANCELED = "canceled";
constexpr auto PENDING = "pending";
constexpr Seconds PauseBetweenLooks = 0.5s;

} // namespace

Task<> YookassaPurchaseManager::MakePayment(QString email, int price, QString description, std::stop_token stop)
{
    const auto payment = co_await _yookassaService->CreatePayment(email, float(price), description);
    if (!payment || !payment->confirmation)
        co_return;
    PaymentGenerated(payment->confirmation->confirmation_url);

    QString status;
    while ((status.isEmpty() || status == PENDING) && stop.stop_possible()) {
        if (co_await IsCancelled(DelayRealtime(PauseBetweenLooks, stop)))
            break;
        const auto now = co_await _yookassaService->GetPaymentById(payment->id);
        status = now ? now->status : QString();
    }
    if (status == CANCELED)
        PaymentCanceled();
    else if (status == SUCCEEDED)
        PaymentApproved();
}

} // namespace Code
