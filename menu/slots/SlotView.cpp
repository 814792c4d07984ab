/*
 * Passes a press on with the tile's number and currently shown state.
 */
#include "menu/slots/SlotView.h"

namespace Code {

void SlotView::Awake()
{
    _clicks = _button->Clicked.Subscribe([this] { OnClicked(_slotIndex, _slotViewState); });
}

} // namespace Code
