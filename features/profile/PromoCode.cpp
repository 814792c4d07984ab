/*
 * Checks a typed code, hands it to the service and tells QML how it goes. send refuses what is
 * empty, too long or typed while another code is under way; SendCode then holds isSending for as
 * long as the request takes and emits accepted if it succeeded.
 */
#include "features/profile/PromoCode.h"

#include "economy/promotions/IGoldRushService.h"
#include "features/profile/PromoCodeService.h"
#include "platform/Log.h"
#include "server/IGameUpdateService.h"

namespace Code {

void PromoCode::Construct(
    PromoCodeService& service, IGameUpdateService& gameUpdateService, IGoldRushService* goldRushService)
{
    _service = &service;
    _gameUpdateService = &gameUpdateService;
    _goldRushService = goldRushService;
}

bool PromoCode::IsOffered() const
{
    const auto relation = _gameUpdateService->VersionRelation();
    // Equal and Lower suffice by themselves. For any other relation the gold rush service decides,
    // and if that is null the answer is no.
    return relation == VersionRelation::Equal || relation == VersionRelation::Lower ||
           (_goldRushService && _goldRushService->IsPromoCodesEnabled());
}

void PromoCode::send(QString code)
{
    // Comes before the checks, so "AB 12" counts as four characters and a line of blanks as empty.
    code.remove(' ');
    if (_isSending)
        return;
    if (code.isEmpty())
        return Log::Error("The line with the code must not be empty.");
    // Worked out anew for each code, so a shorter one clears the earlier complaint.
    _isTooLong = code.size() > PromoCodeService::MAX_CHARACTERS_NUMBER;
    emit changed();
    if (_isTooLong)
        return Log::Error("Character limit exceeded.");
    Forget(SendCode(code));
}

Task<> PromoCode::SendCode(QString code)
{
    // Runs however the coroutine ends, also by an exception; otherwise isSending could stay true
    // and send would refuse every later code. It comes after accepted, which is therefore emitted
    // while isSending is still true.
    const auto end = qScopeGuard([this] {
        _isSending = false;
        emit changed();
    });
    _isSending = true;
    emit changed();
    if (co_await _service->SendCode(code))
        emit accepted();
}

} // namespace Code
