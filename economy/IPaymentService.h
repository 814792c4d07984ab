#pragma once

#include "economy/CurrencyType.h"
#include "platform/Task.h"
#include "story/model/StoryCurrencyType.h"

#include <functional>
#include <optional>
#include <vector>

namespace Code {

// What a button sells, for the price that stands on it.
struct Purchase
{
    PurchaseObjectType Type = PurchaseObjectType::None;
    int Id = 0;
    int ChapterId = 0;
    int Price = 0;
    StoryCurrencyPanel::CurrencyType Currency =
        StoryCurrencyPanel::CurrencyType::Donut; // WardrobeCurrency has the same numbers
    // Only for what a subscriber gets free. Asks the server whether it is still free, right before the debit; nothing
    // when nobody knows. The usual check would only name the price.
    std::function<Task<std::optional<bool>>(std::stop_token)> IsStillFree{};
    std::vector<int> Outfits{}; // that it brings; it is owned when all of them are
};

enum class PaymentResult
{
    Owned,
    TooLittle,    // the player has less than it costs
    PriceChanged, // it costs more than the button said, or something else: the player decides again
    FreeForNow,   // free just now, though the button names a price: nobody knows what is due when that ends
    Refused,      // it isn't sold
    Unreached,    // no clear answer before the debit, or it has never left: nothing was taken
    Unknown       // no clear answer to this debit, or to the one before; once paid, the next attempt finds it owned
};

struct Payment
{
    PaymentResult Result = PaymentResult::Owned;
    int Price = 0; // as the server names it; only after a check
    StoryCurrencyPanel::CurrencyType Currency = StoryCurrencyPanel::CurrencyType::Donut;
    bool IsPaidNow = false; // not owned before
};

// How everything is paid that the player's currency buys: paid choices, items, clothes, outfits. Nothing is paid twice
// or above the price shown.
class IPaymentService
{
public:
    virtual ~IPaymentService() = default;

    // Asks the server first, for ten seconds at most; until then the token calls the purchase off (Cancelled). The
    // debit is sent once and waited for, whoever has left meanwhile. One purchase follows the other.
    virtual Task<Payment> Pay(Purchase purchase, std::stop_token beforeDebit = {}) = 0;
};

} // namespace Code
