#include "save/ChaptersEquippedItemsService.h"

#include "characters/CharacterModel.h"
#include "characters/IDefaultLooks.h"
#include "characters/LookItems.h"
#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "story/model/StoriesModelsStorage.h"

#include <ranges>

namespace Code {

namespace {

using CharacterItems = OrderedMap<int, int>;

int IdOf(const auto& item)
{
    return item ? item->Id : 0;
}

void SetIfThere(int& itemId, const auto& record)
{
    if (record)
        itemId = CurrentItem(*record);
}

void SetIfThere(CharacterItems& items, int characterId, const auto& record)
{
    if (record)
        items[characterId] = CurrentItem(*record);
}

void SetDefault(CharacterItems& items, int characterId, const auto& item)
{
    if (item)
        items[characterId] = item->Id;
}

} // namespace

void ChaptersEquippedItemsService::Construct(StoriesModelsStorage& stories, ISlotsService& slotsService,
    IMainCharacterModelsService* mainCharacter, INonMainCharactersModelsService* otherCharacters,
    IResetChaptersEquippedItemsService& resets)
{
    _stories = &stories;
    _slots = &slotsService;
    _mainCharacter = mainCharacter;
    _otherCharacters = otherCharacters;
    _resets = &resets;
}

Task<> ChaptersEquippedItemsService::PrepareForChapter(int storyId, Shared<ChapterModel> chapterModel)
{
    if (!chapterModel) {
        Log::Error("chapterModel is null");
        co_return;
    }
    const int order = chapterModel->order;
    auto all = _slots->GetChaptersEquippedItemsData(storyId).value_or(ChaptersEquippedItemsData());
    auto& chapters = all.Data[storyId];
    const bool isRestart = _resets->IsReset(storyId);
    _resets->SetReset(storyId, false);
    if (chapters.contains(order))
        co_return; // it has been begun, after a restart perhaps on another device
    if (isRestart) {
        int before = order - 1;
        while (before > 0 && !chapters.contains(before))
            --before;
        chapters[order] = before > 0 ? ChapterEquippedItems(chapters.at(before)) : DefaultItems(storyId);
    } else {
        chapters[order] = CurrentItems(storyId);
    }
    const auto items = chapters.at(order);
    _slots->SetChaptersEquippedItemsData(storyId, std::move(all));
    PutOn(storyId, items);
    co_await _slots->SaveStoryAndGameData(storyId);
}

std::vector<int> ChaptersEquippedItemsService::DressedCharacters() const
{
    std::vector<int> ids;
    if (_otherCharacters)
        for (const auto& character : _otherCharacters->GetAllWardrobeSupportingCharacters())
            ids.push_back(character->Id);
    return ids;
}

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
        SetDefault(items.CharactersCostumes, id, _otherCharacters->GetDefaultCostume(id));
        SetDefault(items.CharactersHairStyles, id, _otherCharacters->GetDefaultHairStyle(id));
        SetDefault(items.CharactersAccessories, id, _otherCharacters->GetDefaultAccessoryOrNull(id));
        SetDefault(items.CharactersAppearances, id, _otherCharacters->GetDefaultAppearance(id));
    }
    return items;
}

ChapterEquippedItems ChaptersEquippedItemsService::CurrentItems(int storyId) const
{
    auto items = DefaultItems(storyId);
    SetIfThere(items.CostumeId, _slots->GetSaveCostumes(storyId, false));
    SetIfThere(items.HairStyleId, _slots->GetSaveHairStyles(storyId, false));
    SetIfThere(items.AccessoryId, _slots->GetSaveAccessories(storyId, false));
    SetIfThere(items.AppearanceId, _slots->GetSaveAppearances(storyId, false));
    SetIfThere(items.MakeupId, _slots->GetSaveMakeup(storyId, false));
    for (const int id : DressedCharacters()) {
        SetIfThere(items.CharactersCostumes, id, _slots->GetCharacterSaveCostumes(storyId, id, false));
        SetIfThere(items.CharactersHairStyles, id, _slots->GetCharacterSaveHairStyles(storyId, id, false));
        SetIfThere(items.CharactersAccessories, id, _slots->GetCharacterSaveAccessories(storyId, id, false));
        SetIfThere(items.CharactersAppearances, id, _slots->GetCharacterSaveAppearances(storyId, id, false));
    }
    return items;
}

