/*
 * Checks OutfitShop against fakes: which sections it builds, what it offers for an entry, and when
 * it tells its listeners of a change. A test fills or alters the shop and purchased lists in the
 * fakes, then asks the shop again, so an answer has to follow the lists as they are now. Sections
 * are compared as one string, where the section number 0 holds the new arrivals and the others are
 * stories.
 */
#include "outfits/OutfitShop.h"

#include "tests/support/FakeOutfits.h"
#include "tests/support/FakeSubscriptions.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct OutfitShopTest : Test
{
    // The fakes stand before the shop, so they are built before it is handed them and destroyed
    // after it.
    FakeOutfits outfits;
    FakeSubscriptions subscriptions;
    OutfitShop shop;

    OutfitShopTest()
    {
        shop.Construct(outfits, subscriptions);
        shop.Initialize();
    }
    // By default an outfit is sold singly, shown, priced at 40 and of story 1; a test then
    // switches off or on just the flag it is about.
    static CharacterOutfitModel Outfit(int id, int order, int storyId = 1)
    {
        CharacterOutfitModel outfit;
        outfit.Id = id, outfit.StoryId = storyId;
        outfit.Order = order, outfit.Price = 40;
        outfit.IsShopEntity = outfit.IsVisibleInShop = true;
        return outfit;
    }
    // The outfits go into the shop list too, but with IsShopEntity off, so that they show up
    // within the pack and not a second time as single entries.
    void AddPack(int id, int order, std::vector<int> outfitIds)
    {
        PackWardrobeEntityModel pack;
        pack.PackId = id, pack.Order = order, pack.EntityIds = outfitIds;
        pack.IsVisibleInShop = pack.IsVisibleInNew = true;
        outfits.packs[id] = std::make_shared<PackWardrobeEntityModel>(pack);
        for (const int outfitId : outfitIds) {
            auto outfit = Outfit(outfitId, order);
            outfit.IsShopEntity = false;
            FakeOutfits::Add(outfits.shop, outfit);
        }
    }
    // Moves the very same model from the shop list of story 1 to the purchased ones. It is looked
    // up before the erasing, which compares pointers, and story 1 must already have something for
    // sale, or at(1) throws.
    void Own(int outfitId)
    {
        auto& sold = outfits.shop.at(1).Outfits;
        const auto outfit = outfits.GetOutfitModelById(outfitId);
        std::erase(sold, outfit);
        outfits.purchased[1].Outfits.push_back(outfit);
    }
    // "0: 3 4+5 | 1: 1 3 4+5": the sections with their outfits.
    static std::string Written(const std::vector<OutfitSection>& sections)
    {
        QStringList all;
        for (const auto& section : sections) {
            QString text = QString("%1:").arg(section.StoryId);
            for (const auto& entry : section.Entries) {
                QStringList ids;
                for (const auto& outfit : entry.Outfits)
                    ids += QString::number(outfit->Id);
                text += ' ' + ids.join('+');
            }
            all += text;
        }
        return all.join(" | ").toStdString();
    }
};

// The orders in story 1 are 1 for outfit 3, 2 for the pack and 4 for outfits 1 and 2, which gives
// "3 4+5 1 2". Outfit 9 with order 0 would lead but is hidden, and 8 is only among the purchased.
TEST_F(OutfitShopTest, NewArrivalsComeFirstAndStandUnderTheirStoriesToo)
{
    auto fresh = Outfit(3, 1), hidden = Outfit(9, 0);
    fresh.IsVisibleInNew = true;
    hidden.IsVisibleInShop = false;
    for (const auto& outfit : {Outfit(1, 4), Outfit(2, 4), fresh, hidden, Outfit(7, 1, 2)})
        FakeOutfits::Add(outfits.shop, outfit);
    AddPack(1, 2, {4, 5});
    FakeOutfits::Add(outfits.purchased, Outfit(8, 1));
    EXPECT_EQ(Written(shop.Sections()), "0: 3 4+5 | 1: 3 4+5 1 2 | 2: 7");
}

TEST_F(OutfitShopTest, EachTapFindsOutAnewHowItIsHad)
{
    using enum OutfitOffer;
    // An empty hasFree means that nothing is known of a free outfit.
    const struct
    {
        const char* what;
        bool isSold, isForSubscribers, isSubscriber;
        std::optional<bool> hasFree;
        bool isOwned;
        OutfitOffer offer;
    } cases[] = {
        {"for everybody", true, false, false, {}, false, Buy},
        {"for subscribers, to others", true, true, false, {}, false, Subscribe},
        {"for subscribers, to them", true, true, true, false, false, Buy},
        {"the free one", true, true, true, true, false, TakeFree},
        {"what is owned isn't offered free", true, false, true, true, true, Owned},
        {"owned and not sold any more", false, false, false, {}, true, Owned},
        {"not sold any more, also not free", false, true, true, true, false, Gone},
    };
    for (const auto& one : cases) {
        auto outfit = Outfit(1, 1);
        outfit.IsVisibleInShop = one.isSold;
        outfit.IsVisibleToSubscribers = one.isForSubscribers;
        // The rows share one fixture, so an outfit owned in one row would still be owned in the
        // next.
        outfits.purchased.clear();
        if (one.isOwned)
            FakeOutfits::Add(outfits.purchased, outfit);
        subscriptions.isActive = one.isSubscriber;
        subscriptions.info.IsAvailableFreeOutfit = one.hasFree;
        // The entry holds a model of its own, never put into the fake, so ownership can't be told
        // by comparing pointers.
        EXPECT_EQ(shop.Offer({{std::make_shared<CharacterOutfitModel>(outfit)}}), one.offer) << one.what;
    }
}

TEST_F(OutfitShopTest, WhatIsMissingOfAPackIsSoldAndTheLastOneShowsItself)
{
    AddPack(1, 2, {4, 5, 6});
    const auto whole = shop.Sections();
    EXPECT_EQ(Written(whole), "0: 4+5+6 | 1: 4+5+6");
    Own(5);
    EXPECT_EQ(Written(shop.Sections()), "0: 4+6 | 1: 4+6");
    EXPECT_TRUE(shop.Sections().back().Entries.front().Pack);
    Own(4);
    const auto last = shop.Sections();
    EXPECT_EQ(Written(last), "0: 6 | 1: 6");
    EXPECT_EQ(&last.back().Entries.front().Shown(), outfits.GetOutfitModelById(6).get());
    // The old entry still lists 4, 5 and 6, though 4 and 5 are owned by now; as 6 is missing, it
    // can still be bought.
    EXPECT_EQ(shop.Offer(whole.back().Entries.front()), OutfitOffer::Buy) << "a preview of the pack is still open";
    Own(6);
    EXPECT_THAT(shop.Sections(), IsEmpty());
}

// The data comes before the status.
TEST_F(OutfitShopTest, CardsHearOfEachChangeOfTheSubscription)
{
    std::vector<OutfitOffer> offers;
    auto outfit = Outfit(1, 1);
    outfit.IsVisibleToSubscribers = true;
    const OutfitEntry entry{{std::make_shared<CharacterOutfitModel>(outfit)}};
    const auto changes = shop.Changed.Subscribe([&] { offers.push_back(shop.Offer(entry)); });
    // With no free outfit left, the second offer is Buy; with true here it would be TakeFree.
    subscriptions.info.IsAvailableFreeOutfit = false;
    subscriptions.LoadDataCompleted(true);
    subscriptions.isActive = true;
    EXPECT_THAT(offers, ElementsAre(OutfitOffer::Subscribe, OutfitOffer::Buy));
}

} // namespace
