#include "save/slots/SlotsWardrobe.h"

#include "save/ISaverService.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

namespace {

using CharacterData = StoryWardrobeCharactersData::CharacterData;

// Where each kind of item lies: in the global game data, in its own record, in the slot's data.
struct Costumes
{
    using Record = CostumesSaveData;
    static constexpr auto OfHero = &UserGameData::savedCostumes;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersCostumes;
    static constexpr auto InSlot = &StoryGameData::currentCostumeId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentCostumeId;
};
struct HairStyles
{
    using Record = HairStylesSaveData;
    static constexpr auto OfHero = &UserGameData::savedHairStyles;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersHairStyles;
    static constexpr auto InSlot = &StoryGameData::currentHairStylesId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentHairStylesId;
};
struct Accessories
{
    using Record = AccessoriesSaveData;
    static constexpr auto OfHero = &UserGameData::savedAccessories;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersAccessories;
    static constexpr auto InSlot = &StoryGameData::currentAccessoryId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentAccessoryId;
};
struct Appearances
{
    using Record = AppearancesSaveData;
    static constexpr auto OfHero = &UserGameData::savedAppearances;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersAppearances;
    static constexpr auto InSlot = &StoryGameData::currentAppearanceId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentAppearanceId;
};
struct Makeup
{
    using Record = MakeupSaveData;
    static constexpr auto OfHero = &UserGameData::savedMakeup;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersMakeup;
    static constexpr auto InSlot = &StoryGameData::currentMakeupId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentMakeupId;
};

} // namespace

const StoryGameData& SlotsWardrobe::ActiveData(int storyId)
{
    const auto save = _cache->Find(storyId, GetActiveSlotIndex(storyId));
    if (!save)
        throw std::invalid_argument("no active slot for story: " + std::to_string(storyId));
    return *save->GameData;
}

bool SlotsWardrobe::ChangeActiveData(int storyId, const std::function<void(StoryGameData&)>& change)
{
    return _cache->Change(storyId, GetActiveSlotIndex(storyId), change);
}

template <class Kind>
std::optional<typename Kind::Record> SlotsWardrobe::Get(int storyId, bool ignoreSlots)
{
    const auto& records = _saver->GetGameData().*Kind::OfHero;
    auto record = records.contains(storyId) ? records.at(storyId) : std::nullopt;
    if (record && !ignoreSlots)
        CurrentItem(*record) = ActiveData(storyId).*Kind::InSlot;
    return record;
}

template <class Kind>
std::optional<typename Kind::Record> SlotsWardrobe::Get(int storyId, int characterId, bool ignoreSlots)
{
    const auto& stories = _saver->GetGameData().*Kind::OfCharacters;
    if (!stories.contains(storyId) || !stories.at(storyId).contains(characterId))
        return std::nullopt;
    auto record = stories.at(storyId).at(characterId);
    if (record && !ignoreSlots) {
        const auto& characters = ActiveData(storyId).wardrobeCharactersData;
        const bool isKnown = characters && characters->wardrobeCharactersData.contains(characterId);
        CurrentItem(*record) =
            isKnown ? characters->wardrobeCharactersData.at(characterId).*Kind::InSlotOfCharacter : 0;
    }
    return record;
}

template <class Kind>
void SlotsWardrobe::Set(int storyId, typename Kind::Record record)
{
    ChangeActiveData(storyId, [&](StoryGameData& slot) { slot.*Kind::InSlot = CurrentItem(record); });
    UserGameData changes;
    (changes.*Kind::OfHero)[storyId] = std::move(record);
    _saver->ChangeGameData(changes);
}

template <class Kind>
void SlotsWardrobe::Set(int storyId, int characterId, typename Kind::Record record)
{
    ChangeActiveData(storyId, [&](StoryGameData& slot) {
        if (auto& characters = slot.wardrobeCharactersData)
            characters->wardrobeCharactersData[characterId].*Kind::InSlotOfCharacter = CurrentItem(record);
    });
    UserGameData changes;
    (changes.*Kind::OfCharacters)[storyId][characterId] = std::move(record);
    _saver->ChangeGameData(changes);
}

