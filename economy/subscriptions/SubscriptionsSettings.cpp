/*
 * Reads the subscription plans from a bundled JSON resource and finds them by id, product or store
 * with plain searches.
 */
#include "economy/subscriptions/SubscriptionsSettings.h"

#include "platform/Files.h"
#include "platform/Json.h"

namespace Code {

SubscriptionsSettings SubscriptionsSettings::Read()
{
    // Throws if the file gives no value.
    return Json::Read<SubscriptionsSettings>(ReadFile(":/Game/SubscriptionsSettings.json")).value();
}

const SubscriptionTestPreset* SubscriptionData::GeTestPresetByStore(StoreName store) const
{
    // The first preset for the store counts. The pointer leads into TestPresets and holds only
    // while that list is unchanged.
    const auto found = std::ranges::find(TestPresets, store, &SubscriptionTestPreset::StoreName);
    return found == TestPresets.end() ? nullptr : &*found;
}

const SubscriptionData& SubscriptionsSettings::GetById(int id) const
{
    const auto found = std::ranges::find(Items, id, &SubscriptionData::Id);
    if (found == Items.end())
        throw std::out_of_range("there is no subscription plan " + std::to_string(id));
    return *found;
}

bool SubscriptionsSettings::IsSubscription(const QString& innerProductId) const
{
    return std::ranges::count(Items, innerProductId, &SubscriptionData::InnerProductId) > 0;
}

QList<int> SubscriptionsSettings::PlansIn(StoreName store) const
{
    QList<int> plans;
    // Keeps the order of Items, and adds a plan once even if it lists the store twice.
    for (const auto& plan : Items)
        if (std::ranges::count(plan.FromStorres, store))
            plans << plan.Id;
    return plans;
}

} // namespace Code
