/*
 * Checks the rules by which a closet decides what a person can wear, what a slide offers and what
 * the button says about a piece. The fixture fills one closet with ten pieces, each having one
 * trait of its own, and a test changes the closet's settings before it asks. Results are compared
 * as lists of ids, so their order is checked together with their content. The last test adds a
 * shop, whose prices and conditions then take the place of those written in the piece.
 */
#include "wardrobe/panels/WardrobeRules.h"

#include "outfits/OutfitShop.h"
#include "tests/support/FakeOutfits.h"
#include "tests/support/FakeSubscriptions.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

using Ids = std::vector<int>;

// Everything has an id that tells what it is.
constexpr int Default = 1, Free = 2, Paid = 3, Bought = 4, Excluded = 5, Closed = 6, Starry = 7, Sold = 8, Won = 9,
              Hidden = 10;

struct WardrobeRulesTest : Test
{
    WardrobeCloset closet;

    WardrobeRulesTest()
    {
        for (const int id : {Default, Free, Paid, Bought, Excluded, Closed, Starry, Sold, Won, Hidden}) {
            BaseWardrobeItemModel item;
            item.Id = id;
            // Paid and Bought both cost 25 and differ only in the answer of IsPurchased. Starry
            // costs 5 stars.
            item.Price = id == Paid || id == Bought ? 25 : id == Starry ? 5 : 0;
            item.Currency = id == Starry ? WardrobeCurrency::Star : WardrobeCurrency::None;
            item.Excluded = id == Excluded;
            item.IsHidden = id == Hidden;
            item.Outfit.IsOutfit = id == Sold || id == Won;
            // Source and price are filled in for every piece, but only Sold and Won are marked as
            // outfits. Paid must therefore still cost 25 and not 40.
            item.Outfit.Source = id == Sold ? WardrobeOutfitSource::Shop : WardrobeOutfitSource::Wheel;
            item.Outfit.Price = 40;
            closet.Items.push_back(std::make_shared<BaseWardrobeItemModel>(item));
        }
        closet.DefaultItem = Find(Default);
        closet.IsPurchased = [](const auto& item) { return item.Id == Bought; };
        closet.IsPassed = [](const auto& item) { return item.Id != Closed; };
    }
    // Works because the ids run from 1 to 10 in the order of the list: id 3 is at index 2. An id
    // outside of that throws.
    Shared<BaseWardrobeItemModel> Find(int id) { return closet.Items.at(size_t(id - 1)); }
    void Include(const Ids& ids)
    {
        // Included is replaced, not added to, so a table's rows don't mix.
        closet.Included.clear();
        std::ranges::transform(ids, std::back_inserter(closet.Included), [this](int id) { return Find(id); });
    }
    static Ids IdsOf(const WardrobePieces& pieces)
    {
        Ids ids;
        std::ranges::transform(pieces, std::back_inserter(ids), [](const auto& piece) { return piece->Id; });
        return ids;
    }
};

TEST_F(WardrobeRulesTest, ListsWhatIsTheirsAndWhatTheyCouldHave)
{
    // Pieces that were offered come first in their order, then what is bought, then outfits. In
    // the second row Closed, Excluded and Hidden fall out, and Bought, Sold and Won are added; of
    // these six Paid, Sold and Won aren't owned. In a rush Paid is left out as well.
    const struct
    {
        const char* what;
        Ids included;
        bool isGoldRush;
        Ids free, owned;
    } cases[] = {
        {"only the default", {Default}, false, {Default, Bought, Sold, Won}, {Default, Bought}},
        {"what the story has offered", {Default, Paid, Free, Closed, Excluded, Hidden}, false,
            {Default, Paid, Free, Bought, Sold, Won}, {Default, Free, Bought}},
        {"an outfit's piece that a slide has offered", {Default, Sold}, false, {Default, Sold, Bought, Won},
            {Default, Bought}},
        {"a gold rush hides what isn't paid", {Paid, Bought, Free}, true, {Bought, Free, Sold, Won}, {Bought, Free}},
        {"given and bought is there once", {Bought, Default}, false, {Bought, Default, Sold, Won}, {Bought, Default}},
    };
    for (const auto& [what, included, isGoldRush, free, owned] : cases) {
        SCOPED_TRACE(what);
        Include(included);
        closet.IsGoldRush = isGoldRush;
        const auto pieces = closet.GetFreePieces();
        EXPECT_EQ(IdsOf(pieces), free);
        EXPECT_EQ(IdsOf(closet.GetOwnedItems(pieces)), owned);
        // Holds for the first row too, where Paid isn't listed: Sold and Won count as still to be
        // paid for.
        EXPECT_TRUE(closet.ContainsPaid(pieces));
    }
    closet.IsPurchased = [](const auto&) { return true; };
    EXPECT_FALSE(closet.ContainsPaid(closet.GetFreePieces()));
}

