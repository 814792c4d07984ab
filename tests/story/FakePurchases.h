/*
 * Answers whether something is bought from one set in memory, which a test fills directly or
 * through AddOutfit. Each such question looks up a type and an id; the story's id is ignored.
 */
#pragma once

#include "economy/CurrencyType.h"
#include "economy/IInGamePurchasesService.h"

#include <set>

namespace Code::inline StoryTests {

// What has been bought, in whichever story.
struct FakePurchases : IInGamePurchasesService
{
    using enum PurchaseObjectType;
    // The type is part of the key: {Makeup, 3} doesn't make {Hairstyle, 3} bought.
    std::set<std::pair<PurchaseObjectType, int>> purchased;
    // FetchPurchases finishes at once and leaves this as it is, so a test sets it itself.
    bool isTold = false;

    Task<> FetchPurchases(std::stop_token) override { return Finished(); }
    bool IsTold() const override { return isTold; }
    bool IsChoicePurchased(int, int id) const override { return purchased.contains({Choice, id}); }
    bool IsItemChoicePurchased(int, int id) const override { return purchased.contains({ItemChoice, id}); }
    // Old costumes are looked up as Costume, the newer question below as CompositeCostume.
    bool IsOldCostumesPurchased(int, int id) const override { return purchased.contains({Costume, id}); }
    bool IsCostumesPurchased(int, int id) const override { return purchased.contains({CompositeCostume, id}); }
    bool IsHairstylesPurchased(int, int id) const override { return purchased.contains({Hairstyle, id}); }
    bool IsAccessoriesPurchased(int, int id) const override { return purchased.contains({Accessory, id}); }
    bool IsMakeupPurchased(int, int id) const override { return purchased.contains({Makeup, id}); }
    bool IsOutfitPurchased(int id) const override { return purchased.contains({Outfit, id}); }
    // False if the outfit was there already.
    bool AddOutfit(int id) override { return purchased.insert({Outfit, id}).second; }
};

} // namespace Code::inline StoryTests
