#pragma once

#include "platform/Observable.h"

namespace Code {

struct AccountDto;

// The player's balances. The server owns them: they change only when the account is read again.
class ICurrencyService
{
public:
    virtual ~ICurrencyService() = default;
    virtual const Observable<int>& softCurrencyProperty() const = 0;   // coffee
    virtual const Observable<int>& hardCurrencyProperty() const = 0;   // donuts
    virtual const Observable<int>& trophyCurrencyProperty() const = 0; // stars
    virtual void UpdateCurrencyFromUserDto(const AccountDto& account) = 0;
};

} // namespace Code
