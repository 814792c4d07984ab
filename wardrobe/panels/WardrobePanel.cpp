/*
 * Keeps the list of pieces for one tab of the wardrobe, the place in it, and whether the piece
 * there has been tried on. OnOpen empties the list for a character, and then one of the two
 * PrepareData methods fills it, for free choice or for a slide. Go, Filter and
 * ForceSelectModelForFreeWardrobe move through that list, while Piece describes where it stands.
 * Questions of ownership and price go to a closet that GetCloset builds afresh from the current
 * state; confirming is left to the controller.
 */
#include "wardrobe/panels/WardrobePanel.h"

#include "characters/CharacterModel.h"
#include "characters/LookLists.h"
#include "economy/IInGamePurchasesService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

WardrobePanel::WardrobePanel(WardrobeButtonType type, const WardrobeSources& sources, WardrobeController& wardrobe)
    : _type(type), _sources(&sources), _wardrobe(&wardrobe), _items(type, sources)
{
}

void WardrobePanel::OnInit()
{
    // These are keyed by item id and outlast OnOpen, so a price or purchase learned in one opening
    // still counts in the next.
    _prices.clear();
    _names.clear();
    _paid.clear();
}

bool WardrobePanel::OnOpen(Shared<CharacterModel> character, bool isSlotRead)
{
    ResetData();
    return _items.SetCharacterModel(std::move(character), isSlotRead);
}

void WardrobePanel::ResetData()
{
    _all.clear();
    _pieces.clear();
    _index = 0;
    _isTriedOn = false;
}

bool WardrobePanel::HasItems() const
{
    // Asks the item service, not _pieces, so the answer doesn't depend on a list having been
    // prepared.
    return std::ranges::any_of(
        _items.Items(), [closet = GetCloset()](const auto& item) { return closet.IsListed(*item); });
}

void WardrobePanel::PrepareDataForFreeWardrobe()
{
    const auto closet = GetCloset();
    _all = _pieces = closet.GetFreePieces();
    const auto worn = closet.GetCurrentSavedOrDefault();
    // An id that no piece has leads to index 0; _isTriedOn stays false, so the piece there isn't
    // taken for the player's choice.
    MoveTo(worn ? worn->Id : 0);
}

bool WardrobePanel::PrepareDataForWardrobeChoice(const WardrobeChoiceModel& offer)
{
    const bool isInOrder = _type == WardrobeButtonType::Appearances;
    const auto& ids = offer.*Kind().Offered;
    const auto closet = GetCloset();
    _pieces = closet.GetOfferedPieces(ids, !offer.exclude_current_wardrobe_item, isInOrder);
    // The writer may have offered a gift that is gone by now, or belongs to an outfit. A player who hasn't got that
    // outfit may then go on in what they wear. If even so they could only pay, nothing of this kind is offered.
    const auto offered = FindAll(_items.Items(), ids);
    // Fewer items found than ids means that some offered piece is gone: three ids and two items
    // give 2 < 3.
    const bool hadGift =
        offered.size() < ids.size() || std::ranges::any_of(_pieces, [](const auto& item) { return item->Price < 1; });
    // IsPaidOnly is also true for an empty list, so an offer with nothing left gets this second
    // try with the worn piece let in.
    if (hadGift && IsPaidOnly())
        _pieces = closet.GetOfferedPieces(ids, true, isInOrder);
    if (hadGift && IsPaidOnly())
        _pieces.clear();
    return _items.AddToIncluded(offered);
}

WardrobeCloset WardrobePanel::GetCloset() const
{
    const auto* const relations = _sources->Relations;
    return {
        .Items = _items.Items(),
        .DefaultItem = _items.DefaultItem(),
        .SavedId = _items.GetCurrentItemId(),
        .Included = _items.GetIncludedItems(),
        .IsPurchased = [this](
                           const auto& item) { return _paid.contains(item.Id) || _items.CheckItemIsPurchased(item); },
        .IsPassed =
            [relations, chapter = _sources->Open->currentChapterId](const auto& item) {
                // An item without conditions passes, and so does a condition whose CharId is 0.
                return std::ranges::all_of(item.Conditions, [&](const ConditionModel& condition) {
                    return condition.CharId == 0 ||
                           condition.IsPassCondition(relations->GetRelationsWithCharacter(chapter, condition.CharId));
                });
            },
        .Shop = _sources->Shop,
        .IsGoldRush = _wardrobe->IsGoldRush(),
        .IsHero = !_items.Character() || _items.Character()->Main,
    };
}

