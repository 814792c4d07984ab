/*
 * Looks products up by linear search, by the game's id or by a store's. If the JSON can't be read
 * the list is empty, and GetById() finds nothing.
 */
#include "economy/purchases/IAPDataSettings.h"

#include "platform/Files.h"
#include "platform/Json.h"

namespace Code {

const SKUData* IAPDataSettings::GetById(const QString& id) const
{
    // The pointer leads into Items, so it holds only until that vector is changed or destroyed.
    const auto found = std::ranges::find(Items, id, &SKUData::Id);
    return found == Items.end() ? nullptr : &*found;
}

std::optional<QString> IAPDataSettings::GetInnerIdByStoreId(const QString& productId, StoreName store) const
{
    // The store picks the field to compare: for GooglePlay it is GoogleSKU.
    const auto search = [&](QString SKUData::* name) -> std::optional<QString> {
        const auto found = std::ranges::find(Items, productId, name);
        return found == Items.end() ? std::nullopt : std::optional(found->Id);
    };
    switch (store) {
    case StoreName::GooglePlay: return search(&SKUData::GoogleSKU);
    case StoreName::AppStore: return search(&SKUData::AppleSKU);
    case StoreName::RuStore: return search(&SKUData::RuStoreSKU);
    default: return "";
    }
}

IAPDataSettings ReadProducts()
{
    return Json::Read<IAPDataSettings>(ReadFile(":/Game/IAPDataSettings.json")).value_or(IAPDataSettings());
}

} // namespace Code
