#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/services/IMobileStore.h"

#include <QList>

#include <map>
#include <vector>

namespace Code {

// How long a plan bought in this store runs for a tester.
struct SubscriptionTestPreset
{
    Code::StoreName StoreName = {};
    int RemainingDays = 0;
    int RemainingHours = 0;
    int RemainingMinutes = 0;
    int RemainingSeconds = 0;
};
BOOST_DESCRIBE_STRUCT(
    SubscriptionTestPreset, (), (StoreName, RemainingDays, RemainingHours, RemainingMinutes, RemainingSeconds))

// A plan on sale.
struct SubscriptionData
{
    int Id = 0;
    int Days = 0;
    QString InnerProductId; // in the catalogue of purchases and in the web shop
    QString Prefix;         // behind the number of days
    std::vector<StoreName> FromStorres;
    std::map<QString, QString> OldPrices; // by currency: "Rub"
    std::vector<SubscriptionTestPreset> TestPresets;

    const SubscriptionTestPreset* GeTestPresetByStore(StoreName store) const;
};
BOOST_DESCRIBE_STRUCT(SubscriptionData, (), (Id, Days, InnerProductId, Prefix, FromStorres, OldPrices, TestPresets))

// A plan, and what the phone's store tells of it. Nothing in the game uses it at present.
struct AppSubscriptionData
{
    SubscriptionData DataFromApp;
    StoreSubscription InfoFromStore;
};

// The plans, and what they bring. SubscriptionsSettings.json holds the values that ship.
struct SubscriptionsSettings
{
    std::vector<SubscriptionData> Items;
    int DefaultSubscriptionId = 0;
    std::vector<QString> AdvantagesStrings; // keys of the interface's texts

    static SubscriptionsSettings Read();
    // Throws when there is none.
    const SubscriptionData& GetById(int id) const;
    bool IsSubscription(const QString& innerProductId) const;
    QList<int> PlansIn(StoreName store) const;
};
BOOST_DESCRIBE_STRUCT(SubscriptionsSettings, (), (Items, DefaultSubscriptionId, AdvantagesStrings))

} // namespace Code