TEST_F(WardrobeRulesTest, WhatIsBoughtCanBeWornWhateverTheContentSaysByNow)
{
    // Nothing is included here, so both pieces are listed only because they are bought; Sold and
    // Won follow as outfits.
    closet.IsPurchased = [](const auto& item) { return item.Id == Excluded || item.Id == Closed; };
    const auto pieces = closet.GetFreePieces();
    EXPECT_EQ(IdsOf(pieces), (Ids{Excluded, Closed, Sold, Won}));
    EXPECT_EQ(IdsOf(closet.GetOwnedItems(pieces)), (Ids{Excluded, Closed}));
    closet.SavedId = Excluded;
    EXPECT_EQ(closet.GetCurrentSavedOrDefault(), Find(Excluded));
    // The worn piece goes in front although it is excluded, because it is bought. In the next test
    // the same piece isn't bought and the default takes its place.
    EXPECT_EQ(IdsOf(closet.GetOfferedPieces({Free}, true, true)), (Ids{Excluded, Free}));
}

TEST_F(WardrobeRulesTest, ASlideOffersTheNewestFirst)
{
    // Newest means the highest id: Paid, Starry and Free with Bought worn give 7, 4, 3, 2. In the
    // order given the worn piece is put in front instead: 4, 3, 7, 2.
    const struct
    {
        const char* what;
        // The id that was saved as worn. With 0 the default counts as worn, and so it does for a
        // piece that is excluded.
        int saved;
        Ids offered;
        bool isWithCurrent, isInOrder;
        // Empty when nothing was asked for, even if the worn piece is wanted.
        Ids pieces;
    } cases[] = {
        {"with what is worn", Bought, {Paid, Starry, Free}, true, false, {Starry, Bought, Paid, Free}},
        {"without", Bought, {Paid, Starry}, false, false, {Starry, Paid}},
        {"appearances as they stand", Bought, {Paid, Starry, Free}, true, true, {Bought, Paid, Starry, Free}},
        {"nothing is listed twice", Paid, {Paid, Free, Paid}, true, false, {Paid, Free}},
        {"what doesn't exist is left out", 0, {99, Free}, true, false, {Free, Default}},
        {"worn, but not for choice", Excluded, {Free}, true, false, {Free, Default}},
        {"worn, but hidden", Hidden, {Free}, true, true, {Free}},
        {"hidden meanwhile", Bought, {Hidden, Free}, false, false, {Free}},
        {"nothing is asked", Bought, {}, true, false, {}},
    };
    for (const auto& [what, saved, offered, isWithCurrent, isInOrder, pieces] : cases) {
        SCOPED_TRACE(what);
        closet.SavedId = saved;
        EXPECT_EQ(IdsOf(closet.GetOfferedPieces(offered, isWithCurrent, isInOrder)), pieces);
    }
}

TEST_F(WardrobeRulesTest, OnlyTheHerosListLeavesHiddenPiecesOut)
{
    for (const bool isHero : {true, false}) {
        closet.IsHero = isHero;
        // The same request gives one piece for the hero and two for anybody else.
        EXPECT_EQ(
            IdsOf(closet.GetOfferedPieces({Free, Hidden}, false, true)), isHero ? Ids{Free} : (Ids{Free, Hidden}));
    }
}

