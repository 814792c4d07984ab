#include "save/slots/SlotsWardrobe.h"

#include "save/ISaverService.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

namespace {

using CharacterData = StoryWardrobeCharactersData::CharacterData;

// Where each kind of item lies: in the global game data, in its own record, in the slot's data, and there in what was
// worn in a chapter.
struct Costumes
{
    using Record = CostumesSaveData;
    static constexpr auto OfHero = &UserGameData::savedCostumes;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersCostumes;
    static constexpr auto InSlot = &StoryGameData::currentCostumeId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentCostumeId;
    static constexpr auto InChapter = &ChapterEquippedItems::CostumeId;
    static constexpr auto InChapterOfCharacters = &ChapterEquippedItems::CharactersCostumes;
};
struct HairStyles
{
    using Record = HairStylesSaveData;
    static constexpr auto OfHero = &UserGameData::savedHairStyles;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersHairStyles;
    static constexpr auto InSlot = &StoryGameData::currentHairStylesId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentHairStylesId;
    static constexpr auto InChapter = &ChapterEquippedItems::HairStyleId;
    static constexpr auto InChapterOfCharacters = &ChapterEquippedItems::CharactersHairStyles;
};
struct Accessories
{
    using Record = AccessoriesSaveData;
    static constexpr auto OfHero = &UserGameData::savedAccessories;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersAccessories;
    static constexpr auto InSlot = &StoryGameData::currentAccessoryId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentAccessoryId;
    static constexpr auto InChapter = &ChapterEquippedItems::AccessoryId;
    static constexpr auto InChapterOfCharacters = &ChapterEquippedItems::CharactersAccessories;
};
struct Appearances
{
    using Record = AppearancesSaveData;
    static constexpr auto OfHero = &UserGameData::savedAppearances;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersAppearances;
    static constexpr auto InSlot = &StoryGameData::currentAppearanceId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentAppearanceId;
    static constexpr auto InChapter = &ChapterEquippedItems::AppearanceId;
    static constexpr auto InChapterOfCharacters = &ChapterEquippedItems::CharactersAppearances;
};
struct Makeup
{
    using Record = MakeupSaveData;
    static constexpr auto OfHero = &UserGameData::savedMakeup;
    static constexpr auto OfCharacters = &UserGameData::savedCharactersMakeup;
    static constexpr auto InSlot = &StoryGameData::currentMakeupId;
    static constexpr auto InSlotOfCharacter = &CharacterData::currentMakeupId;
    static constexpr auto InChapter = &ChapterEquippedItems::MakeupId;
    static constexpr auto InChapterOfCharacters = &ChapterEquippedItems::CharactersMakeup;
};

// Who was dressed on another device may wear something before this one has heard what they own.
template <class Record>
void Wear(std::optional<Record>& record, int itemId)
{
    if (!record && itemId != 0)
        record.emplace();
    if (record)
        CurrentItem(*record) = itemId;
}

// With a difference of 0; any other puts on something else instead.
template <class Kind>
void PutOn(StoryGameData& slot, const ChapterEquippedItems& items, int difference)
{
    slot.*Kind::InSlot = items.*Kind::InChapter + difference;
    if (!slot.wardrobeCharactersData)
        return;
    const auto& ofCharacters = items.*Kind::InChapterOfCharacters;
    auto& characters = slot.wardrobeCharactersData->wardrobeCharactersData;
    for (auto one = characters.begin(); one != characters.end(); ++one)
        one.value().*Kind::InSlotOfCharacter =
            (ofCharacters.contains(one.key()) ? ofCharacters.at(one.key()) : 0) + difference;
}

} // namespace

std::invalid_argument SlotsWardrobe::NoActiveSlot(StorySlot slot)
{
    return std::invalid_argument("no active slot for story: " + std::to_string(slot.StoryId));
}

