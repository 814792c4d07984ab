#pragma once

#include "economy/IInGamePurchasesService.h"

#include <set>

namespace Code::inline StoryTests {

// What has been bought, whatever it is and in whichever story.
struct FakePurchases : IInGamePurchasesService
{
    std::set<int> purchased;
    bool isTold = false;

    Task<> FetchPurchases(std::stop_token) override { return Finished(); }
    bool IsTold() const override { return isTold; }
    bool IsChoicePurchased(int, int id) const override { return purchased.contains(id); }
    bool IsItemChoicePurchased(int, int id) const override { return purchased.contains(id); }
    bool IsOldCostumesPurchased(int, int id) const override { return purchased.contains(id); }
    bool IsCostumesPurchased(int, int id) const override { return purchased.contains(id); }
    bool IsHairstylesPurchased(int, int id) const override { return purchased.contains(id); }
    bool IsAccessoriesPurchased(int, int id) const override { return purchased.contains(id); }
    bool IsMakeupPurchased(int, int id) const override { return purchased.contains(id); }
    bool IsOutfitPurchased(int id) const override { return purchased.contains(id); }
    bool AddOutfit(int id) override { return purchased.insert(id).second; }
};

} // namespace Code::inline StoryTests
