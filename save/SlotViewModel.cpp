/*
 * Takes a slot's state from its save; a resting slot, or one without save or metadata, gives
 * Blocked.
 */
#include "save/SlotViewModel.h"

namespace Code {

SlotViewState SlotViewModel::ViewState() const
{
    const auto* data = !IsResting && StoryModel && StoryModel->GameData ? &*StoryModel->GameData : nullptr;
    return data && data->slotMetaData ? data->slotMetaData->ViewState : SlotViewState::Blocked;
}

} // namespace Code
