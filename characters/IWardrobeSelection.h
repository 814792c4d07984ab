#pragma once

#include "platform/Event.h"
#include "story/model/Models.h"

#include <boost/describe.hpp>

#include <optional>

namespace Code {

struct BaseWardrobeItemModel;
struct CharacterModel;

// The wardrobe's tabs. A new one also has its icon and name in WardrobePanelView.qml, in its place here.
BOOST_DEFINE_FIXED_ENUM_CLASS(WardrobeButtonType, int, Appearances, Costumes, Hairs, Accessories, Makeup)

// What the open wardrobe shows on the person in front of it. The wardrobe answers this; the person follows it.
class IWardrobeSelection
{
public:
    virtual ~IWardrobeSelection() = default;

    // Another piece is shown, or another tab.
    Event<> OnChangedItem;

    virtual Shared<CharacterModel> Character() const = 0; // none while it is closed
    virtual std::optional<WardrobeButtonType> CurrentTab() const = 0;
    virtual bool IsButtonActive(WardrobeButtonType tab) const = 0; // this opening offers the tab
    // The piece that a tab shows; none where nothing was chosen: then it is what they wear already.
    virtual Shared<BaseWardrobeItemModel> SelectedModel(WardrobeButtonType tab) const = 0;
    // What one step from the piece on show leads to: it is made ready meanwhile.
    virtual std::vector<Shared<BaseWardrobeItemModel>> Neighbours() const { return {}; }
};

} // namespace Code