void ChaptersEquippedItemsService::PutOn(int storyId, const ChapterEquippedItems& items)
{
    const auto wear = [&](auto record, int itemId, auto set) {
        if (!record)
            return;
        CurrentItem(*record) = itemId;
        (_slots->*set)(storyId, *record);
    };
    wear(_slots->GetSaveCostumes(storyId, false), items.CostumeId, &ISlotsService::SetCostumesData);
    wear(_slots->GetSaveHairStyles(storyId, false), items.HairStyleId, &ISlotsService::SetHairStylesData);
    wear(_slots->GetSaveAccessories(storyId, false), items.AccessoryId, &ISlotsService::SetAccessoriesData);
    wear(_slots->GetSaveAppearances(storyId, false), items.AppearanceId, &ISlotsService::SetAppearancesData);
    wear(_slots->GetSaveMakeup(storyId, false), items.MakeupId, &ISlotsService::SetMakeupData);
    for (const int id : DressedCharacters())
        PutOnCharacter(storyId, id, items);
}

void ChaptersEquippedItemsService::PutOnCharacter(int storyId, int characterId, const ChapterEquippedItems& items)
{
    const auto wear = [&](auto record, const CharacterItems& worn, const auto& defaultItem, auto set) {
        if (!record || (!worn.contains(characterId) && !defaultItem))
            return;
        CurrentItem(*record) = worn.contains(characterId) ? worn.at(characterId) : defaultItem->Id;
        (_slots->*set)(storyId, characterId, *record);
    };
    wear(_slots->GetCharacterSaveCostumes(storyId, characterId, false), items.CharactersCostumes,
        _otherCharacters->GetDefaultCostume(characterId), &ISlotsService::SetCharacterCostumesData);
    wear(_slots->GetCharacterSaveHairStyles(storyId, characterId, false), items.CharactersHairStyles,
        _otherCharacters->GetDefaultHairStyle(characterId), &ISlotsService::SetCharacterHairStylesData);
    wear(_slots->GetCharacterSaveAccessories(storyId, characterId, false), items.CharactersAccessories,
        _otherCharacters->GetDefaultAccessoryOrNull(characterId), &ISlotsService::SetCharacterAccessoriesData);
    wear(_slots->GetCharacterSaveAppearances(storyId, characterId, false), items.CharactersAppearances,
        _otherCharacters->GetDefaultAppearance(characterId), &ISlotsService::SetCharacterAppearancesData);
    wear(_slots->GetCharacterSaveMakeup(storyId, characterId, false), items.CharactersMakeup,
        _otherCharacters->GetDefaultMakeupOrNull(characterId), &ISlotsService::SetCharacterMakeupData);
}

Task<> ChaptersEquippedItemsService::OnEquippedItem(
    int storyId, Shared<ChapterModel> chapterModel, EquippedItemType itemType, int itemId, bool needSave)
{
    return Equip(storyId, chapterModel, needSave, [=](ChapterEquippedItems& items) {
        switch (itemType) {
        case EquippedItemType::Costume:
            items.CostumeId = itemId;
            break;
        case EquippedItemType::HairStyle:
            items.HairStyleId = itemId;
            break;
        case EquippedItemType::Appearance:
            items.AppearanceId = itemId;
            break;
        case EquippedItemType::Accessory:
            items.AccessoryId = itemId;
            break;
        case EquippedItemType::Makeup:
            items.MakeupId = itemId;
            break;
        }
    });
}

Task<> ChaptersEquippedItemsService::OnEquippedItemForCharacter(int storyId, Shared<ChapterModel> chapterModel,
    int characterId, EquippedItemType itemType, int itemId, bool needSave)
{
    return Equip(storyId, chapterModel, needSave, [=](ChapterEquippedItems& items) {
        switch (itemType) {
        case EquippedItemType::Costume:
            items.CharactersCostumes[characterId] = itemId;
            break;
        case EquippedItemType::HairStyle:
            items.CharactersHairStyles[characterId] = itemId;
            break;
        case EquippedItemType::Appearance:
            items.CharactersAppearances[characterId] = itemId;
            break;
        case EquippedItemType::Accessory:
            items.CharactersAccessories[characterId] = itemId;
            break;
        case EquippedItemType::Makeup:
            items.CharactersMakeup[characterId] = itemId;
            break;
        }
    });
}

Task<> ChaptersEquippedItemsService::Equip(
    int storyId, Shared<ChapterModel> chapterModel, bool needSave, std::function<void(ChapterEquippedItems&)> change)
{
    auto all = _slots->GetChaptersEquippedItemsData(storyId);
    if (!all || !all->Data.contains(storyId)) {
        Log::Error(QString("Not found chapters equipped wardrobe items for story %1)").arg(storyId));
        co_return;
    }
    auto& chapters = all->Data[storyId];
    if (!chapters.contains(chapterModel->order)) {
        Log::Error(QString("Not found equipped wardrobe items for story %1, chapter %2, chapter order %3")
                       .arg(storyId)
                       .arg(chapterModel->name)
                       .arg(chapterModel->order));
        co_return;
    }
    change(chapters[chapterModel->order]);
    if (needSave)
        co_await _slots->SaveChaptersEquippedItemsData(storyId, *all);
    else
        _slots->SetChaptersEquippedItemsData(storyId, *all);
}

} // namespace Code
