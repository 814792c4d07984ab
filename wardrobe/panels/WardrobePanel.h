#pragma once

#include "economy/IPaymentService.h"
#include "wardrobe/items/WardrobeItemsService.h"
#include "wardrobe/panels/WardrobeRules.h"

#include <map>
#include <set>

namespace Code {

class WardrobeController;

class WardrobePanel : public IWardrobePanel
{
public:
    WardrobePanel(WardrobeButtonType type, const WardrobeSources& sources, WardrobeController& wardrobe);

    WardrobeButtonType ButtonType() const override { return _type; }
    WardrobePiece Piece() const override;
    void GoToNextItem() override { Go(1); }
    void GoToPreviousItem() override { Go(-1); }
    bool CanConfirm() const override;
    Task<> Confirm() override;

    // Another story is open: forgets what was learned about the last one's pieces.
    void OnInit();
    // What its pieces are called in the language that was chosen after the story was opened.
    void Rename(std::map<int, QString> names) { _names = std::move(names); }
    // OnOpen and PrepareDataForWardrobeChoice return true when something had to be written down.
    bool OnOpen(Shared<CharacterModel> character, bool isSlotRead);
    bool PrepareDataForWardrobeChoice(const WardrobeChoiceModel& offer);
    void PrepareDataForFreeWardrobe();
    void ResetData();

    // The piece on show is on the figure from now on. Until the player has chosen one, a kind stays as it is worn.
    void TryOn() { _isTriedOn = true; }
    // Only on a slide that asks: whoever leaves the tab finds its first piece again.
    void ResetSelectedItem();
    Shared<BaseWardrobeItemModel> SelectedModel() const { return _isTriedOn ? Current() : nullptr; }

    // The pieces to which the two arrows lead.
    WardrobePieces Neighbours() const;

    bool HasItems() const;
    int GetItemsCount() const { return int(_pieces.size()); }
    bool ContainsPaid() const { return GetCloset().ContainsPaid(_all); }
    bool IsPaidOnly() const;
    // Takes what isn't owned out of the list, or brings it back.
    void Filter(bool isOnlyOwned);
    // When more is owned: what that brings comes last in the list, and the piece on show stays.
    void AddNewPieces();

    const WardrobeKind& Kind() const { return _items.Kind(); }
    const Shared<CharacterModel>& Character() const { return _items.Character(); }
    // Whether what is shown is what they wear.
    bool IsSaved() const;
    // Shown, theirs and not worn yet: it is put on together with another tab's piece.
    bool IsPutOnWithOthers() const;
    void Wear() { _items.SaveSelectedModel(*Current()); }
    // Puts that piece on; false when the list hasn't got it.
    bool ForceSelectModelForFreeWardrobe(int itemId);
    // The piece on show counts as owned from now on, even if the server's list of purchases doesn't tell so yet.
    void SetOwned() { _paid.insert(Current()->Id); }
    // The server asks for another price than the content names.
    void SetPrice(const Payment& price) { _prices[Current()->Id] = price; }

private:
    void Go(int steps);
    bool IsOnFigure() const { return _isTriedOn || (Current() && IsSaved()); }
    Shared<BaseWardrobeItemModel> Current() const { return _pieces.empty() ? nullptr : _pieces[_index]; }
    void MoveTo(int itemId);
    WardrobeCloset GetCloset() const;

    WardrobeButtonType _type;
    const WardrobeSources* _sources;
    WardrobeController* _wardrobe;
    WardrobeItemsService _items;

    WardrobePieces _all;    // everything that there is, when no slide asks
    WardrobePieces _pieces; // the arrows go through them
    size_t _index = 0;
    bool _isTriedOn = false;
    std::map<int, Payment> _prices; // by item
    std::map<int, QString> _names;
    std::set<int> _paid;
};

} // namespace Code
