/*
 * Decides which pieces a wardrobe lists and on what terms each is had, without asking a server or
 * changing the closet. The list functions share the tests IsTheirs, IsExcluded, IsListed and
 * CheckItemIsAvailable. Describe turns one piece into an offer with price and currency; it leaves
 * outfit pieces that aren't theirs to WithOutfit, which WardrobePurchase calls again after a
 * refresh.
 */
#include "wardrobe/panels/WardrobeRules.h"

#include "characters/LookLists.h"
#include "outfits/OutfitShop.h"
#include "platform/Log.h"

namespace Code {

namespace {

// A piece that is already there keeps its place.
void AddOnce(WardrobePieces& pieces, const Shared<BaseWardrobeItemModel>& piece)
{
    if (!FindById(pieces, piece->Id))
        pieces.push_back(piece);
}

} // namespace

bool IsInDonuts(const BaseWardrobeItemModel& item)
{
    return item.Currency != WardrobeCurrency::Star;
}

WardrobePiece WithOutfit(WardrobePiece piece, const OutfitShop* shop)
{
    const auto& outfit = piece.Model->Outfit;
    // No shop and an outfit that the shop doesn't know come out alike: sold in the store at the
    // marked price. If the piece is marked 50 and the shop sells it for 40, Price is 40; without
    // an entry it is 50.
    const auto entry = shop ? shop->Find(outfit.Id) : std::nullopt;
    piece.Currency = WardrobeCurrency::Star;
    piece.Price = 0;
    // The wheel wins over whatever the shop says, and the price stays 0.
    if (outfit.Source == WardrobeOutfitSource::Wheel) {
        piece.Offer = WardrobeOffer::Wheel;
        return piece;
    }
    switch (entry ? shop->Offer(*entry) : OutfitOffer::Buy) {
    case OutfitOffer::Buy:
        piece.Offer = WardrobeOffer::Store;
        piece.Price = entry ? entry->Model().Price : outfit.Price;
        break;
    case OutfitOffer::TakeFree: piece.Offer = WardrobeOffer::FreeInStore; break;
    case OutfitOffer::Subscribe: piece.Offer = WardrobeOffer::Subscription; break;
    case OutfitOffer::Owned:
    case OutfitOffer::Gone: piece.Offer = WardrobeOffer::Gone; break;
    }
    return piece;
}

bool WardrobeCloset::IsTheirs(const BaseWardrobeItemModel& item) const
{
    return IsPurchased(item) || (DefaultItem && item.Id == DefaultItem->Id);
}

Shared<BaseWardrobeItemModel> WardrobeCloset::GetCurrentSaved() const
{
    // An id that isn't among Items falls back to the default, just as 0 does.
    const auto saved = SavedId == 0 ? nullptr : FindById(Items, SavedId);
    return saved ? saved : DefaultItem;
}

Shared<BaseWardrobeItemModel> WardrobeCloset::GetCurrentSavedOrDefault() const
{
    const auto saved = GetCurrentSaved();
    return saved && !IsExcluded(*saved) ? saved : DefaultItem;
}

bool WardrobeCloset::CheckItemIsAvailable(const BaseWardrobeItemModel& item) const
{
    // In a gold rush, a piece for 20 that isn't theirs fails here even if its conditions pass.
    // Being hidden rules out the hero's purchased pieces too, while conditions don't matter for
    // purchased ones.
    if (IsExcluded(item) || !IsListed(item) || (IsGoldRush && item.Price > 0 && !IsTheirs(item)))
        return false;
    return IsPurchased(item) || IsPassed(item);
}

WardrobePieces WardrobeCloset::GetFreePieces() const
{
    // The passes set the order: what the story included, then purchases, then outfit pieces. The
    // last pass tests only IsListed, so an outfit piece appears even when its conditions fail. The
    // default fills only an otherwise empty list.
    WardrobePieces pieces;
    for (const auto& item : Included)
        if (CheckItemIsAvailable(*item))
            AddOnce(pieces, item);
    for (const auto& item : Items)
        if (IsPurchased(*item) && CheckItemIsAvailable(*item))
            AddOnce(pieces, item);
    for (const auto& item : Items)
        if (item->Outfit.IsOutfit && IsListed(*item))
            AddOnce(pieces, item);
    if (pieces.empty() && DefaultItem && IsListed(*DefaultItem))
        pieces.push_back(DefaultItem);
    return pieces;
}

WardrobePieces WardrobeCloset::GetOfferedPieces(const std::vector<int>& ids, bool isWithCurrent, bool isInOrder) const
{
    WardrobePieces pieces;
    // The default that comes back may itself be excluded, hence the second test. Without ids the
    // list stays empty, even when the current piece is wanted.
    if (const auto current = isWithCurrent && !ids.empty() ? GetCurrentSavedOrDefault() : nullptr;
        current && !IsExcluded(*current) && IsListed(*current))
        pieces.push_back(current);
    for (const int id : ids) {
        if (const auto item = FindById(Items, id); item && IsListed(*item))
            AddOnce(pieces, item);
        else if (!item)
            Log::Error(QString("A slide offers %1, which nobody has").arg(id));
    }
    // With 5 worn and the ids 7 and 3, the slide's order gives 5, 7, 3. Sorting gives 7, 5, 3, so
    // the worn piece loses its first place.
    if (!isInOrder)
        std::ranges::stable_sort(pieces, std::greater(), &BaseWardrobeItemModel::Id);
    return pieces;
}

WardrobePieces WardrobeCloset::GetOwnedItems(const WardrobePieces& free) const
{
    WardrobePieces owned;
    std::ranges::copy_if(free, std::back_inserter(owned), [this](const auto& item) {
        // A piece without a price counts as owned only if the story included it, and an outfit
        // piece not on that ground at all.
        const bool isGift = item->Price < 1 && !item->Outfit.IsOutfit;
        return IsTheirs(*item) || (isGift && FindById(Included, item->Id));
    });
    return owned;
}

bool WardrobeCloset::ContainsPaid(const WardrobePieces& free) const
{
    return std::ranges::any_of(
        free, [this](const auto& item) { return !IsTheirs(*item) && CheckItemIsAvailable(*item); });
}

WardrobePiece WardrobeCloset::Describe(const Shared<BaseWardrobeItemModel>& item) const
{
    // The empty piece has no Model, so it must not be passed on to WithOutfit, which reads it.
    if (!item)
        return {};
    WardrobePiece piece{.Model = item, .Name = item->Name, .IsCanonical = item->IsCanonical};
    if (item->Outfit.IsOutfit && !IsTheirs(*item))
        return WithOutfit(piece, Shop);
    piece.Currency = IsInDonuts(*item) ? WardrobeCurrency::Donut : WardrobeCurrency::Star;
    // A negative price becomes 0 and so Wear. In a gold rush, a piece for 25 donuts keeps Price 25
    // and Buy and is only struck through; WardrobePurchase::Pay then sends 0.
    piece.Price = IsTheirs(*item) ? 0 : std::max(0, item->Price);
    piece.Offer = piece.Price > 0 ? WardrobeOffer::Buy : WardrobeOffer::Wear;
    piece.IsStruckThrough = IsGoldRush && piece.Price > 0 && IsInDonuts(*item);
    return piece;
}

} // namespace Code
