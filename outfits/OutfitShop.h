#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "story/model/CharacterOutfitModel.h"

namespace Code {

class IOutfitContainerService;
class ISubscriptionsService;

// What is sold for one price: an outfit, or what the player lacks of a pack.
struct OutfitEntry
{
    std::vector<Shared<CharacterOutfitModel>> Outfits{}; // that it brings
    Shared<PackWardrobeEntityModel> Pack{};              // none: the outfit is sold by itself

    const IOutfitModel& Model() const; // its price
    // Its name and picture. The last outfit of a pack shows itself.
    bool IsShownAsPack() const { return Pack && Outfits.size() > 1; }
    const IOutfitModel& Shown() const;
    int StoryId() const { return Outfits.front()->StoryId; }
};

struct OutfitSection
{
    int StoryId = 0; // 0: the new arrivals, which stand under their stories, too
    std::vector<OutfitEntry> Entries{};
};

// How an entry is had.
enum class OutfitOffer
{
    Buy,
    TakeFree,  // once, by a subscriber
    Subscribe, // it is sold to subscribers only
    Owned,
    Gone // not sold any more
};

// What stands in the shop, and how each entry is had. Nothing of it is kept: screens ask whenever something has
// changed, and again at each tap.
class OutfitShop : public IInitializable
{
public:
    void Construct(IOutfitContainerService& outfits, ISubscriptionsService& subscriptions);
    void Initialize() override;

    // Sections and offers may be others now.
    Event<> Changed;

    // What can be had now: new arrivals first, then the stories as in the catalogue.
    std::vector<OutfitSection> Sections() const;
    OutfitOffer Offer(const OutfitEntry& entry) const;
    // What it brings today, without what is owned by now. The last outfit of a pack is sold by itself, if the shop does
    // that. What is owned as a whole stays.
    OutfitEntry Rest(const OutfitEntry& entry) const;
    // What is sold with that outfit in it; nothing when there is no such outfit.
    std::optional<OutfitEntry> Find(int outfitId) const;

private:
    std::vector<OutfitEntry> Entries() const; // owned or not, by their order
    OutfitEntry WholeOf(const Shared<PackWardrobeEntityModel>& pack) const;

    IOutfitContainerService* _outfits = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    Subscriptions _changes;
};

} // namespace Code
