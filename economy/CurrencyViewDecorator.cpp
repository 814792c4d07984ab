/*
 * Decides which number a currency's counter shows: the balance, or a pinned number that covers it
 * until the pins are cleared. Construct comes first, then Initialize, which ties the three
 * currencies to the balances of ICurrencyService; pinning and clearing need that tie.
 */
#include "economy/CurrencyViewDecorator.h"

#include "content/IMainAudioSource.h"
#include "economy/ICurrencyService.h"

namespace Code {

void CurrencyViewDecorator::Construct(ICurrencyService& currencyService, IMainAudioSource* sounds)
{
    _currencyService = &currencyService;
    _sounds = sounds;
}

void CurrencyViewDecorator::Initialize()
{
    // The watcher keeps a reference to the Currency, so that has to stay where it is. The
    // subscription is stored in the same object.
    const auto follow = [](Currency& currency, const Observable<int>& balance) {
        currency.balance = &balance;
        currency.changes = balance.Watch([&currency](int) { currency.Refresh(); });
    };
    follow(_coffee, _currencyService->softCurrencyProperty());
    follow(_donut, _currencyService->hardCurrencyProperty());
    follow(_star, _currencyService->trophyCurrencyProperty());
}

void CurrencyViewDecorator::SetCustomValue(CurrencyType type, int value)
{
    auto& currency = Find(type);
    currency.pinned = value;
    currency.Refresh();
}

void CurrencyViewDecorator::ClearCustomValues()
{
    for (auto* currency : {&_coffee, &_donut, &_star}) {
        currency->pinned.reset();
        currency->Refresh();
    }
}

void CurrencyViewDecorator::HighlightCurrency(CurrencyType type)
{
    Find(type).highlight();
    if (_sounds)
        _sounds->PlayPaymentSound();
}

CurrencyViewDecorator::Currency& CurrencyViewDecorator::Find(CurrencyType type)
{
    switch (type) {
    case CurrencyType::Coffee: return _coffee;
    case CurrencyType::Donut: return _donut;
    case CurrencyType::Star: return _star;
    }
    // CurrencyType knows 0, 2 and 4. A WardrobeCurrency cast to it can end here: its Donut is 1.
    throw std::out_of_range("type");
}

} // namespace Code
