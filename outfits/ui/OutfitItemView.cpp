/*
 * Hands a card's picture to the composite view, at the start and whenever the card changes: a
 * pack's icon as the only layer, or the layers of the entry's first outfit.
 */
#include "outfits/ui/OutfitItemView.h"

#include "outfits/ui/OutfitItemViewBuilder.h"

namespace Code {

void OutfitItemView::Awake()
{
    connect(this, &OutfitItemView::cardChanged, this, &OutfitItemView::ShowPicture);
    ShowPicture();
}

void OutfitItemView::ShowPicture()
{
    if (!_card)
        return;
    const auto& entry = _card->Entry();
    if (entry.IsShownAsPack())
        _compositeView->Show({{entry.Pack->IconPath}}, 0, 1, {});
    else
        OutfitItemViewBuilder::Create(*_compositeView)
            .SetBounds(_lowerBound, _upperBound)
            .SetModel(*entry.Outfits.front());
}

} // namespace Code
