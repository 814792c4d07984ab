#pragma once

#include "characters/BaseWardrobeItemModel.h"
#include "characters/IWardrobeSelection.h"
#include "economy/CurrencyType.h"
#include "platform/Task.h"
#include "save/EquippedItems.h"
#include "save/StorySlot.h"
#include "story/model/Relations.h"
#include "story/model/SlideModel.h"
#include "story/model/StoryContent.h"

namespace Code {

class IInGamePurchasesService;
class WardrobeSaves;
class MainCharacterModelsService;
class WardrobeSources;
struct CharacterModel;
struct Person;

using WardrobePieces = std::vector<Shared<BaseWardrobeItemModel>>;

// What is saved of one kind for one person, whatever its record looks like.
struct WardrobeItemSaveData
{
    int CurrentId = 0;                                         // worn in the slot; 0: nothing was ever chosen
    std::optional<OrderedMap<int, std::vector<int>>> Included; // what the story has given, by chapter
    friend bool operator==(const WardrobeItemSaveData&, const WardrobeItemSaveData&) = default;
};

// What wearing a piece does to the points with somebody.
struct WardrobeRelation
{
    int CharacterId = 0;
    QString CharacterName;
    int Points = 0;
    RelationOperation Operation = RelationOperation::Set;
    bool IsOnce = false; // in each save slot
};

// Everything that is particular to one kind of clothes. The hero's character id is 0 here.
struct WardrobeKind
{
    struct Stock
    {
        WardrobePieces Items; // in the order of the content
        Shared<BaseWardrobeItemModel> DefaultItem;
    };

    WardrobeButtonType ButtonType;
    EquippedItemType EquippedType;
    PurchaseObjectType ObjectType; // what a debit calls it
    Task<std::map<int, QString>> (*LoadNames)(const WardrobeSources& sources, StoryContent content);
    bool (IInGamePurchasesService::*IsPurchased)(int storyId, int itemId) const; // none: everybody has them all
    std::vector<int> WardrobeChoiceModel::* Offered;                             // ids that a slide offers
    Stock (*FindStock)(const Person& person, const MainCharacterModelsService& hero);
    std::optional<WardrobeRelation> (*FindRelation)(const BaseWardrobeItemModel& item, const CharacterModel& wearer);
    std::optional<WardrobeItemSaveData> (*Load)(WardrobeSaves& slotsService, StorySlot slot, int characterId);
    void (*Store)(WardrobeSaves& slotsService, StorySlot slot, int characterId, const WardrobeItemSaveData& data);

    // Composite: people are drawn in layers, not as whole pictures.
    static const WardrobeKind& Get(WardrobeButtonType type, bool isComposite);
};

} // namespace Code
