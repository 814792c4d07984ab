#include "save/ChaptersEquippedItemsService.h"

#include "characters/CharacterModel.h"
#include "characters/IDefaultLooks.h"
#include "characters/LookItems.h"
#include "platform/Log.h"
#include "save/ISlotsService.h"
#include "story/model/StoriesModelsStorage.h"

namespace Code {

namespace {

void ForEachKind(const auto& work)
{
    boost::mp11::mp_for_each<boost::describe::describe_enumerators<EquippedItemType>>(
        [&](auto kind) { work(kind.value); });
}

// With each new chapter the others have their own makeup again.
bool Lasts(EquippedItemType kind)
{
    return kind != EquippedItemType::Makeup;
}

// Where a chapter's record has what is worn of a kind.
struct Places
{
    int ChapterEquippedItems::*OfHero;
    OrderedMap<int, int> ChapterEquippedItems::*OfCharacters;
};

Places PlacesOf(EquippedItemType kind)
{
    switch (kind) {
    case EquippedItemType::Costume:
        return {&ChapterEquippedItems::CostumeId, &ChapterEquippedItems::CharactersCostumes};
    case EquippedItemType::HairStyle:
        return {&ChapterEquippedItems::HairStyleId, &ChapterEquippedItems::CharactersHairStyles};
    case EquippedItemType::Appearance:
        return {&ChapterEquippedItems::AppearanceId, &ChapterEquippedItems::CharactersAppearances};
    case EquippedItemType::Accessory:
        return {&ChapterEquippedItems::AccessoryId, &ChapterEquippedItems::CharactersAccessories};
    case EquippedItemType::Makeup:
        return {&ChapterEquippedItems::MakeupId, &ChapterEquippedItems::CharactersMakeup};
    }
    throw std::invalid_argument("no kind of clothes: " + std::to_string(int(kind)));
}

int IdOf(const auto& item)
{
    return item ? item->Id : 0;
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

Task<> ChaptersEquippedItemsService::PrepareForChapter(StorySlot slot, Shared<ChapterModel> chapterModel)
{
    if (!chapterModel) {
        Log::Error("chapterModel is null");
        co_return;
    }
    const int order = chapterModel->order;
    auto all = _slots->GetChaptersEquippedItemsData(slot).value_or(ChaptersEquippedItemsData());
    auto& chapters = all.Data[slot.StoryId];
    const bool isRestart = _resets->IsReset(slot);
    _resets->SetReset(slot, false);
    if (chapters.contains(order))
        co_return; // it has been begun, after a restart perhaps on another device
    if (isRestart) {
        int before = order - 1;
        while (before > 0 && !chapters.contains(before))
            --before;
        chapters[order] = before > 0 ? ChapterEquippedItems(chapters.at(before)) : DefaultItems(slot.StoryId);
    } else {
        chapters[order] = CurrentItems(slot);
    }
    const auto items = chapters.at(order);
    _slots->SetChaptersEquippedItemsData(slot, std::move(all));
    PutOn(slot, items);
    Forget(_slots->SaveStoryAndGameData(slot));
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
    for (const int id : DressedCharacters())
        ForEachKind([&](EquippedItemType kind) {
            if (const int item = Lasts(kind) ? DefaultItemOf(id, kind) : 0)
                (items.*PlacesOf(kind).OfCharacters)[id] = item;
        });
    return items;
}

int ChaptersEquippedItemsService::DefaultItemOf(int characterId, EquippedItemType kind) const
{
    switch (kind) {
    case EquippedItemType::Costume:
        return IdOf(_otherCharacters->GetDefaultCostume(characterId));
    case EquippedItemType::HairStyle:
        return IdOf(_otherCharacters->GetDefaultHairStyle(characterId));
    case EquippedItemType::Appearance:
        return IdOf(_otherCharacters->GetDefaultAppearance(characterId));
    case EquippedItemType::Accessory:
        return IdOf(_otherCharacters->GetDefaultAccessoryOrNull(characterId));
    case EquippedItemType::Makeup:
        return IdOf(_otherCharacters->GetDefaultMakeupOrNull(characterId));
    }
    return 0;
}

ChapterEquippedItems ChaptersEquippedItemsService::CurrentItems(StorySlot slot) const
{
    auto items = DefaultItems(slot.StoryId);
    const auto others = DressedCharacters();
    ForEachKind([&](EquippedItemType kind) {
        if (const auto clothes = _slots->GetClothes(slot, 0, kind))
            items.*PlacesOf(kind).OfHero = clothes->CurrentId;
        if (Lasts(kind))
            for (const int id : others)
                if (const auto clothes = _slots->GetClothes(slot, id, kind))
                    (items.*PlacesOf(kind).OfCharacters)[id] = clothes->CurrentId;
    });
    return items;
}

void ChaptersEquippedItemsService::PutOn(StorySlot slot, const ChapterEquippedItems& items)
{
    const auto wear = [&](int characterId, EquippedItemType kind, int itemId) {
        if (auto clothes = _slots->GetClothes(slot, characterId, kind)) {
            clothes->CurrentId = itemId;
            _slots->SetClothes(slot, characterId, kind, std::move(*clothes));
        }
    };
    const auto others = DressedCharacters();
    ForEachKind([&](EquippedItemType kind) {
        wear(0, kind, items.*PlacesOf(kind).OfHero);
        const auto& worn = items.*PlacesOf(kind).OfCharacters;
        for (const int id : others)
            if (worn.contains(id))
                wear(id, kind, worn.at(id));
            else if (const int item = DefaultItemOf(id, kind))
                wear(id, kind, item);
    });
}

Task<> ChaptersEquippedItemsService::OnEquippedItem(StorySlot slot, Shared<ChapterModel> chapterModel, int characterId,
    EquippedItemType kind, int itemId, bool needSave)
{
    auto all = _slots->GetChaptersEquippedItemsData(slot);
    if (!all || !all->Data.contains(slot.StoryId)) {
        Log::Error(QString("Not found chapters equipped wardrobe items for story %1)").arg(slot.StoryId));
        co_return;
    }
    auto& chapters = all->Data[slot.StoryId];
    if (!chapters.contains(chapterModel->order)) {
        Log::Error(QString("Not found equipped wardrobe items for story %1, chapter %2, chapter order %3")
                       .arg(slot.StoryId)
                       .arg(chapterModel->name)
                       .arg(chapterModel->order));
        co_return;
    }
    auto& items = chapters[chapterModel->order];
    (characterId == 0 ? items.*PlacesOf(kind).OfHero : (items.*PlacesOf(kind).OfCharacters)[characterId]) = itemId;
    if (needSave)
        co_await _slots->SaveChaptersEquippedItemsData(slot, *all);
    else
        _slots->SetChaptersEquippedItemsData(slot, *all);
}

} // namespace Code