const StoryGameData& SlotsWardrobe::DataOf(StorySlot slot)
{
    const auto save = _cache->Find(slot);
    if (!save)
        throw NoActiveSlot(slot);
    return *save->GameData;
}

// Where a story was never begun there is no slot to ask, and nobody wears anything.
template <class Kind>
std::optional<typename Kind::Record> SlotsWardrobe::Get(StorySlot slot, bool ignoreSlots)
{
    const auto& records = _saver->GetGameData().*Kind::OfHero;
    auto record = records.contains(slot.StoryId) ? records.at(slot.StoryId) : std::nullopt;
    if (!ignoreSlots && (record || _cache->Find(slot)))
        Wear(record, DataOf(slot).*Kind::InSlot);
    return record;
}

template <class Kind>
std::optional<typename Kind::Record> SlotsWardrobe::Get(StorySlot slot, int characterId, bool ignoreSlots)
{
    const auto& stories = _saver->GetGameData().*Kind::OfCharacters;
    const bool hasRecord = stories.contains(slot.StoryId) && stories.at(slot.StoryId).contains(characterId);
    auto record = hasRecord ? stories.at(slot.StoryId).at(characterId) : std::nullopt;
    if (!ignoreSlots && (record || _cache->Find(slot))) {
        const auto& characters = DataOf(slot).wardrobeCharactersData;
        const bool isKnown = characters && characters->wardrobeCharactersData.contains(characterId);
        Wear(record, isKnown ? characters->wardrobeCharactersData.at(characterId).*Kind::InSlotOfCharacter : 0);
    }
    return record;
}

template <class Kind>
void SlotsWardrobe::Set(StorySlot slot, typename Kind::Record record)
{
    _cache->Change(slot, [&](StoryGameData& data) { data.*Kind::InSlot = CurrentItem(record); });
    UserGameData changes;
    (changes.*Kind::OfHero)[slot.StoryId] = std::move(record);
    _saver->ChangeGameData(changes);
}

template <class Kind>
void SlotsWardrobe::Set(StorySlot slot, int characterId, typename Kind::Record record)
{
    _cache->Change(slot, [&](StoryGameData& data) {
        if (auto& characters = data.wardrobeCharactersData)
            characters->wardrobeCharactersData[characterId].*Kind::InSlotOfCharacter = CurrentItem(record);
    });
    UserGameData changes;
    (changes.*Kind::OfCharacters)[slot.StoryId][characterId] = std::move(record);
    _saver->ChangeGameData(changes);
}

void SlotsWardrobe::Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear)
{
    _cache->Choose(slot, itemId, wear);
}

void SlotsWardrobe::WearAsBefore(StorySlot slot, int chapterOrder)
{
    ChapterEquippedItems before;
    _cache->Change(slot, [&](StoryGameData& data) {
        if (!data.chaptersEquippedItems)
            return;
        int nearest = 0;
        for (const auto& [order, items] : data.chaptersEquippedItems->Data[slot.StoryId])
            if (order > nearest && order < chapterOrder) {
                nearest = order;
                before = items;
            }
        data.chaptersEquippedItems->ForgetFrom(slot.StoryId, chapterOrder > 1 ? chapterOrder : 0);
    });
    Choose(slot, 0, [&](int difference) {
        _cache->Change(slot, [&](StoryGameData& data) {
            PutOn<Costumes>(data, before, difference);
            PutOn<HairStyles>(data, before, difference);
            PutOn<Accessories>(data, before, difference);
            PutOn<Appearances>(data, before, difference);
            PutOn<Makeup>(data, before, difference);
        });
    });
}

bool SlotsWardrobe::HasWardrobeSaveData(int storyId) const
{
    return _saver->HasWardrobeSaveData(storyId);
}

