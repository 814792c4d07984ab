#pragma once

namespace Code {

enum class SlotPurchaseResult
{
    None = 0, // the player can't pay for it, and has been shown an offer or the store
    HardCurrencyPurchase = 1,
    Failed = 2,
};

} // namespace Code
