#pragma once

#include "save/slots/SlotsProgress.h"

namespace Code {

class StoryModelCache;

// The part of the slots' service that dresses people: the saver's records say what the player owns, the active slot
// what is worn in it.
class SlotsWardrobe : public SlotsProgress
{
public:
    bool HasWardrobeSaveData(int storyId) const override;
    std::optional<CostumesSaveData> GetSaveCostumes(StorySlot slot, bool ignoreSlots) override;
    std::optional<HairStylesSaveData> GetSaveHairStyles(StorySlot slot, bool ignoreSlots) override;
    std::optional<AccessoriesSaveData> GetSaveAccessories(StorySlot slot, bool ignoreSlots) override;
    std::optional<AppearancesSaveData> GetSaveAppearances(StorySlot slot, bool ignoreSlots) override;
    std::optional<MakeupSaveData> GetSaveMakeup(StorySlot slot, bool ignoreSlots) override;
    std::optional<CostumesSaveData> GetCharacterSaveCostumes(
        StorySlot slot, int characterId, bool ignoreSlots) override;
    std::optional<HairStylesSaveData> GetCharacterSaveHairStyles(
        StorySlot slot, int characterId, bool ignoreSlots) override;
    std::optional<AccessoriesSaveData> GetCharacterSaveAccessories(
        StorySlot slot, int characterId, bool ignoreSlots) override;
    std::optional<AppearancesSaveData> GetCharacterSaveAppearances(
        StorySlot slot, int characterId, bool ignoreSlots) override;
    std::optional<MakeupSaveData> GetCharacterSaveMakeup(StorySlot slot, int characterId, bool ignoreSlots) override;

    void SetCostumesData(StorySlot slot, CostumesSaveData saveData) override;
    void SetHairStylesData(StorySlot slot, HairStylesSaveData saveData) override;
    void SetAccessoriesData(StorySlot slot, AccessoriesSaveData saveData) override;
    void SetAppearancesData(StorySlot slot, AppearancesSaveData saveData) override;
    void SetMakeupData(StorySlot slot, MakeupSaveData saveData) override;
    void SetCharacterCostumesData(StorySlot slot, int characterId, CostumesSaveData saveData) override;
    void SetCharacterHairStylesData(StorySlot slot, int characterId, HairStylesSaveData saveData) override;
    void SetCharacterAccessoriesData(StorySlot slot, int characterId, AccessoriesSaveData saveData) override;
    void SetCharacterAppearancesData(StorySlot slot, int characterId, AppearancesSaveData saveData) override;
    void SetCharacterMakeupData(StorySlot slot, int characterId, MakeupSaveData saveData) override;
    void Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear) override;

protected:
    // What is asked about a slot that isn't loaded.
    static std::invalid_argument NoActiveSlot(StorySlot slot);
    // Throws when its save isn't loaded.
    const StoryGameData& DataOf(StorySlot slot);
    // That chapter begins anew: what was worn from there on is forgotten, and everybody wears what they did in the one
    // before it. Who is dressed for the first time wears nothing yet, which shows as the default clothes.
    void WearAsBefore(StorySlot slot, int chapterOrder);

    StoryModelCache* _cache = nullptr;

private:
    using CharacterData = StoryWardrobeCharactersData::CharacterData;

    template <class Kind>
    std::optional<typename Kind::Record> Get(StorySlot slot, bool ignoreSlots);
    template <class Kind>
    std::optional<typename Kind::Record> Get(StorySlot slot, int characterId, bool ignoreSlots);
    template <class Kind>
    void Set(StorySlot slot, typename Kind::Record record);
    template <class Kind>
    void Set(StorySlot slot, int characterId, typename Kind::Record record);
};

} // namespace Code
