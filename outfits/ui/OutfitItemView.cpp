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
    const auto& [outfits, pack] = _card->Entry();
    if (pack)
        _compositeView->Show({{pack->IconPath}}, 0, 1, {});
    else
        OutfitItemViewBuilder::Create(*_compositeView).SetBounds(_lowerBound, _upperBound).SetModel(*outfits.front());
}

} // namespace Code