std::optional<CostumesSaveData> SlotsWardrobe::GetSaveCostumes(StorySlot slot, bool ignoreSlots)
{
    return Get<Costumes>(slot, ignoreSlots);
}
std::optional<CostumesSaveData> SlotsWardrobe::GetCharacterSaveCostumes(
    StorySlot slot, int characterId, bool ignoreSlots)
{
    return Get<Costumes>(slot, characterId, ignoreSlots);
}
void SlotsWardrobe::SetCostumesData(StorySlot slot, CostumesSaveData saveData)
{
    Set<Costumes>(slot, std::move(saveData));
}
void SlotsWardrobe::SetCharacterCostumesData(StorySlot slot, int characterId, CostumesSaveData saveData)
{
    Set<Costumes>(slot, characterId, std::move(saveData));
}

std::optional<HairStylesSaveData> SlotsWardrobe::GetSaveHairStyles(StorySlot slot, bool ignoreSlots)
{
    return Get<HairStyles>(slot, ignoreSlots);
}
std::optional<HairStylesSaveData> SlotsWardrobe::GetCharacterSaveHairStyles(
    StorySlot slot, int characterId, bool ignoreSlots)
{
    return Get<HairStyles>(slot, characterId, ignoreSlots);
}
void SlotsWardrobe::SetHairStylesData(StorySlot slot, HairStylesSaveData saveData)
{
    Set<HairStyles>(slot, std::move(saveData));
}
void SlotsWardrobe::SetCharacterHairStylesData(StorySlot slot, int characterId, HairStylesSaveData saveData)
{
    Set<HairStyles>(slot, characterId, std::move(saveData));
}

std::optional<AccessoriesSaveData> SlotsWardrobe::GetSaveAccessories(StorySlot slot, bool ignoreSlots)
{
    return Get<Accessories>(slot, ignoreSlots);
}
std::optional<AccessoriesSaveData> SlotsWardrobe::GetCharacterSaveAccessories(
    StorySlot slot, int characterId, bool ignoreSlots)
{
    return Get<Accessories>(slot, characterId, ignoreSlots);
}
void SlotsWardrobe::SetAccessoriesData(StorySlot slot, AccessoriesSaveData saveData)
{
    Set<Accessories>(slot, std::move(saveData));
}
void SlotsWardrobe::SetCharacterAccessoriesData(StorySlot slot, int characterId, AccessoriesSaveData saveData)
{
    Set<Accessories>(slot, characterId, std::move(saveData));
}

std::optional<AppearancesSaveData> SlotsWardrobe::GetSaveAppearances(StorySlot slot, bool ignoreSlots)
{
    return Get<Appearances>(slot, ignoreSlots);
}
std::optional<AppearancesSaveData> SlotsWardrobe::GetCharacterSaveAppearances(
    StorySlot slot, int characterId, bool ignoreSlots)
{
    return Get<Appearances>(slot, characterId, ignoreSlots);
}
void SlotsWardrobe::SetAppearancesData(StorySlot slot, AppearancesSaveData saveData)
{
    Set<Appearances>(slot, std::move(saveData));
}
void SlotsWardrobe::SetCharacterAppearancesData(StorySlot slot, int characterId, AppearancesSaveData saveData)
{
    Set<Appearances>(slot, characterId, std::move(saveData));
}

std::optional<MakeupSaveData> SlotsWardrobe::GetSaveMakeup(StorySlot slot, bool ignoreSlots)
{
    return Get<Makeup>(slot, ignoreSlots);
}
std::optional<MakeupSaveData> SlotsWardrobe::GetCharacterSaveMakeup(StorySlot slot, int characterId, bool ignoreSlots)
{
    return Get<Makeup>(slot, characterId, ignoreSlots);
}
void SlotsWardrobe::SetMakeupData(StorySlot slot, MakeupSaveData saveData)
{
    Set<Makeup>(slot, std::move(saveData));
}
void SlotsWardrobe::SetCharacterMakeupData(StorySlot slot, int characterId, MakeupSaveData saveData)
{
    Set<Makeup>(slot, characterId, std::move(saveData));
}

} // namespace Code
