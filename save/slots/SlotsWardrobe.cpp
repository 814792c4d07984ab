#include "save/slots/SlotsWardrobe.h"

#include "save/ISaverService.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

namespace {

using CharacterData = StoryWardrobeCharactersData::CharacterData;

// Where a kind of clothes lies: what is owned in the global game data, what is worn in the slot's.
template <class Record>
struct Places
{
    RecordsByStory<Record> UserGameData::*OfHero;
    RecordsByStoryAndCharacter<Record> UserGameData::*OfCharacters;
    int StoryGameData::*InSlot;
    int CharacterData::*InSlotOfCharacter;
};

auto WithPlaces(EquippedItemType kind, const auto& work)
{
    switch (kind) {
    case EquippedItemType::Costume:
        return work(Places{&UserGameData::savedCostumes, &UserGameData::savedCharactersCostumes,
            &StoryGameData::currentCostumeId, &CharacterData::currentCostumeId});
    case EquippedItemType::HairStyle:
        return work(Places{&UserGameData::savedHairStyles, &UserGameData::savedCharactersHairStyles,
            &StoryGameData::currentHairStylesId, &CharacterData::currentHairStylesId});
    case EquippedItemType::Appearance:
        return work(Places{&UserGameData::savedAppearances, &UserGameData::savedCharactersAppearances,
            &StoryGameData::currentAppearanceId, &CharacterData::currentAppearanceId});
    case EquippedItemType::Accessory:
        return work(Places{&UserGameData::savedAccessories, &UserGameData::savedCharactersAccessories,
            &StoryGameData::currentAccessoryId, &CharacterData::currentAccessoryId});
    case EquippedItemType::Makeup:
        return work(Places{&UserGameData::savedMakeup, &UserGameData::savedCharactersMakeup,
            &StoryGameData::currentMakeupId, &CharacterData::currentMakeupId});
    }
    throw std::invalid_argument("no kind of clothes: " + std::to_string(int(kind)));
}

ClothesSaveData ToClothes(const ClothesSaveData& record)
{
    return record;
}
ClothesSaveData ToClothes(const CostumesSaveData& record)
{
    return {record.CurrentCostumeId, record.IncludedCostumes, {}};
}

void Fill(ClothesSaveData& record, ClothesSaveData clothes)
{
    record = std::move(clothes);
}
void Fill(CostumesSaveData& record, ClothesSaveData clothes)
{
    record = {clothes.CurrentId, std::move(clothes.Included)};
}

template <class Records>
std::optional<ClothesSaveData> Find(const Records& records, int id)
{
    const auto found = records.find(id);
    return found == records.end() || !found->second ? std::nullopt : std::optional(ToClothes(*found->second));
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

void SlotsWardrobe::Choose(StorySlot slot, int itemId, const std::function<void(int)>& wear)
{
    _cache->Choose(slot, itemId, wear);
}

bool SlotsWardrobe::HasWardrobeSaveData(int storyId) const
{
    return _saver->HasWardrobeSaveData(storyId);
}

std::optional<ClothesSaveData> SlotsWardrobe::GetClothes(StorySlot slot, int characterId, EquippedItemType kind)
{
    return WithPlaces(kind, [&](auto places) {
        const auto& data = _saver->GetGameData();
        std::optional<ClothesSaveData> clothes;
        if (characterId == 0)
            clothes = Find(data.*places.OfHero, slot.StoryId);
        else if (const auto& stories = data.*places.OfCharacters; stories.contains(slot.StoryId))
            clothes = Find(stories.at(slot.StoryId), characterId);
        // Where a story was never begun there is no slot to ask, and nobody wears anything.
        if (!clothes && !_cache->Find(slot))
            return clothes;

        const auto& worn = DataOf(slot);
        int id = 0;
        if (characterId == 0)
            id = worn.*places.InSlot;
        else if (const auto& others = worn.wardrobeCharactersData;
                 others && others->wardrobeCharactersData.contains(characterId))
            id = others->wardrobeCharactersData.at(characterId).*places.InSlotOfCharacter;
        // Who was dressed on another device may wear something before this one has heard what they own.
        if (!clothes && id != 0)
            clothes.emplace();
        if (clothes)
            clothes->CurrentId = id;
        return clothes;
    });
}

void SlotsWardrobe::SetClothes(StorySlot slot, int characterId, EquippedItemType kind, ClothesSaveData clothes)
{
    WithPlaces(kind, [&](auto places) {
        _cache->Change(slot, [&](StoryGameData& data) {
            if (characterId == 0)
                data.*places.InSlot = clothes.CurrentId;
            else if (auto& others = data.wardrobeCharactersData)
                others->wardrobeCharactersData[characterId].*places.InSlotOfCharacter = clothes.CurrentId;
        });
        UserGameData changes;
        auto& record = characterId == 0 ? (changes.*places.OfHero)[slot.StoryId]
                                        : (changes.*places.OfCharacters)[slot.StoryId][characterId];
        Fill(record.emplace(), std::move(clothes));
        _saver->ChangeGameData(changes);
    });
}

} // namespace Code
