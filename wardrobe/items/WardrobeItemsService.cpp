/*
 * Tracks the clothes of one kind for one person: which exist, which the story has given and which
 * is worn. SetCharacterModel has to come first, as it picks the person and their stock; the
 * methods that read or write the save then go through the WardrobeKind of the type, which knows
 * the record. Saved data is loaded afresh for each change instead of being kept here, so several
 * services can work on the same person. WardrobeSources carries the story and the services they
 * share.
 */
#include "wardrobe/items/WardrobeItemsService.h"

#include "characters/LookLists.h"
#include "characters/StoryPeople.h"
#include "economy/IInGamePurchasesService.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/WardrobeSaves.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

namespace {

// Looks through the chapters one by one, because a piece may have been given in an earlier chapter
// than the current one.
bool ExistsInIncludedItems(const WardrobeItemSaveData& data, int id)
{
    return data.Included && std::ranges::any_of(*data.Included, [id](const auto& chapter) {
        return std::ranges::find(chapter.second, id) != chapter.second.end();
    });
}

// Files a piece under the chapter that gave it first. With 12 given in chapter 3, offering 12
// again in chapter 5 changes nothing, while offering 15 there adds it under 5. The optional map is
// made only when there is something to put in, so data without a new piece still equals what was
// saved.
void CheckAndAddItemToInclude(WardrobeItemSaveData& data, int chapterId, const BaseWardrobeItemModel& item)
{
    if (item.Excluded || ExistsInIncludedItems(data, item.Id))
        return;
    if (!data.Included)
        data.Included.emplace();
    (*data.Included)[chapterId].push_back(item.Id);
}

} // namespace

void WardrobeSources::Construct(const OpenStory& open, WardrobeSaves& saves, ISlotChapters& chapters,
    StoryPeople& people, MainCharacterModelsService& mainCharacterModelsService, IInGamePurchasesService& purchases,
    IChaptersEquippedItemsService& equippedItems, IRelationController& relationController,
    ILocalizationManager& localization, LookDtoService& records, const IAssetBundleService& bundles, OutfitShop* shop)
{
    Open = &open;
    Saves = &saves;
    Chapters = &chapters;
    People = &people;
    MainCharacter = &mainCharacterModelsService;
    Purchases = &purchases;
    EquippedItems = &equippedItems;
    Relations = &relationController;
    Localization = &localization;
    Records = &records;
    Bundles = &bundles;
    Shop = shop;
}

// Looked up on each call, because the answer for costumes depends on whether the story open at
// that moment is composite.
const WardrobeKind& WardrobeItemsService::Kind() const
{
    return WardrobeKind::Get(_type, _sources->Open->IsCompositeWardrobe());
}

int WardrobeItemsService::StoryId() const
{
    return _sources->Open->currentStoryId();
}

// The hero's records are kept under 0, whatever the id of the model. Store still tells the
// equipped items service about the hero through a method of its own.
int WardrobeItemsService::CharacterId() const
{
    return _character->Main ? 0 : _character->Id;
}

// In stories whose people are drawn as whole pictures, only the hero has clothes to choose from.
WardrobeKind::Stock WardrobeItemsService::FindStock(const CharacterModel& character) const
{
    // Goes by the character passed in, not by the stored one: WardrobeController::AsksForDonuts
    // calls this on a service that has never been given a character.
    return character.Main || _sources->Open->IsCompositeWardrobe()
               ? Kind().FindStock(_sources->People->Find(character.Id), *_sources->MainCharacter)
               : WardrobeKind::Stock();
}

