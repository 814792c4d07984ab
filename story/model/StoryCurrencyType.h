#pragma once

namespace Code::StoryCurrencyPanel {

// What prices inside a story are paid in. The account's currencies are a different enumeration.
enum class CurrencyType
{
    None = 0,
    Donut = 1,
    Coffee = 2,
    Stat = 3,
    Star = 4
};

} // namespace Code::StoryCurrencyPanel