TEST_F(WardrobeRulesTest, TheButtonSaysHowAPieceIsHad)
{
    using enum WardrobeOffer;
    // A rush strikes the 25 donuts through but leaves the offer and the number as they are; the 5
    // stars aren't touched by it. Won shows 0 although its outfit has a price of 40, as the wheel
    // sells nothing.
    const struct
    {
        int id;
        // isInOutfit lends the outfit of Sold to a piece that has none. Free then leads to the
        // store for 40 stars, while Bought and Default can still be worn.
        bool isGoldRush, isInOutfit;
        WardrobeOffer offer;
        int price;
        WardrobeCurrency currency;
        bool isStruckThrough;
    } cases[] = {
        {Free, false, false, Wear, 0, WardrobeCurrency::Donut, false},
        {Bought, false, false, Wear, 0, WardrobeCurrency::Donut, false},
        {Paid, false, false, Buy, 25, WardrobeCurrency::Donut, false},
        {Paid, true, false, Buy, 25, WardrobeCurrency::Donut, true},
        {Starry, true, false, Buy, 5, WardrobeCurrency::Star, false},
        {Sold, true, true, Store, 40, WardrobeCurrency::Star, false},
        {Won, false, true, Wheel, 0, WardrobeCurrency::Star, false},
        {Free, false, true, Store, 40, WardrobeCurrency::Star, false},
        {Bought, false, true, Wear, 0, WardrobeCurrency::Donut, false},
        {Default, false, true, Wear, 0, WardrobeCurrency::Donut, false},
    };
    for (const auto& [id, isGoldRush, isInOutfit, offer, price, currency, isStruckThrough] : cases) {
        SCOPED_TRACE(id);
        closet.IsGoldRush = isGoldRush;
        // A copy, so an outfit lent in one row isn't there in the next.
        auto item = *Find(id);
        if (isInOutfit && !item.Outfit.IsOutfit)
            item.Outfit = Find(Sold)->Outfit;
        const auto piece = closet.Describe(std::make_shared<BaseWardrobeItemModel>(item));
        EXPECT_EQ(piece.Offer, offer);
        EXPECT_EQ(piece.Price, price);
        EXPECT_EQ(piece.Currency, currency);
        EXPECT_EQ(piece.IsStruckThrough, isStruckThrough);
    }
    // No piece at all is a valid question and has an answer of its own.
    EXPECT_EQ(closet.Describe(nullptr).Offer, Nothing);
}

TEST_F(WardrobeRulesTest, TheButtonNamesWhatTheStoreWillAskForTheOutfit)
{
    using enum WardrobeOffer;
    FakeOutfits outfits;
    FakeSubscriptions subscriptions;
    OutfitShop shop;
    shop.Construct(outfits, subscriptions);
    // With a shop the price is no longer the 40 written in the piece but the 35 of the outfit or
    // the 55 of its pack.
    closet.Shop = &shop;
    auto piece = *Find(Sold);
    // The id by which the shop finds the outfit that each row puts there.
    piece.Outfit.Id = 7;
    const struct
    {
        const char* what;
        bool isSold, isInPack, isForSubscribers, isSubscriber;
        // Empty where no subscription is active. For a subscriber true gives the outfit for
        // nothing, and false asks 35 as from everybody.
        std::optional<bool> hasFree;
        WardrobeOffer offer;
        int price;
    } cases[] = {
        {"for everybody", true, false, false, false, {}, Store, 35},
        {"in a pack", true, true, false, false, {}, Store, 55},
        {"to subscribers only", true, false, true, false, {}, Subscription, 0},
        {"to them, who have taken the free one", true, false, true, true, false, Store, 35},
        {"the free one", true, false, true, true, true, FreeInStore, 0},
        {"not sold any more", false, false, false, false, {}, Gone, 0},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        CharacterOutfitModel outfit;
        outfit.Id = 7, outfit.StoryId = 1, outfit.Price = 35;
        // An outfit that isn't visible in the shop is Gone with a price of 0.
        outfit.IsVisibleInShop = one.isSold;
        outfit.IsVisibleToSubscribers = one.isForSubscribers;
        outfit.IsPackEntity = one.isInPack, outfit.PackId = 3;
        PackWardrobeEntityModel pack;
        pack.PackId = 3, pack.Price = 55, pack.IsVisibleInShop = true, pack.EntityIds = {7, 8};
        // The pack is there in every row, so only the outfit's own IsPackEntity decides whether 55
        // is shown.
        outfits.packs[3] = std::make_shared<PackWardrobeEntityModel>(pack);
        // Removes the outfit of the row before, which has the same id.
        outfits.shop.clear();
        FakeOutfits::Add(outfits.shop, outfit);
        subscriptions.isActive = one.isSubscriber;
        subscriptions.info.IsAvailableFreeOutfit = one.hasFree;
        const auto shown = closet.Describe(std::make_shared<BaseWardrobeItemModel>(piece));
        EXPECT_EQ(shown.Offer, one.offer);
        EXPECT_EQ(shown.Price, one.price);
    }
}

} // namespace
