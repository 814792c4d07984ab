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
    std::optional<CostumesSaveData> GetSaveCostumes(int storyId, bool ignoreSlots) override;
    std::optional<HairStylesSaveData> GetSaveHairStyles(int storyId, bool ignoreSlots) override;
    std::optional<AccessoriesSaveData> GetSaveAccessories(int storyId, bool ignoreSlots) override;
    std::optional<AppearancesSaveData> GetSaveAppearances(int storyId, bool ignoreSlots) override;
    std::optional<MakeupSaveData> GetSaveMakeup(int storyId, bool ignoreSlots) override;
    std::optional<CostumesSaveData> GetCharacterSaveCostumes(int storyId, int characterId, bool ignoreSlots) override;
    std::optional<HairStylesSaveData> GetCharacterSaveHairStyles(
        int storyId, int characterId, bool ignoreSlots) override;
    std::optional<AccessoriesSaveData> GetCharacterSaveAccessories(
        int storyId, int characterId, bool ignoreSlots) override;
    std::optional<AppearancesSaveData> GetCharacterSaveAppearances(
        int storyId, int characterId, bool ignoreSlots) override;
    std::optional<MakeupSaveData> GetCharacterSaveMakeup(int storyId, int characterId, bool ignoreSlots) override;

    void SetCostumesData(int storyId, CostumesSaveData saveData) override;
    void SetHairStylesData(int storyId, HairStylesSaveData saveData) override;
    void SetAccessoriesData(int storyId, AccessoriesSaveData saveData) override;
    void SetAppearancesData(int storyId, AppearancesSaveData saveData) override;
    void SetMakeupData(int storyId, MakeupSaveData saveData) override;
    void SetCharacterCostumesData(int storyId, int characterId, CostumesSaveData saveData) override;
    void SetCharacterHairStylesData(int storyId, int characterId, HairStylesSaveData saveData) override;
    void SetCharacterAccessoriesData(int storyId, int characterId, AccessoriesSaveData saveData) override;
    void SetCharacterAppearancesData(int storyId, int characterId, AppearancesSaveData saveData) override;
    void SetCharacterMakeupData(int storyId, int characterId, MakeupSaveData saveData) override;

protected:
    // Throws when the active slot's save isn't loaded.
    const StoryGameData& ActiveData(int storyId);
    // False when it isn't.
    bool ChangeActiveData(int storyId, const std::function<void(StoryGameData&)>& change);

    StoryModelCache* _cache = nullptr;

private:
    using CharacterData = StoryWardrobeCharactersData::CharacterData;

    template <class Kind>
    std::optional<typename Kind::Record> Get(int storyId, bool ignoreSlots);
    template <class Kind>
    std::optional<typename Kind::Record> Get(int storyId, int characterId, bool ignoreSlots);
    template <class Kind>
    void Set(int storyId, typename Kind::Record record);
    template <class Kind>
    void Set(int storyId, int characterId, typename Kind::Record record);
};

} // namespace Code
