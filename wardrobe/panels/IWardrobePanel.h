#pragma once

#include "characters/BaseWardrobeItemModel.h"
#include "characters/IWardrobeSelection.h"
#include "platform/Task.h"

namespace Code {

// How the piece on show is had, and so what its button says.
enum class WardrobeOffer
{
    Nothing, // there is no piece of this kind yet: the button is closed
    Wear,    // it is theirs, or free
    Buy,     // for its price
    // It belongs to an outfit, and the button leads to where that is had:
    Store,        // for its price
    FreeInStore,  // by a subscriber, once
    Subscription, // by subscribers only
    Wheel,        // there alone
    Gone          // nowhere any more
};

// What the panel says of the piece on show.
struct WardrobePiece
{
    Shared<BaseWardrobeItemModel> Model; // none: there is no piece of this kind yet
    QString Name;
    WardrobeOffer Offer = WardrobeOffer::Nothing;
    int Price = 0; // 0: none is shown
    WardrobeCurrency Currency = WardrobeCurrency::Donut;
    bool IsStruckThrough = false; // the gold rush pays
    bool IsOwned = false;         // "yours" or "not yet yours"
    bool IsWorn = false;          // as far as it is known
    bool IsCanonical = false;
    int Index = 0; // from 0
    int Count = 0;
    bool HasArrows = false; // to others, or to the only one that isn't tried on yet
};

// One tab of the wardrobe: the pieces of one kind, of which it shows one at a time.
class IWardrobePanel
{
public:
    virtual ~IWardrobePanel() = default;

    virtual WardrobeButtonType ButtonType() const = 0;
    virtual WardrobePiece Piece() const = 0;
    // After the last piece comes the first, and the other way round.
    virtual void GoToNextItem() = 0;
    virtual void GoToPreviousItem() = 0;

    // False without a piece, and while a confirmation runs.
    virtual bool CanConfirm() const = 0;
    // What the button does: it buys the piece if it must be paid for, puts it on and saves that; or it leads to where
    // the piece can be had. The player is told whatever stands in the way. It also ends when the wardrobe has been
    // closed meanwhile.
    virtual Task<> Confirm() = 0;
};

} // namespace Code
