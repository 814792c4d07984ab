#pragma once

#include "economy/CurrencyType.h"
#include "platform/Observable.h"

namespace Code {

// What the counters show: the balances, or numbers that an animated reward has pinned meanwhile.
class ICurrencyDisplayService
{
public:
    virtual ~ICurrencyDisplayService() = default;

    Event<> HighlightCurrencySoft;
    Event<> HighlightCurrencyHard;
    Event<> HighlightCurrencyTrophy;
    virtual const Observable<int>& softCurrencyProperty() const = 0;
    virtual const Observable<int>& hardCurrencyProperty() const = 0;
    virtual const Observable<int>& trophyCurrencyProperty() const = 0;

    virtual void SetCustomValue(CurrencyType type, int value) = 0;
    virtual void ClearCustomValues() = 0;
    virtual void HighlightCurrency(CurrencyType type) = 0;
};

} // namespace Code
