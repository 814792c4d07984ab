#include "save/Migrations.h"

namespace Code {

Migrations::Migrations(CostumesSaveData costumes, HairStylesSaveData hairStyles, AppearancesSaveData appearances,
    ChaptersEquippedItemsData equipment, std::vector<int> orders)
    : _costumes(std::move(costumes)), _hairStyles(std::move(hairStyles)), _appearances(std::move(appearances)),
      _equipment(std::move(equipment)), _orders(std::move(orders))
{
}

void Migrations::Upgrade(StoryGameData& data) const
{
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
    data.chaptersEquippedItems = _equipment;
    data.wardrobeCharactersOrder = _orders;
    data.currentCostumeId = _costumes.CurrentCostumeId;
    data.currentHairStylesId = _hairStyles.CurrentCostumeId;
    data.currentAppearanceId = _appearances.CurrentId;
}

} // namespace Code
