#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/services/IMobileStore.h"

#include <map>

namespace Code {

// One product, and what each store calls it.
struct SKUData
{
    QString Id; // what the game calls it; "pack_1" is the newcomer's pack
    Code::ProductType ProductType = Code::ProductType::Consumable;
    int Donuts = 0, Coffee = 0, Stars = 0;
    QString GoogleSKU, AppleSKU, AmazonSKU, RuStoreSKU;
    QString OnlineStoreSKU; // in the web shop
    QString Description;
    std::map<QString, QString> OldPrices; // by currency: "Rub"
};
BOOST_DESCRIBE_STRUCT(SKUData, (),
    (Id, ProductType, Donuts, Coffee, Stars, GoogleSKU, AppleSKU, AmazonSKU, RuStoreSKU, OnlineStoreSKU, Description,
        OldPrices))

// Everything that is sold for real money. IAPDataSettings.json is what ships.
struct IAPDataSettings
{
    std::vector<SKUData> Items;

    const SKUData* GetById(const QString& id) const;
    // None for an unknown product; empty in builds whose store sells nothing.
    std::optional<QString> GetInnerIdByStoreId(const QString& productId, StoreName store) const;
};
BOOST_DESCRIBE_STRUCT(IAPDataSettings, (), (Items))

IAPDataSettings ReadProducts();

} // namespace Code
