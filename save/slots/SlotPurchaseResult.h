#pragma once

namespace Code {

enum class SlotPurchaseResult
{
    None = 0, // the player can't pay for it, and has been made an offer; or other slots are open by now
    HardCurrencyPurchase = 1,
    Failed = 2,       // refused
    Unreached = 3,    // no answer before the purchase was sent, or it has never left: nothing was taken
    Unknown = 4,      // no answer to it. If it counts, the slot is there at the next try, which then costs nothing
    PriceChanged = 5, // the player decides again
    TooLittle = 6     // and nobody has told the player
};

} // namespace Code
