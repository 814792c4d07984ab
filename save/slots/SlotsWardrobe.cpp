#include "save/slots/SlotsWardrobe.h"

#include "save/ISaverService.h"
#include "save/slots/StoryModelCache.h"

namespace Code {

namespace {

using CharacterData = StoryWardrobeCharactersData::CharacterData;

// Where each kind of item lies: in the global game data, in its own record, in the slot's data, and there in what was
// worn in a chapter.
template <class Record>
struct Places
{
    RecordsByStory<Record> UserGameData::* OfHero;
    RecordsByStoryAndCharacter<Record> UserGameData::* OfCharacters;
    int StoryGameData::* InSlot;
    int CharacterData::* InSlotOfCharacter;
    int ChapterEquippedItems::* InChapter;
    OrderedMap<int, int> ChapterEquippedItems::* InChapterOfCharacters;
};
constexpr std::tuple Kinds{
    Places<CostumesSaveData>{&UserGameData::savedCostumes, &UserGameData::savedCharactersCostumes,
        &StoryGameData::currentCostumeId, &CharacterData::currentCostumeId, &ChapterEquippedItems::CostumeId,
        &ChapterEquippedItems::CharactersCostumes},
    Places<HairStylesSaveData>{&UserGameData::savedHairStyles, &UserGameData::savedCharactersHairStyles,
        &StoryGameData::currentHairStylesId, &CharacterData::currentHairStylesId, &ChapterEquippedItems::HairStyleId,
        &ChapterEquippedItems::CharactersHairStyles},
    Places<AccessoriesSaveData>{&UserGameData::savedAccessories, &UserGameData::savedCharactersAccessories,
        &StoryGameData::currentAccessoryId, &CharacterData::currentAccessoryId, &ChapterEquippedItems::AccessoryId,
        &ChapterEquippedItems::CharactersAccessories},
    Places<AppearancesSaveData>{&UserGameData::savedAppearances, &UserGameData::savedCharactersAppearances,
        &StoryGameData::currentAppearanceId, &CharacterData::currentAppearanceId, &ChapterEquippedItems::AppearanceId,
        &ChapterEquippedItems::CharactersAppearances},
    Places<MakeupSaveData>{&UserGameData::savedMakeup, &UserGameData::savedCharactersMakeup,
        &StoryGameData::currentMakeupId, &CharacterData::currentMakeupId, &ChapterEquippedItems::MakeupId,
        &ChapterEquippedItems::CharactersMakeup},
};
template <class Record>
constexpr auto& Kind = std::get<Places<Record>>(Kinds);

template <class Value>
Value ValueIn(const OrderedMap<int, Value>& values, int key)
{
    return values.contains(key) ? values.at(key) : Value();
}

// Who was dressed on another device may wear something before this one has heard what they own.
template <class Record>
void Wear(std::optional<Record>& record, int itemId)
{
    if (!record && itemId != 0)
        record.emplace();
    if (record)
        CurrentItem(*record) = itemId;
}

// Puts on what was worn in a chapter. With a `difference` other than 0 these are ids that nothing has:
// StoryModelCache::Choose finds out by them what the player changes.
void PutOn(const auto& kind, StoryGameData& slot, const ChapterEquippedItems& items, int difference)
{
    slot.*kind.InSlot = items.*kind.InChapter + difference;
    if (!slot.wardrobeCharactersData)
        return;
    auto& characters = slot.wardrobeCharactersData->wardrobeCharactersData;
    for (auto one = characters.begin(); one != characters.end(); ++one)
        one.value().*kind.InSlotOfCharacter = ValueIn(items.*kind.InChapterOfCharacters, one.key()) + difference;
}

} // namespace

void SlotsWardrobe::Construct(ISaverService& saver, StoryModelCache& cache)
{
    _saver = &saver;
    _cache = &cache;
}

// Where a story was never begun there is no slot to ask, and nobody wears anything.
WardrobeRecord SlotsWardrobe::GetRecord(StorySlot slot, int characterId, WardrobeRecord kind, bool ignoreSlots)
{
    const auto get = [&]<class Record>(std::optional<Record>& record) {
        const auto& data = _saver->GetGameData();
        const auto& ofCharacters = data.*Kind<Record>.OfCharacters;
        if (characterId == 0)
            record = ValueIn(data.*Kind<Record>.OfHero, slot.StoryId);
        else if (ofCharacters.contains(slot.StoryId))
            record = ValueIn(ofCharacters.at(slot.StoryId), characterId);
        if (ignoreSlots || (!record && !_cache->Find(slot)))
            return;
        const auto save = _cache->Get(slot);
        const auto& inSlot = *save->GameData;
        const auto& characters = inSlot.wardrobeCharactersData;
        int worn = 0;
        if (characterId == 0)
            worn = inSlot.*Kind<Record>.InSlot;
        else if (characters)
            worn = ValueIn(characters->wardrobeCharactersData, characterId).*Kind<Record>.InSlotOfCharacter;
        Wear(record, worn);
    };
    std::visit(get, kind);
    return kind;
}

void SlotsWardrobe::SetRecord(StorySlot slot, int characterId, WardrobeRecord record)
{
    UserGameData changes;
    const auto set = [&]<class Record>(const std::optional<Record>& one) {
        _cache->Change(slot, [&](StoryGameData& data) {
            if (characterId == 0)
                data.*Kind<Record>.InSlot = CurrentItem(*one);
            else if (auto& characters = data.wardrobeCharactersData)
                characters->wardrobeCharactersData[characterId].*Kind<Record>.InSlotOfCharacter = CurrentItem(*one);
        });
        if (characterId == 0)
            (changes.*Kind<Record>.OfHero)[slot.StoryId] = one;
        else
            (changes.*Kind<Record>.OfCharacters)[slot.StoryId][characterId] = one;
    };
    std::visit(set, record);
    _saver->ChangeGameData(changes);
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
    _cache->Choose(slot, 0, [&](int difference) {
        _cache->Change(slot, [&](StoryGameData& data) {
            std::apply([&](const auto&... kind) { (PutOn(kind, data, before, difference), ...); }, Kinds);
        });
    });
}

} // namespace Code
