/*
 * Compares two readings of the balances to tell whether a product's currency has arrived.
 */
#include "economy/purchases/Purse.h"

#include "economy/ICurrencyService.h"
#include "economy/purchases/IAPDataSettings.h"

namespace Code {

Purse Purse::Of(const ICurrencyService& currency)
{
    return {currency.softCurrencyProperty(), currency.hardCurrencyProperty(), currency.trophyCurrencyProperty()};
}

bool Purse::HasGained(const SKUData& product, const Purse& before) const
{
    // With 100 bought, a rise from 50 to 150 counts and one to 140 doesn't. A currency the product
    // doesn't bring is passed over.
    const auto hasCome = [](int bought, int now, int before) { return bought == 0 || now - before >= bought; };
    return product.Coffee + product.Donuts + product.Stars > 0 && hasCome(product.Coffee, Coffee, before.Coffee) &&
           hasCome(product.Donuts, Donuts, before.Donuts) && hasCome(product.Stars, Stars, before.Stars);
}

} // namespace Code
