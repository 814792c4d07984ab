/*
 * Keeps a record of what the hero and the other characters wear in each chapter of a slot, and
 * puts those clothes on when a chapter begins. PrepareForChapter builds a record from the wardrobe
 * saves with the defaults beneath, stores it under the chapter's number and writes the same items
 * back into the wardrobe saves. Later changes go through OnEquippedItemForCharacter, which alters
 * a record only if it is there already, so preparation has to come first. The records live in
 * WardrobeSaves; the service itself holds nothing but pointers.
 */
#include "save/ChaptersEquippedItemsService.h"

#include "characters/CharacterModel.h"
#include "characters/IDefaultLooks.h"
#include "characters/LookItems.h"
#include "platform/Log.h"
#include "save/ISlotsProgress.h"
#include "save/WardrobeSaves.h"
#include "story/model/StoriesModelsStorage.h"

namespace Code {

namespace {

using CharacterItems = OrderedMap<int, int>;

// A missing default becomes 0, which stands for nothing worn.
int IdOf(const auto& item)
{
    return item ? item->Id : 0;
}

// What that person wears of a kind; 0 is the hero.
int& ItemOf(ChapterEquippedItems& items, int characterId, EquippedItemType kind)
{
    using Items = ChapterEquippedItems;
    // Both arrays follow the numeric values of EquippedItemType, not the order of the struct's
    // fields. Accessory is 3, so it leads to AccessoryId for the hero and to
    // CharactersAccessories[7] for character 7. A new kind needs an entry in both, or at() throws
    // std::out_of_range.
    constexpr std::array ofHero{
        &Items::CostumeId, &Items::HairStyleId, &Items::AppearanceId, &Items::AccessoryId, &Items::MakeupId};
    constexpr std::array ofCharacters{&Items::CharactersCostumes, &Items::CharactersHairStyles,
        &Items::CharactersAppearances, &Items::CharactersAccessories, &Items::CharactersMakeup};
    const auto index = size_t(kind);
    // For a character, the lookup itself adds an entry of 0 where there was none, and
    // PutOnCharacter takes such an entry as a choice instead of falling back to the default. So
    // this is for writing, not for looking.
    return characterId == 0 ? items.*ofHero.at(index) : (items.*ofCharacters.at(index))[characterId];
}

} // namespace

void ChaptersEquippedItemsService::Construct(StoriesModelsStorage& stories, WardrobeSaves& saves,
    const ISlotsProgress& progress, IMainCharacterModelsService* mainCharacter,
    INonMainCharactersModelsService* otherCharacters)
{
    _stories = &stories;
    _saves = &saves;
    _progress = &progress;
    _mainCharacter = mainCharacter;
    _otherCharacters = otherCharacters;
}

Task<> ChaptersEquippedItemsService::PrepareForChapter(StorySlot slot, Shared<ChapterModel> chapterModel)
{
    if (!chapterModel) {
        Log::Error("chapterModel is null");
        co_return;
    }
    const int number = NumberOf(slot, *chapterModel);
    // The number 0 can't be renumbered: it is shared by whatever is prepared before its chapter is
    // registered.
    const bool isRenumbered = number != 0 && _progress->GetChapterNumber(slot, chapterModel->id) != number;
    auto all = _saves->GetChaptersEquippedItemsData(slot).value_or(ChaptersEquippedItemsData());
    // A record that exists is kept, so preparing the same chapter again neither changes the
    // clothes nor saves.
    if (all.Data[slot.StoryId].contains(number) && !isRenumbered)
        co_return; // it has been begun
    const auto items = CurrentItems(slot);
    // With records 1 to 4 and the number 3, records 1 and 2 stay, 3 and 4 go, and 3 is written
    // afresh below.
    if (isRenumbered)
        all.ForgetFrom(slot.StoryId, number);
    all.Data[slot.StoryId][number] = items;
    _saves->SetChaptersEquippedItemsData(slot, std::move(all));
    PutOn(slot, items);
    // Not awaited, so the reader doesn't wait for it. The record and the clothes have to be set
    // before this, or the save would start without them.
    Forget(_saves->SaveStoryAndGameData(slot));
}

// What is put on before the story has begun belongs to no chapter: it is no sign that one was read.
int ChaptersEquippedItemsService::NumberOf(StorySlot slot, const ChapterModel& chapter) const
{
    return _progress->HasRegisteredChapter(slot, chapter.id) ? chapter.order : 0;
}

std::vector<int> ChaptersEquippedItemsService::DressedCharacters() const
{
    std::vector<int> ids;
    // Without that service the list is empty. Other methods rely on this: they use
    // _otherCharacters unchecked, but only for ids from this list.
    if (_otherCharacters)
        for (const auto& character : _otherCharacters->GetAllWardrobeSupportingCharacters())
            ids.push_back(character->Id);
    return ids;
}

// Only a composite wardrobe has a hair style of its own and defaults for the other characters;
// otherwise these stay 0 and empty. The hero's accessory, appearance and makeup each depend on a
// flag of the story. Without a main character service everything is 0, and the story isn't even
// looked up.
ChapterEquippedItems ChaptersEquippedItemsService::DefaultItems(int storyId) const
{
    ChapterEquippedItems items;
    if (!_mainCharacter)
        return items;
    const auto story = _stories->GetStoryModelById(storyId);
    if (!story)
        throw std::invalid_argument("story " + std::to_string(storyId) + " is not in the catalogue");
    const bool isComposite = story->isCompositeWardrobe;
    items.CostumeId =
        isComposite ? IdOf(_mainCharacter->GetDefaultCompositeCostume()) : IdOf(_mainCharacter->GetDefaultCostume());
    if (isComposite)
        items.HairStyleId = IdOf(_mainCharacter->GetDefaultHairStyle());
    if (story->supportsAccessories)
        items.AccessoryId = IdOf(_mainCharacter->GetDefaultAccessoryOrNull());
    if (story->hasChoiceAppearance)
        items.AppearanceId = IdOf(_mainCharacter->GetDefaultAppearance());
    if (story->supportsMakeup)
        items.MakeupId = IdOf(_mainCharacter->GetDefaultMakeup());
    if (!isComposite)
        return items;
    for (const int id : DressedCharacters()) {
        const auto take = [&](EquippedItemType kind, const auto& item) {
            // No default means no entry, which isn't the same as an entry of 0: PutOnCharacter
            // then looks for a default itself.
            if (item)
                ItemOf(items, id, kind) = item->Id;
        };
        take(EquippedItemType::Costume, _otherCharacters->GetDefaultCostume(id));
        take(EquippedItemType::HairStyle, _otherCharacters->GetDefaultHairStyle(id));
        take(EquippedItemType::Accessory, _otherCharacters->GetDefaultAccessoryOrNull(id));
        take(EquippedItemType::Appearance, _otherCharacters->GetDefaultAppearance(id));
    }
    return items;
}

// Lays the saved items over the defaults. With a default costume 5, a saved 12 gives 12, while a
// saved 0 or no record at all leaves 5.
ChapterEquippedItems ChaptersEquippedItemsService::CurrentItems(StorySlot slot) const
{
    auto items = DefaultItems(slot.StoryId);
    auto people = DressedCharacters();
    people.push_back(0);
    for (const int id : people) {
        const auto take = [&](EquippedItemType kind, const auto& record) {
            if (record && CurrentItem(*record) != 0)
                ItemOf(items, id, kind) = CurrentItem(*record);
        };
        take(EquippedItemType::Costume, _saves->Get<CostumesSaveData>(slot, id));
        take(EquippedItemType::HairStyle, _saves->Get<HairStylesSaveData>(slot, id));
        take(EquippedItemType::Appearance, _saves->Get<AppearancesSaveData>(slot, id));
        take(EquippedItemType::Accessory, _saves->Get<AccessoriesSaveData>(slot, id));
        if (id == 0)
            take(EquippedItemType::Makeup, _saves->Get<MakeupSaveData>(slot, id));
    }
    return items;
}

void ChaptersEquippedItemsService::PutOn(StorySlot slot, const ChapterEquippedItems& items)
{
    // The record is a copy, so the change counts only once Set has stored it. An item id of 0 is
    // written too and replaces what the hero wore; where there is no record, none is made.
    const auto wear = [&](auto record, int itemId) {
        if (!record)
            return;
        CurrentItem(*record) = itemId;
        _saves->Set(slot, 0, *record);
    };
    wear(_saves->GetSaveCostumes(slot, false), items.CostumeId);
    wear(_saves->GetSaveHairStyles(slot, false), items.HairStyleId);
    wear(_saves->GetSaveAccessories(slot, false), items.AccessoryId);
    wear(_saves->GetSaveAppearances(slot, false), items.AppearanceId);
    wear(_saves->GetSaveMakeup(slot, false), items.MakeupId);
    for (const int id : DressedCharacters())
        PutOnCharacter(slot, id, items);
}

void ChaptersEquippedItemsService::PutOnCharacter(StorySlot slot, int characterId, const ChapterEquippedItems& items)
{
    const auto wear = [&](auto record, const CharacterItems& worn, const auto& defaultItem) {
        // With neither a noted item nor a default, the saved clothes stay as they are. This check
        // also makes sure that defaultItem is there when the next line falls back to it.
        if (!record || (!worn.contains(characterId) && !defaultItem))
            return;
        CurrentItem(*record) = worn.contains(characterId) ? worn.at(characterId) : defaultItem->Id;
        _saves->Set(slot, characterId, *record);
    };
    wear(_saves->GetCharacterSaveCostumes(slot, characterId, false), items.CharactersCostumes,
        _otherCharacters->GetDefaultCostume(characterId));
    wear(_saves->GetCharacterSaveHairStyles(slot, characterId, false), items.CharactersHairStyles,
        _otherCharacters->GetDefaultHairStyle(characterId));
    wear(_saves->GetCharacterSaveAccessories(slot, characterId, false), items.CharactersAccessories,
        _otherCharacters->GetDefaultAccessoryOrNull(characterId));
    wear(_saves->GetCharacterSaveAppearances(slot, characterId, false), items.CharactersAppearances,
        _otherCharacters->GetDefaultAppearance(characterId));
    wear(_saves->GetCharacterSaveMakeup(slot, characterId, false), items.CharactersMakeup,
        _otherCharacters->GetDefaultMakeupOrNull(characterId));
}

Task<> ChaptersEquippedItemsService::OnEquippedItem(
    StorySlot slot, Shared<ChapterModel> chapterModel, EquippedItemType itemType, int itemId, bool needSave)
{
    return OnEquippedItemForCharacter(slot, std::move(chapterModel), 0, itemType, itemId, needSave);
}

Task<> ChaptersEquippedItemsService::OnEquippedItemForCharacter(StorySlot slot, Shared<ChapterModel> chapterModel,
    int characterId, EquippedItemType itemType, int itemId, bool needSave)
{
    // Changes below are made to a copy and reach the saves only through one of the two calls at
    // the end.
    auto all = _saves->GetChaptersEquippedItemsData(slot);
    if (!all || !all->Data.contains(slot.StoryId)) {
        Log::Error(QString("Not found chapters equipped wardrobe items for story %1)").arg(slot.StoryId));
        co_return;
    }
    auto& chapters = all->Data[slot.StoryId];
    const int number = NumberOf(slot, *chapterModel);
    // Checked first because chapters[number] would otherwise create a record in which everybody
    // wears nothing. The number changes from 0 to the chapter's order once it is registered, so a
    // record made before that isn't found here.
    if (!chapters.contains(number)) {
        Log::Error(QString("Not found equipped wardrobe items for story %1, chapter %2, chapter order %3")
                .arg(slot.StoryId)
                .arg(chapterModel->name, QString::number(chapterModel->order)));
        co_return;
    }
    ItemOf(chapters[number], characterId, itemType) = itemId;
    // With needSave the task ends when the save call has; otherwise the record is only handed to
    // the saves.
    if (needSave)
        co_await _saves->SaveChaptersEquippedItemsData(slot, *all);
    else
        _saves->SetChaptersEquippedItemsData(slot, *all);
}

} // namespace Code
