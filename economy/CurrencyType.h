#pragma once

namespace Code {

// The account's currencies.
enum class CurrencyType
{
    Donut = 0,
    Star = 2,
    Coffee = 4
};

} // namespace Code