bool WardrobeItemsService::SetCharacterModel(Shared<CharacterModel> character, bool isSlotRead)
{
    _character = std::move(character);
    _stock = FindStock(*_character);
    if (_stock.Items.empty()) // they don't have any, or it failed to load: what is saved stays as it is
        return false;
    const auto saved = Kind().Load(*_sources->Saves, _sources->Open->Slot(), CharacterId());
    auto data = saved.value_or(WardrobeItemSaveData());
    // With nothing saved and a default piece 4, a slot that was read ends with 4 worn and 4
    // included. A slot that wasn't read gets 4 included too, but its worn id stays 0.
    if (const auto& item = _stock.DefaultItem; item && !item->Excluded) {
        if (data.CurrentId == 0 && isSlotRead)
            data.CurrentId = item->Id;
        CheckAndAddItemToInclude(data, _sources->Open->currentChapterId, *item);
    }
    if (const auto worn = FindById(_stock.Items, data.CurrentId)) // another device may have put it on
        CheckAndAddItemToInclude(data, _sources->Open->currentChapterId, *worn);
    // With nothing saved at all, this comparison is false even if the data is still empty, so a
    // first record gets written.
    if (saved == data)
        return false;
    Store(data);
    return true;
}

bool WardrobeItemsService::CheckItemIsPurchased(const BaseWardrobeItemModel& item) const
{
    const auto& purchases = *_sources->Purchases;
    const auto isPurchased = Kind().IsPurchased;
    // A kind without a purchase check, such as appearances, counts as bought throughout. Otherwise
    // one bought outfit that holds the piece is enough.
    return !isPurchased || (purchases.*isPurchased)(StoryId(), item.Id) ||
           std::ranges::any_of(item.OutfitIds, [&](int outfitId) { return purchases.IsOutfitPurchased(outfitId); });
}

int WardrobeItemsService::GetCurrentItemId() const
{
    return Load().CurrentId;
}

WardrobePieces WardrobeItemsService::GetIncludedItems() const
{
    WardrobePieces items;
    const auto data = Load();
    // The save holds ids alone; the pieces themselves are looked up in the stock that
    // SetCharacterModel found.
    if (data.Included)
        for (const auto& [chapter, ids] : *data.Included)
            std::ranges::copy(FindAll(_stock.Items, ids), std::back_inserter(items));
    return items;
}

bool WardrobeItemsService::AddToIncluded(const WardrobePieces& items)
{
    const auto saved = Load();
    auto data = saved;
    for (const auto& item : items)
        CheckAndAddItemToInclude(data, _sources->Open->currentChapterId, *item);
    // Pieces that are excluded or already given leave the data as it was, and then nothing is
    // written.
    if (data == saved)
        return false;
    Store(data);
    return true;
}

void WardrobeItemsService::SaveSelectedModel(const BaseWardrobeItemModel& model)
{
    auto data = Load();
    CheckAndAddItemToInclude(data, _sources->Open->currentChapterId, model);
    // The id to store is the one handed to the callback. The callback refers to the local data, so
    // it has to run before this method returns.
    _sources->Saves->Choose(_sources->Open->Slot(), model.Id, [&](int id) {
        data.CurrentId = id;
        Store(data);
    });
}

WardrobeItemSaveData WardrobeItemsService::Load() const
{
    return Kind().Load(*_sources->Saves, _sources->Open->Slot(), CharacterId()).value_or(WardrobeItemSaveData());
}

void WardrobeItemsService::Store(const WardrobeItemSaveData& data)
{
    const auto slot = _sources->Open->Slot();
    Kind().Store(*_sources->Saves, slot, CharacterId(), data);
    // With 0 nothing is worn, so there is nothing to report as equipped, though the included
    // pieces have been saved above.
    if (data.CurrentId == 0)
        return;
    const auto& chapter = _sources->Open->currentChapter;
    const auto type = Kind().EquippedType;
    auto& equipped = *_sources->EquippedItems;
    Forget(_character->Main
               ? equipped.OnEquippedItem(slot, chapter, type, data.CurrentId, false)
               : equipped.OnEquippedItemForCharacter(slot, chapter, _character->Id, type, data.CurrentId, false));
}

} // namespace Code