bool SlotsWardrobe::HasWardrobeSaveData(int storyId) const
{
    return _saver->HasWardrobeSaveData(storyId);
}

std::optional<CostumesSaveData> SlotsWardrobe::GetSaveCostumes(int storyId, bool ignoreSlots)
{
    return Get<Costumes>(storyId, ignoreSlots);
}
std::optional<CostumesSaveData> SlotsWardrobe::GetCharacterSaveCostumes(int storyId, int characterId, bool ignoreSlots)
{
    return Get<Costumes>(storyId, characterId, ignoreSlots);
}
void SlotsWardrobe::SetCostumesData(int storyId, CostumesSaveData saveData)
{
    Set<Costumes>(storyId, std::move(saveData));
}
void SlotsWardrobe::SetCharacterCostumesData(int storyId, int characterId, CostumesSaveData saveData)
{
    Set<Costumes>(storyId, characterId, std::move(saveData));
}

std::optional<HairStylesSaveData> SlotsWardrobe::GetSaveHairStyles(int storyId, bool ignoreSlots)
{
    return Get<HairStyles>(storyId, ignoreSlots);
}
std::optional<HairStylesSaveData> SlotsWardrobe::GetCharacterSaveHairStyles(
    int storyId, int characterId, bool ignoreSlots)
{
    return Get<HairStyles>(storyId, characterId, ignoreSlots);
}
void SlotsWardrobe::SetHairStylesData(int storyId, HairStylesSaveData saveData)
{
    Set<HairStyles>(storyId, std::move(saveData));
}
void SlotsWardrobe::SetCharacterHairStylesData(int storyId, int characterId, HairStylesSaveData saveData)
{
    Set<HairStyles>(storyId, characterId, std::move(saveData));
}

std::optional<AccessoriesSaveData> SlotsWardrobe::GetSaveAccessories(int storyId, bool ignoreSlots)
{
    return Get<Accessories>(storyId, ignoreSlots);
}
std::optional<AccessoriesSaveData> SlotsWardrobe::GetCharacterSaveAccessories(
    int storyId, int characterId, bool ignoreSlots)
{
    return Get<Accessories>(storyId, characterId, ignoreSlots);
}
void SlotsWardrobe::SetAccessoriesData(int storyId, AccessoriesSaveData saveData)
{
    Set<Accessories>(storyId, std::move(saveData));
}
void SlotsWardrobe::SetCharacterAccessoriesData(int storyId, int characterId, AccessoriesSaveData saveData)
{
    Set<Accessories>(storyId, characterId, std::move(saveData));
}

std::optional<AppearancesSaveData> SlotsWardrobe::GetSaveAppearances(int storyId, bool ignoreSlots)
{
    return Get<Appearances>(storyId, ignoreSlots);
}
std::optional<AppearancesSaveData> SlotsWardrobe::GetCharacterSaveAppearances(
    int storyId, int characterId, bool ignoreSlots)
{
    return Get<Appearances>(storyId, characterId, ignoreSlots);
}
void SlotsWardrobe::SetAppearancesData(int storyId, AppearancesSaveData saveData)
{
    Set<Appearances>(storyId, std::move(saveData));
}
void SlotsWardrobe::SetCharacterAppearancesData(int storyId, int characterId, AppearancesSaveData saveData)
{
    Set<Appearances>(storyId, characterId, std::move(saveData));
}

std::optional<MakeupSaveData> SlotsWardrobe::GetSaveMakeup(int storyId, bool ignoreSlots)
{
    return Get<Makeup>(storyId, ignoreSlots);
}
std::optional<MakeupSaveData> SlotsWardrobe::GetCharacterSaveMakeup(int storyId, int characterId, bool ignoreSlots)
{
    return Get<Makeup>(storyId, characterId, ignoreSlots);
}
void SlotsWardrobe::SetMakeupData(int storyId, MakeupSaveData saveData)
{
    Set<Makeup>(storyId, std::move(saveData));
}
void SlotsWardrobe::SetCharacterMakeupData(int storyId, int characterId, MakeupSaveData saveData)
{
    Set<Makeup>(storyId, characterId, std::move(saveData));
}

} // namespace Code
