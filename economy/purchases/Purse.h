#pragma once

#include <boost/describe.hpp>

namespace Code {

struct SKUData;
class ICurrencyService;

// What the player has of each currency. From one reading of the account to the next it shows whether a purchase has
// come, though the player spends meanwhile and other things are given.
struct Purse
{
    int Coffee = 0, Donuts = 0, Stars = 0;

    bool operator==(const Purse&) const = default;
    static Purse Of(const ICurrencyService& currency);
    // False for what brings no currency.
    bool HasGained(const SKUData& product, const Purse& before) const;
};
BOOST_DESCRIBE_STRUCT(Purse, (), (Coffee, Donuts, Stars))

} // namespace Code
