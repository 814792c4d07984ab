/*
 * Declares the counters' view of the currencies, which puts pinned numbers over the real balances
 * without changing them. Whoever watches gets `shown`, never the balance itself.
 */
#pragma once

#include "economy/ICurrencyDisplayService.h"
#include "platform/Container.h"

#include <optional>

namespace Code {

class ICurrencyService;
class IMainAudioSource;

class CurrencyViewDecorator : public ICurrencyDisplayService, public IInitializable
{
public:
    void Construct(ICurrencyService& currencyService, IMainAudioSource* sounds);
    void Initialize() override;

    const Observable<int>& softCurrencyProperty() const override { return _coffee.shown; }
    const Observable<int>& hardCurrencyProperty() const override { return _donut.shown; }
    const Observable<int>& trophyCurrencyProperty() const override { return _star.shown; }

    void SetCustomValue(CurrencyType type, int value) override;
    void ClearCustomValues() override;
    void HighlightCurrency(CurrencyType type) override;

private:
    struct Currency
    {
        // With a balance of 120 and 100 pinned it shows 100, also when the balance rises to 150;
        // once the pin is gone, the next call shows 150. The balance is read even under a pin, so
        // `balance` must be set before.
        void Refresh() { shown = pinned.value_or(balance->Value()); }

        const Event<>& highlight;
        const Observable<int>* balance = nullptr;
        Subscription changes{};
        std::optional<int> pinned{};
        Observable<int> shown{};
    };
    Currency& Find(CurrencyType type);

    ICurrencyService* _currencyService = nullptr;
    IMainAudioSource* _sounds = nullptr;
    // The events belong to the base class, which is constructed before these members, so the
    // references can be bound here.
    Currency _coffee{HighlightCurrencySoft}, _donut{HighlightCurrencyHard}, _star{HighlightCurrencyTrophy};
};

} // namespace Code
