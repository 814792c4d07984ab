#pragma once

#include "wardrobe/items/WardrobeKinds.h"
#include "wardrobe/panels/IWardrobePanel.h"

#include <functional>

namespace Code {

class OutfitShop;

// Whether the price is in donuts: that is so, too, when the piece doesn't say it.
bool IsInDonuts(const BaseWardrobeItemModel& item);

// How the outfit is had that the piece belongs to, and what the store asks for it. Where there is no shop, the price is
// the one that the piece was marked with.
WardrobePiece WithOutfit(WardrobePiece piece, const OutfitShop* shop);

// What the wardrobe knows of one kind and one person while it is open, and what follows from it.
struct WardrobeCloset
{
    using Test = std::function<bool(const BaseWardrobeItemModel&)>;

    WardrobePieces Items;
    Shared<BaseWardrobeItemModel> DefaultItem;
    int SavedId = 0;                                      // worn; 0: nothing was ever chosen
    WardrobePieces Included;                              // the story has given them, or offered them for their price
    Test IsPurchased = [](const auto&) { return false; }; // by itself, or in an outfit
    Test IsPassed = [](const auto&) { return true; };     // the piece's conditions
    const OutfitShop* Shop = nullptr;
    bool IsGoldRush = false;
    bool IsHero = true; // whose hidden pieces are never offered; others' list is as its writer wrote it

    // Whether the piece is theirs for good. Then it costs nothing, whatever outfit contains it.
    bool IsTheirs(const BaseWardrobeItemModel& item) const;

    // What they have on, else the piece in which they begin; null when there is neither. The second function returns
    // the latter also when what they have on isn't for choice any more.
    Shared<BaseWardrobeItemModel> GetCurrentSaved() const;
    Shared<BaseWardrobeItemModel> GetCurrentSavedOrDefault() const;
    // Whether the content has taken the piece out of the choice. What was bought stays.
    bool IsExcluded(const BaseWardrobeItemModel& item) const { return item.Excluded && !IsPurchased(item); }
    bool IsListed(const BaseWardrobeItemModel& item) const { return !IsHero || !item.IsHidden; }
    bool CheckItemIsAvailable(const BaseWardrobeItemModel& item) const;

    // What is there when no slide asks: what is theirs, what they could buy, and what belongs to an outfit.
    WardrobePieces GetFreePieces() const;
    // What a slide offers, with or without what they have on. The newest pieces come first; appearances keep the
    // slide's order.
    WardrobePieces GetOfferedPieces(const std::vector<int>& ids, bool isWithCurrent, bool isInOrder) const;
    // Those of GetFreePieces that are theirs.
    WardrobePieces GetOwnedItems(const WardrobePieces& free) const;
    bool ContainsPaid(const WardrobePieces& free) const;

    // How it is had; only what is particular to the piece, not its place in a list.
    WardrobePiece Describe(const Shared<BaseWardrobeItemModel>& item) const;
};

} // namespace Code
