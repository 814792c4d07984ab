#pragma once

namespace Code {

enum class SlotPurchaseResult
{
    None = 0, // the player can't pay for it, and has been shown an offer or the store
    HardCurrencyPurchase = 1,
    Failed = 2,    // refused
    Unreached = 3, // no answer before the purchase was sent: nothing was taken
    Unknown = 4    // none to the purchase. If it counts, the slot is there at the next try, which then costs nothing
};

} // namespace Code