WardrobePiece WardrobePanel::Piece() const
{
    const auto closet = GetCloset();
    const auto current = Current();
    auto piece = closet.Describe(current);
    if (!current)
        return piece;
    // The server's price replaces the content's only while the piece is for sale; one that is
    // owned or free keeps what Describe gave it.
    if (const auto newer = _prices.find(current->Id); newer != _prices.end() && piece.Offer == WardrobeOffer::Buy) {
        piece.Price = newer->second.Price;
        piece.Currency = WardrobeCurrency(newer->second.Currency);
        piece.IsStruckThrough = piece.IsStruckThrough && piece.Currency != WardrobeCurrency::Star;
    }
    if (const auto renamed = _names.find(current->Id); renamed != _names.end())
        piece.Name = renamed->second;
    piece.IsOwned = FindById(closet.GetOwnedItems(_all), current->Id) != nullptr;
    piece.IsWorn = closet.SavedId != 0 && IsSaved();
    piece.Index = int(_index);
    piece.Count = GetItemsCount();
    // A single piece still has arrows until it is on the figure, as a tap on one is what tries it
    // on.
    piece.HasArrows = piece.Count > 1 || !IsOnFigure();
    return piece;
}

// If what they wear isn't among the pieces, the first tap on an arrow leads to the first piece, or to the last.
void WardrobePanel::Go(int steps)
{
    if (_pieces.empty() || _wardrobe->IsConfirming())
        return;
    // IsOnFigure has to be asked before TryOn, which makes it true. Adding the size keeps a step
    // back in range: from index 0 of 3 pieces, -1 gives (0 + 3 - 1) % 3 = 2.
    if (steps < 0 || IsOnFigure())
        _index = (_index + _pieces.size() + size_t(steps)) % _pieces.size();
    TryOn();
    _wardrobe->OnPieceShown();
}

WardrobePieces WardrobePanel::Neighbours() const
{
    const size_t count = _pieces.size();
    // With two pieces both neighbours are the same one.
    if (count < 2)
        return {};
    return {_pieces[(_index + 1) % count], _pieces[(_index + count - 1) % count]};
}

void WardrobePanel::ResetSelectedItem()
{
    _index = 0;
    _isTriedOn = false;
}

void WardrobePanel::MoveTo(int itemId)
{
    const auto found = std::ranges::find(_pieces, itemId, [](const auto& item) { return item->Id; });
    _index = found == _pieces.end() ? 0 : size_t(found - _pieces.begin());
}

void WardrobePanel::Filter(bool isOnlyOwned)
{
    const auto closet = GetCloset();
    const auto shown = Current();
    const auto owned = isOnlyOwned ? closet.GetOwnedItems(_all) : _all;
    // When nothing is owned the whole list stays, so the filter never leaves an empty tab where
    // there are pieces.
    _pieces = owned.empty() ? _all : owned;
    MoveTo(shown && FindById(_pieces, shown->Id) ? shown->Id : closet.SavedId);
    // Has to come after MoveTo. With pieces 4, 7 and 9, of which 4 and 9 are owned, 7 tried on and
    // 9 saved, filtering lands on 9 and it no longer counts as tried on.
    _isTriedOn = _isTriedOn && Current() == shown;
}

void WardrobePanel::AddNewPieces()
{
    // Only _all grows; _pieces and _index stay valid as they are, and the additions show once
    // Filter rebuilds the list.
    for (const auto& piece : GetCloset().GetFreePieces())
        if (!FindById(_all, piece->Id))
            _all.push_back(piece);
}

// Pieces that a gold rush makes free count as paid, too: it may be over at the next tap.
bool WardrobePanel::IsPaidOnly() const
{
    const auto closet = GetCloset();
    const auto worn = closet.GetCurrentSaved();
    return std::ranges::all_of(
        _pieces, [&](const auto& item) { return item != worn && closet.Describe(item).Offer != WardrobeOffer::Wear; });
}

bool WardrobePanel::CanConfirm() const
{
    return !_pieces.empty() && !_wardrobe->IsConfirming();
}

Task<> WardrobePanel::Confirm()
{
    return _wardrobe->Confirm(*this);
}

bool WardrobePanel::IsSaved() const
{
    // Needs a piece on show, since Current() is dereferenced; Piece and IsOnFigure check for one
    // first.
    const auto worn = GetCloset().GetCurrentSaved();
    return worn && worn->Id == Current()->Id;
}

bool WardrobePanel::IsPutOnWithOthers() const
{
    const auto selected = SelectedModel();
    if (!selected)
        return false;
    const auto closet = GetCloset();
    // Unlike IsSaved, this counts the default as worn when nothing is saved, so a default piece
    // isn't put on again.
    const auto worn = closet.GetCurrentSavedOrDefault();
    return !(worn && worn->Id == selected->Id) && FindById(closet.GetOwnedItems(_all), selected->Id);
}

bool WardrobePanel::ForceSelectModelForFreeWardrobe(int itemId)
{
    if (!FindById(_pieces, itemId))
        return false;
    // Wear saves whatever Current() gives, so the index must be moved first.
    MoveTo(itemId);
    TryOn();
    Wear();
    return true;
}

} // namespace Code
