/*
 * Passes taps on a card to the events shared by its screen, and finds or makes the card for an
 * entry.
 */
#include "outfits/ui/OutfitCard.h"

namespace Code {

void OutfitCard::buy()
{
    _all.Buy(_entry);
}

void OutfitCard::preview()
{
    _all.Preview(_entry);
}

OutfitCard& OutfitCards::Of(const OutfitEntry& entry)
{
    // The key is what is shown, so a pack with one outfit left gets that outfit's card.
    auto& card = _cards[&entry.Shown()];
    if (!card)
        card = std::make_unique<OutfitCard>(entry, *this);
    card->SetEntry(entry);
    return *card;
}

} // namespace Code
