/*
 * Keeps the index of the chosen size and tells listeners only when the user picks another.
 */
#include "menu/settings/FontSizeDropDownList.h"

namespace Code {

void FontSizeDropDownList::SetInitialState(int size)
{
    // indexOf gives -1 for an unknown size, which becomes 0.
    SetIndex(std::max(0, int(Sizes().indexOf(size))));
}

void FontSizeDropDownList::choose(int index)
{
    if (index == _index)
        return;
    SetIndex(index);
    ChangedFontSizeAction(Sizes().at(index));
}

void FontSizeDropDownList::SetIndex(int index)
{
    _index = index;
    emit indexChanged();
}

} // namespace Code
