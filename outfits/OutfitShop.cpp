/*
 * Works out from the catalogue, the purchases and the subscription what is sold, at whose price,
 * and how it is had. Entries gathers packs and single outfits in their order, Sections drops what
 * is gone or owned and groups the others by story, and Offer judges one entry. The services are
 * asked afresh at each call, so an entry that a caller has held for a while goes through Rest,
 * which brings it up to date. Construct must come before Initialize, which subscribes to both
 * services.
 */
#include "outfits/OutfitShop.h"

#include "characters/IOutfitContainerService.h"
#include "economy/ISubscriptionsService.h"

#include <algorithm>
#include <map>
#include <set>

namespace Code {

const IOutfitModel& OutfitEntry::Model() const
{
    return Pack ? static_cast<const IOutfitModel&>(*Pack) : *Outfits.front();
}

const IOutfitModel& OutfitEntry::Shown() const
{
    return IsShownAsPack() ? static_cast<const IOutfitModel&>(*Pack) : *Outfits.front();
}

void OutfitShop::Construct(IOutfitContainerService& outfits, ISubscriptionsService& subscriptions)
{
    _outfits = &outfits;
    _subscriptions = &subscriptions;
}

void OutfitShop::Initialize()
{
    _changes += _outfits->OutfitsUpdated.Subscribe([this] { Changed(); });
    _changes += _subscriptions->LoadDataCompleted.Subscribe([this](bool) { Changed(); });
    _changes += _subscriptions->SubscriptionStatus().Watch([this](bool) { Changed(); }); // it comes after the data
}

std::vector<OutfitEntry> OutfitShop::Entries() const
{
    std::vector<OutfitEntry> entries;
    std::set<const IOutfitModel*> met;
    // The first entry with a given shown model wins. Packs are added before single outfits, so the
    // last missing outfit of a pack, which shows itself, isn't listed again when its own turn
    // comes.
    const auto add = [&](OutfitEntry entry) {
        if (met.insert(&entry.Shown()).second)
            entries.push_back(std::move(entry));
    };
    // A pack of which no outfit can be found is skipped, as the code after this takes the first
    // outfit for granted.
    for (const auto& [id, pack] : _outfits->GetAllPackModels())
        if (const auto entry = WholeOf(pack); !entry.Outfits.empty())
            add(Rest(entry));
    for (const auto& [id, story] : _outfits->GetAllOutfits())
        for (const auto& outfit : story.Outfits)
            if (outfit->IsShopEntity || _outfits->IsPurchased(outfit->Id))
                add({{outfit}, nullptr});
    // Stable, so among entries of equal order the packs stay before the single outfits.
    std::ranges::stable_sort(entries, {}, [](const OutfitEntry& one) { return one.Model().Order; });
    return entries;
}

std::vector<OutfitSection> OutfitShop::Sections() const
{
    std::map<int, std::vector<OutfitEntry>> byStory;
    for (auto& entry : Entries())
        if (const auto offer = Offer(entry); offer != OutfitOffer::Gone && offer != OutfitOffer::Owned)
            byStory[entry.StoryId()].push_back(std::move(entry));

    // The first section, with story 0, collects copies of the new arrivals while the stories are
    // gone through. It may stay empty, as may a story's section, and both are erased at the end.
    std::vector<OutfitSection> sections(1);
    for (const auto& [id, story] : _outfits->GetAllOutfits()) {
        OutfitSection section{id, std::move(byStory[id])};
        std::ranges::copy_if(section.Entries, std::back_inserter(sections.front().Entries),
            [](const OutfitEntry& entry) { return entry.Model().IsVisibleInNew; });
        sections.push_back(std::move(section));
    }
    std::erase_if(sections, [](const OutfitSection& section) { return section.Entries.empty(); });
    return sections;
}

OutfitEntry OutfitShop::WholeOf(const Shared<PackWardrobeEntityModel>& pack) const
{
    OutfitEntry entry{{}, pack};
    for (const int id : pack->EntityIds)
        if (auto outfit = _outfits->GetOutfitModelById(id))
            entry.Outfits.push_back(std::move(outfit));
    return entry;
}

OutfitEntry OutfitShop::Rest(const OutfitEntry& entry) const
{
    const auto today = entry.Pack ? WholeOf(entry.Pack) : entry;
    // When none of the pack's outfits can be found any more, the entry as it was given still
    // serves.
    const auto& whole = today.Outfits.empty() ? entry : today;
    auto rest = whole;
    std::erase_if(rest.Outfits, [this](const auto& outfit) { return _outfits->IsPurchased(outfit->Id); });
    // With everything owned the whole comes back, so the result has an outfit whenever the given
    // entry has one.
    if (rest.Outfits.empty())
        return whole;
    // Of a pack of three with two owned, one is left: a shop entity then has its own price, any
    // other keeps the pack and the pack's price.
    if (rest.Outfits.size() == 1 && rest.Outfits.front()->IsShopEntity)
        rest.Pack = nullptr;
    return rest;
}

std::optional<OutfitEntry> OutfitShop::Find(int outfitId) const
{
    const auto outfit = _outfits->GetOutfitModelById(outfitId);
    if (!outfit)
        return std::nullopt;
    const auto packs = _outfits->GetAllPackModels();
    const auto pack = packs.find(outfit->PackId);
    // An outfit whose pack isn't among the pack models is offered by itself.
    return outfit->IsPackEntity && pack != packs.end() ? Rest(WholeOf(pack->second)) : OutfitEntry{{outfit}, nullptr};
}

OutfitOffer OutfitShop::Offer(const OutfitEntry& entry) const
{
    using enum OutfitOffer;
    const auto rest = Rest(entry);
    // The first outfit is enough: Rest leaves an owned one in only when all are owned.
    if (_outfits->IsPurchased(rest.Outfits.front()->Id))
        return Owned;
    if (!rest.Model().IsVisibleInShop)
        return Gone;
    // Comes before the question of subscribers, so a free outfit that is due goes before both
    // Subscribe and Buy.
    if (_subscriptions->Info().IsAvailableFreeOutfit == true)
        return TakeFree;
    return rest.Model().IsVisibleToSubscribers && !_subscriptions->IsSubscriptionActive() ? Subscribe : Buy;
}

} // namespace Code
