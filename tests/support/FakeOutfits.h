/*
 * Serves outfits from three groups that a test fills, purchased, shop and box, and answers each
 * query from them on the spot. Add files an outfit under its story, All flattens a group into one
 * list, and the lookups by id, story or character are built on these. With isAnswered off, loading
 * fails and the service counts as not loaded, though the groups can still be read.
 */
#pragma once

#include "characters/IOutfitContainerService.h"

#include <algorithm>

namespace Code {

// Has what the test has put in, and asks nobody.
struct FakeOutfits : IOutfitContainerService
{
    OutfitsByStory purchased, shop, box;
    OrderedMap<int, Shared<PackWardrobeEntityModel>> packs;
    QString boxIcon;
    bool isAnswered = true; // by the server
    std::vector<int> received, unwearable;

    using Outfits = std::vector<Shared<CharacterOutfitModel>>;
    static Outfits All(const OutfitsByStory& group)
    {
        Outfits all;
        for (const auto& [id, story] : group)
            all.insert(all.end(), story.Outfits.begin(), story.Outfits.end());
        return all;
    }
    // Stores a copy, so later changes to the argument don't reach the group. The first outfit of a
    // story creates its entry.
    static void Add(OutfitsByStory& group, const CharacterOutfitModel& outfit)
    {
        group[outfit.StoryId].StoryId = outfit.StoryId;
        group[outfit.StoryId].Outfits.push_back(std::make_shared<CharacterOutfitModel>(outfit));
    }

    bool IsLoaded() const override { return isAnswered; }
    OutfitsByStory GetAllOutfits() const override
    {
        // Built anew for each call, purchased first, then shop, then box. An outfit that is in two
        // groups appears twice.
        OutfitsByStory all;
        for (const auto* group : {&purchased, &shop, &box})
            for (const auto& outfit : All(*group))
                all[outfit->StoryId].Outfits.push_back(outfit);
        return all;
    }
    OutfitsByStory GetAllPurchasedOutfits() const override { return purchased; }
    OutfitsByStory GetAllShopOutfits() const override { return shop; }
    OutfitsByStory GetAllBoxOutfits() const override { return box; }
    Outfits GetAllRemainingOutfitsFromBox() const override { return All(box); }
    // An empty box alone isn't enough: without the server's answer nobody can know that it has
    // been won.
    bool IsBoxWon() const override { return isAnswered && box.empty(); }
    OrderedMap<int, Shared<PackWardrobeEntityModel>> GetAllPackModels() const override { return packs; }
    Shared<CharacterOutfitModel> GetOutfitModelById(int id) const override
    {
        const auto all = All(GetAllOutfits());
        const auto found = std::ranges::find(all, id, [](const auto& outfit) { return outfit->Id; });
        // The first match in any of the groups, or null if the id is in none.
        return found == all.end() ? nullptr : *found;
    }
    bool IsPurchased(int outfitId) const override
    {
        return std::ranges::any_of(All(purchased), [&](const auto& outfit) { return outfit->Id == outfitId; });
    }
    // Asks only whether the story has an entry, which Add makes along with its first outfit.
    bool HasPurchasedOutfitsForStory(int storyId) const override { return purchased.contains(storyId); }
    bool HasPurchasedOutfitsForCharacter(int storyId, int characterId) const override
    {
        return std::ranges::any_of(All(purchased),
            [&](const auto& outfit) { return outfit->StoryId == storyId && outfit->CharacterId == characterId; });
    }
    Task<bool> Load() override { return Finished(isAnswered); }
    Task<bool> RefreshData() override { return Finished(isAnswered); }
    Task<bool> FetchShopData() override { return Finished(isAnswered); }
    Task<std::optional<std::vector<int>>> FindUnwearable(std::vector<int>) override
    {
        // No answer gives nullopt, which differs from an empty list, where everything can be worn.
        // The ids asked about play no part.
        return Finished(isAnswered ? std::optional(unwearable) : std::nullopt);
    }
    Task<bool> LoadWheelBoxAsync() override { return Finished(isAnswered); }
    QString GetWheelBoxCharactersIconUrl() const override { return boxIcon; }
    void ReceiveOutfits(std::vector<int> outfitIds) override
    {
        // Only notes the ids, in order and with repeats. The outfits don't become purchased by it.
        received.insert(received.end(), outfitIds.begin(), outfitIds.end());
    }
};

} // namespace Code
