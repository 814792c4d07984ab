/*
 * Describes each kind of clothes as a constant table of functions and member pointers, so that the
 * rest of the wardrobe can treat costumes, hair, accessories, makeup and appearances alike.
 * WardrobeKind::Get picks the table; its entries find the pieces, load their names, check
 * purchases, tell the effect on relations, and read or write the save record. Small templates fill
 * in the entries, and each table names the record type or the methods that it needs.
 */
#include "wardrobe/items/WardrobeKinds.h"

#include "characters/LookDtoService.h"
#include "characters/MainCharacterModelsService.h"
#include "content/IAssetBundleService.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/Log.h"
#include "save/WardrobeSaves.h"
#include "wardrobe/items/WardrobeItemsService.h"

namespace Code {

namespace {

using Stock = WardrobeKind::Stock;
using Relation = std::optional<WardrobeRelation>;

// Turns a typed list into one of base pointers; the order stays, and the pieces themselves are
// shared, not copied. The functions that cast an item back rely on it having come from the stock
// of the same kind.
template <class T>
Stock MakeStock(const std::vector<Shared<T>>& items, const Shared<T>& defaultItem)
{
    return {{items.begin(), items.end()}, defaultItem};
}

// The two template arguments are the methods that give the same records from the server and from
// the bundles. The content is taken by value because it must survive the wait; the sources are
// held by reference and must outlive the task. Without records the map is empty, and if an id
// comes twice, the later name stays.
template <auto GetRecords, auto GetInBundles>
Task<std::map<int, QString>> LoadNames(const WardrobeSources& sources, StoryContent content)
{
    std::map<int, QString> names;
    if (const auto records = content.delivery == ContentDelivery::Server
                                 ? co_await (sources.Records->*GetRecords)(content)
                                 : (sources.Bundles->*GetInBundles)(content.storyId))
        for (const auto& record : *records)
            names[record.id] = record.name;
    co_return names;
}

Stock FindCostumes(const Person& person, const MainCharacterModelsService&)
{
    return MakeStock(person.Looks.Costumes, FindMain(person.Looks.Costumes));
}
// Whole-picture costumes come from the hero's service, and the person is ignored, which is why
// WardrobeItemsService::FindStock asks for them for the hero alone.
Stock FindWholeCostumes(const Person&, const MainCharacterModelsService& hero)
{
    const auto costumes = hero.GetOldCostumeModels();
    return MakeStock(costumes, costumes.empty() ? nullptr : hero.GetDefaultCostume());
}
Stock FindHairStyles(const Person& person, const MainCharacterModelsService&)
{
    return MakeStock(person.Looks.HairStyles, FindMain(person.Looks.HairStyles));
}
Stock FindAccessories(const Person& person, const MainCharacterModelsService&)
{
    const auto& accessories = ListOf(person.Looks.Accessories);
    return MakeStock(accessories, FindMain(accessories));
}
Stock FindMakeup(const Person& person, const MainCharacterModelsService&)
{
    const auto& makeup = ListOf(person.Looks.MakeupModels);
    return MakeStock(makeup, FindMain(makeup));
}
Stock FindAppearances(const Person& person, const MainCharacterModelsService&)
{
    const auto& appearances = ListOf(person.Looks.WardrobeAppearances);
    // The default is asked for only if there are appearances at all, so a person without any has
    // no default either.
    return MakeStock(appearances, appearances.empty() ? nullptr : person.GetDefaultAppearance());
}

Relation NoRelation(const BaseWardrobeItemModel&, const CharacterModel&)
{
    return std::nullopt;
}
// A costume adds its points to those with its character, and does so once in a slot. One with
// character 9 and 2 points gives an Add of 2 for 9; character 0 means that it affects nobody.
Relation FindCostumeRelation(const BaseWardrobeItemModel& item, const CharacterModel&)
{
    const auto& costume = static_cast<const BaseCostumeModel&>(item);
    if (costume.CharacterId == 0)
        return std::nullopt;
    return WardrobeRelation{
        costume.CharacterId, costume.CharacterName, costume.CharacterPoints, RelationOperation::Add, true};
}
// The wearer's own list decides if there is one. Only the hero, when that list is empty, falls
// back on the stat of the appearance itself. The results keep the default operation, Set, and
// aren't marked as once, so putting the appearance on again applies them again.
Relation FindAppearanceRelation(const BaseWardrobeItemModel& item, const CharacterModel& wearer)
{
    const auto& stat = static_cast<const AppearanceModel&>(item).Stat;
    if (wearer.WardrobeAppearances.empty())
        return wearer.Main && stat ? Relation({stat->Id, stat->Name, stat->Value}) : std::nullopt;
    // The relation belongs to the pairing of person and appearance, so it is searched for by the
    // id of the appearance, not that of a character.
    const auto found =
        std::ranges::find(wearer.WardrobeAppearances, item.Id, &CharacterWardrobeAppearanceModel::AppearanceId);
    if (found == wearer.WardrobeAppearances.end()) {
        Log::Error(QString("WardrobeAppearances doesnt contains appearance with id %1!").arg(item.Id));
        return std::nullopt;
    }
    const auto& relation = found->CharacterRelation;
    if (relation.CharacterId == 0)
        return std::nullopt;
    return WardrobeRelation{relation.CharacterId, relation.CharacterName, relation.Points};
}

// The records don't agree on the name of this field, so the one that exists is chosen at compile
// time. The result is a reference and keeps constness, which lets Load read through it and Store
// assign through it.
auto& IncludedItems(auto& record)
{
    if constexpr (requires { record.IncludedCostumes; })
        return record.IncludedCostumes;
    else
        return record.Included;
}

template <class Record>
std::optional<WardrobeItemSaveData> Load(WardrobeSaves& slotsService, StorySlot slot, int characterId)
{
    const auto record = slotsService.Get<Record>(slot, characterId);
    // A missing record stays empty instead of becoming blank data; SetCharacterModel needs the
    // difference to know that nothing has been saved yet.
    return record ? std::optional(WardrobeItemSaveData{CurrentItem(*record), IncludedItems(*record)}) : std::nullopt;
}

// Whatever else the record holds stays.
template <class Record>
void Store(WardrobeSaves& slotsService, StorySlot slot, int characterId, const WardrobeItemSaveData& data)
{
    auto record = slotsService.Get<Record>(slot, characterId).value_or(Record());
    CurrentItem(record) = data.CurrentId;
    IncludedItems(record) = data.Included;
    slotsService.Set(slot, characterId, std::move(record));
}

using Purchases = IInGamePurchasesService;

// The entries of each table follow the order of the fields in WardrobeKind, so a new field there
// has to be added at the same place in all of them. The null here is the purchase check:
// CheckItemIsPurchased reads it as owned by everybody.
constexpr WardrobeKind Appearances{
    WardrobeButtonType::Appearances,
    EquippedItemType::Appearance,
    PurchaseObjectType::None,
    LoadNames<&LookDtoService::GetAppearancesDto, &IAssetBundleService::GetAppearancesDto>,
    nullptr,
    &WardrobeChoiceModel::appearances,
    FindAppearances,
    FindAppearanceRelation,
    Load<AppearancesSaveData>,
    Store<AppearancesSaveData>,
};
constexpr WardrobeKind Costumes{
    WardrobeButtonType::Costumes,
    EquippedItemType::Costume,
    PurchaseObjectType::CompositeCostume,
    LoadNames<&LookDtoService::GetCompositeCostumesDto, &IAssetBundleService::GetCompositeCostumesDto>,
    &Purchases::IsCostumesPurchased,
    &WardrobeChoiceModel::costumes,
    FindCostumes,
    FindCostumeRelation,
    Load<CostumesSaveData>,
    Store<CostumesSaveData>,
};
// Only the debit type, the names, the purchase check and the stock differ from composite costumes.
// Load, Store, the relation and the offered ids are taken over, so both read and write the same
// save record.
constexpr WardrobeKind WholeCostumes = [] {
    auto kind = Costumes;
    kind.ObjectType = PurchaseObjectType::Costume;
    kind.LoadNames = LoadNames<&LookDtoService::GetCostumesDto, &IAssetBundleService::GetCostumesDto>;
    kind.IsPurchased = &Purchases::IsOldCostumesPurchased;
    kind.FindStock = FindWholeCostumes;
    return kind;
}();
constexpr WardrobeKind HairStyles{
    WardrobeButtonType::Hairs,
    EquippedItemType::HairStyle,
    PurchaseObjectType::Hairstyle,
    LoadNames<&LookDtoService::GetHairStylesDto, &IAssetBundleService::GetHairStylesDto>,
    &Purchases::IsHairstylesPurchased,
    &WardrobeChoiceModel::hairstyles,
    FindHairStyles,
    NoRelation,
    Load<HairStylesSaveData>,
    Store<HairStylesSaveData>,
};
constexpr WardrobeKind Accessories{
    WardrobeButtonType::Accessories,
    EquippedItemType::Accessory,
    PurchaseObjectType::Accessory,
    LoadNames<&LookDtoService::GetAccessoriesDto, &IAssetBundleService::GetAccessoriesDto>,
    &Purchases::IsAccessoriesPurchased,
    &WardrobeChoiceModel::accessories,
    FindAccessories,
    NoRelation,
    Load<AccessoriesSaveData>,
    Store<AccessoriesSaveData>,
};
constexpr WardrobeKind Makeup{
    WardrobeButtonType::Makeup,
    EquippedItemType::Makeup,
    PurchaseObjectType::Makeup,
    LoadNames<&LookDtoService::GetMakeupDto, &IAssetBundleService::GetMakeupDto>,
    &Purchases::IsMakeupPurchased,
    &WardrobeChoiceModel::makeup,
    FindMakeup,
    NoRelation,
    Load<MakeupSaveData>,
    Store<MakeupSaveData>,
};

} // namespace

// Gives a reference to a constant that lives as long as the program, so callers may keep it.
// Costumes alone depend on how people are drawn. A button type without a case here would end up as
// costumes too.
const WardrobeKind& WardrobeKind::Get(WardrobeButtonType type, bool isComposite)
{
    switch (type) {
    case WardrobeButtonType::Appearances: return Appearances;
    case WardrobeButtonType::Hairs: return HairStyles;
    case WardrobeButtonType::Accessories: return Accessories;
    case WardrobeButtonType::Makeup: return Makeup;
    case WardrobeButtonType::Costumes: break;
    }
    return isComposite ? Costumes : WholeCostumes;
}

} // namespace Code
