#pragma once

#include "wardrobe/items/WardrobeKinds.h"
#include "wardrobe/panels/IWardrobePanel.h"

#include <functional>

namespace Code {

// What its price is in; most pieces don't say it.
bool IsInDonuts(const BaseWardrobeItemModel& item);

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
    bool IsGoldRush = false;
    bool IsHero = true; // whose hidden pieces are never offered; others' list is as its writer wrote it

    // For good, and so it costs nothing, whatever outfit contains it.
    bool IsTheirs(const BaseWardrobeItemModel& item) const;

    // What they have on; none: nothing. The second passes over what isn't for choice.
    Shared<BaseWardrobeItemModel> GetCurrentSaved() const;
    Shared<BaseWardrobeItemModel> GetCurrentSavedOrDefault() const;
    // By the content, which has no say in what is bought.
    bool IsExcluded(const BaseWardrobeItemModel& item) const { return item.Excluded && !IsPurchased(item); }
    bool IsListed(const BaseWardrobeItemModel& item) const { return !IsHero || !item.IsHidden; }
    bool CheckItemIsAvailable(const BaseWardrobeItemModel& item) const;

    // Without a slide that asks: what is theirs, what they could buy, and what belongs to an outfit.
    WardrobePieces GetFreePieces() const;
    // On a slide that asks, with or without what they have on. The newest pieces come first; appearances keep the
    // slide's order.
    WardrobePieces GetOfferedPieces(const std::vector<int>& ids, bool isWithCurrent, bool isInOrder) const;
    // Of the free ones.
    WardrobePieces GetOwnedItems(const WardrobePieces& free) const;
    bool ContainsPaid(const WardrobePieces& free) const;

    // How it is had; only what is particular to the piece, not its place in a list.
    WardrobePiece Describe(const Shared<BaseWardrobeItemModel>& item) const;
};

} // namespace Code
