#pragma once

#include "wardrobe/items/WardrobeKinds.h"

namespace Code {

class IChaptersEquippedItemsService;
struct OpenStory;
class IAssetBundleService;
class ILocalizationManager;
class IRelationController;
class ISlotChapters;
class LookDtoService;
class OutfitShop;
class StoryPeople;

// Where the clothes of the running story's people come from and are written down.
class WardrobeSources
{
public:
    void Construct(const OpenStory& open, WardrobeSaves& saves, ISlotChapters& chapters, StoryPeople& people,
        MainCharacterModelsService& mainCharacterModelsService, IInGamePurchasesService& purchases,
        IChaptersEquippedItemsService& equippedItems, IRelationController& relationController,
        ILocalizationManager& localization, LookDtoService& records, const IAssetBundleService& bundles,
        OutfitShop* shop);

    const OpenStory* Open = nullptr;
    WardrobeSaves* Saves = nullptr;
    ISlotChapters* Chapters = nullptr;
    StoryPeople* People = nullptr;
    MainCharacterModelsService* MainCharacter = nullptr;
    IInGamePurchasesService* Purchases = nullptr;
    IChaptersEquippedItemsService* EquippedItems = nullptr;
    IRelationController* Relations = nullptr;
    ILocalizationManager* Localization = nullptr;
    LookDtoService* Records = nullptr;
    const IAssetBundleService* Bundles = nullptr;
    OutfitShop* Shop = nullptr; // none where nothing is sold
};

// The clothes of one kind of one person: what there is, what of it is theirs, what they have on. A change counts on the
// device at once; whoever asked for it saves the story and the game data afterwards, once for all kinds.
class WardrobeItemsService
{
public:
    WardrobeItemsService(WardrobeButtonType type, const WardrobeSources& sources) : _type(type), _sources(&sources) {}

    WardrobeKind::Stock FindStock(const CharacterModel& character) const;
    // Tells whose clothes these are. Whoever has nothing on yet begins in the default piece, which is theirs. But if
    // the slot couldn't be read, they may have something on, so nothing is put on them. True when something had to be
    // written down.
    bool SetCharacterModel(Shared<CharacterModel> character, bool isSlotRead);
    const Shared<CharacterModel>& Character() const { return _character; }

    const WardrobeKind& Kind() const;
    const WardrobePieces& Items() const { return _stock.Items; }
    const Shared<BaseWardrobeItemModel>& DefaultItem() const { return _stock.DefaultItem; }
    // Whether it was bought, by itself or in an outfit.
    bool CheckItemIsPurchased(const BaseWardrobeItemModel& item) const;

    int GetCurrentItemId() const; // 0: nothing was ever chosen
    // What the story has given, whether or not it is paid for.
    WardrobePieces GetIncludedItems() const;
    // From now on these belong to the story: it has offered them. True when some are new.
    bool AddToIncluded(const WardrobePieces& items);
    // Writes down that they wear it from now on.
    void SaveSelectedModel(const BaseWardrobeItemModel& model);

private:
    int StoryId() const;
    int CharacterId() const;
    WardrobeItemSaveData Load() const;
    void Store(const WardrobeItemSaveData& data);

    WardrobeButtonType _type;
    const WardrobeSources* _sources;
    Shared<CharacterModel> _character;
    WardrobeKind::Stock _stock;
};

} // namespace Code
