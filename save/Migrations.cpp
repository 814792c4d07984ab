/*
 * Raises a slot's data to the current version in place. Data of version 2.0 only gets the new
 * number, while older data is first filled from the values given to this object.
 */
#include "save/Migrations.h"

namespace Code {

void Migrations::Upgrade(StoryGameData& data) const
{
    // Data without a version counts as 1.0.
    if (data.version.isEmpty() || data.version == "1.0")
        AddWhatSlotsHave(data);
    else if (data.version != "2.0" && data.version != StoryGameData::CurrentVersion)
        throw std::invalid_argument("No migration found for version '" + data.version.toStdString() + "'.");
    data.version = StoryGameData::CurrentVersion;
}

void Migrations::AddWhatSlotsHave(StoryGameData& data) const
{
    if (!data.slotMetaData)
        data.slotMetaData = SlotMetaData{.IsOpen = true, .ViewState = SlotViewState::Active};
    if (!data.statsCostumes)
        data.statsCostumes = StatsCostumesDataChapters();
    // Unlike the two above, these are overwritten whatever they hold. A second Upgrade doesn't
    // come here, as the version is current by then.
    data.chaptersEquippedItems = Equipment;
    data.wardrobeCharactersOrder = Orders;
    data.currentCostumeId = Costumes.CurrentCostumeId;
    data.currentHairStylesId = HairStyles.CurrentCostumeId;
    data.currentAppearanceId = Appearances.CurrentId;
}

} // namespace Code
