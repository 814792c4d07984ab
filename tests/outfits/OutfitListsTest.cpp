/*
 * Checks how the outfit container builds its lists out of the server's answers about wardrobes,
 * packs, the shop, the wheel's box and ownership. The fixture wires the outfit services to faked
 * requests and purchases; a test changes an answer with Serve and then lets the loop's time run,
 * so that requests and repeated attempts can finish. Unless a test replaces the answers, outfit 1
 * is sold by itself, 2 in pack 1, and 3 comes from the box only.
 */
#include "outfits/OutfitContainerService.h"

#include "outfits/OutfitModelService.h"
#include "tests/story/FakeContent.h"
#include "tests/story/FakePurchases.h"

using namespace Code;
using namespace testing;

namespace {

// A key repeated in more overrides the one written before it, which is how a test swaps the
// costume or the name. Both places of %1 are filled with the id.
QByteArray Outfit(int id, int story, const char* more = "")
{
    return QString(R"({"id": %1, "story": %2, "character": 11, "name": "Outfit %1", "chapter": null,
        "costume": {"outfit_id": 3, "file": "/costume"}, "hairstyles": [{"hair_id": 6, "file": "unused",
        "files": [{"sprite": "/behind", "z": 50}, {"sprite": "/hair", "z": 600}]}], "body_file": "/body" %3})")
        .arg(id)
        .arg(story)
        .arg(more)
        .toUtf8();
}

struct OutfitListsTest : ContentTest
{
    FakePurchases purchases;
    OutfitDtoService lists;
    OutfitModelService models;
    OutfitContainerService outfits;
    FileDeliveryOutfitBundles bundles;

    OutfitListsTest()
    {
        // Each service is handed the ones it reads from, so the order runs from lists through
        // models to outfits, and nothing is initialized before all three are constructed.
        lists.Construct(addresses, requests, localization, bundles, settings);
        models.Construct(lists, stories, settings, nullptr);
        outfits.Construct(lists, models, purchases, localization, bundles);
        models.Initialize();
        outfits.Initialize();
        Serve("/WardrobeEntities", "[" + Outfit(1, 1) + "," + Outfit(2, 1) + "," + Outfit(3, 1) + "]");
        Serve("PackWardrobeEntities", R"([{"id": 1, "name": "Pack", "icon_file": "/icon"}, {"id": 2}])");
        // Outfit 2 has a price of 20 but no flag that shows it, so the pack's 55 is what counts
        // for it. Pack 2 has no entry here.
        Serve("ShopWardrobeEntities", R"([{"id": 1, "price": 40, "is_visible_to_all": true},
            {"id": 2, "price": 20},
            {"price": 55, "pack": 1, "pack_type": 2, "pack_items": [2, 2], "is_visible_in_shop": true}])");
        Serve("ActualWheelBox", R"([{"id": 1, "img": "/box", "items": [{"id": 3}, {"id": 1}]}])");
        Serve("get_images", "[]");
    }
    ~OutfitListsTest() override { outfits.Dispose(); }

    void Serve(const char* list, const QByteArray& answer) { requests.Answers[list] = {{200, answer}}; }
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;) {
            WaitUntilIdle();
            loop.Step(100ms);
        }
    }
    void OpenMenu()
    {
        Forget(outfits.LoadForMenu());
        Pass(1s);
    }
    static std::vector<int> Ids(const IOutfitContainerService::OutfitsByStory& group)
    {
        std::vector<int> ids;
        for (const auto& [id, story] : group)
            for (const auto& outfit : story.Outfits)
                ids.push_back(outfit->Id);
        return ids;
    }
};

TEST_F(OutfitListsTest, EachOutfitIsOwnedOrSoldOrWon)
{
    OpenMenu();
    EXPECT_THAT(Ids(outfits.GetAllShopOutfits()), ElementsAre(1, 2));
    EXPECT_THAT(Ids(outfits.GetAllBoxOutfits()), ElementsAre(3));
    EXPECT_EQ(outfits.GetAllRemainingOutfitsFromBox().size(), 2) << "what is in the box can be bought, too";
    EXPECT_EQ(outfits.GetWheelBoxCharactersIconUrl(), "/box");

    const auto coat = outfits.GetOutfitModelById(1), packed = outfits.GetOutfitModelById(2);
    EXPECT_TRUE(coat->IsVisibleInShop) << "what is sold to all is sold";
    EXPECT_EQ(coat->ChapterId, 0);
    // The images must come in rising z. The hair's sprites bring 50 and 600 with them, while the
    // body's 100 and the costume's 300 aren't in the answer and have to be added by the services.
    EXPECT_THAT(coat->Images, ElementsAre(OrderedImagePath{"/behind", 50}, OrderedImagePath{"/body", 100},
                                  OrderedImagePath{"/costume", 300}, OrderedImagePath{"/hair", 600}));
    EXPECT_TRUE(packed->IsPackEntity);
    EXPECT_EQ(packed->Price, 55) << "by itself it isn't sold now";
    EXPECT_EQ(packed->EntityName, "Outfit 2");
    EXPECT_EQ(outfits.GetAllPackModels().size(), 1) << "one isn't sold";
    EXPECT_THAT(outfits.GetAllPackModels().at(1)->EntityIds, ElementsAre(2)) << "it was named twice";

    outfits.ReceiveOutfits({1});
    EXPECT_THAT(Ids(outfits.GetAllPurchasedOutfits()), ElementsAre(1));
    EXPECT_THAT(Ids(outfits.GetAllShopOutfits()), ElementsAre(2));
    EXPECT_TRUE(outfits.HasPurchasedOutfitsForCharacter(1, 11));
    EXPECT_FALSE(outfits.HasPurchasedOutfitsForCharacter(1, 12));
}

TEST_F(OutfitListsTest, NobodyPaysForClothesWithoutAPicture)
{
    // Each text repeats a key that Outfit has already written and so takes the picture away.
    // Outfit 2 is all that pack 1 holds, so the pack has to leave the shop with it.
    for (const char* bare : {R"(, "costume": {"outfit_id": 3, "files": []})", R"(, "hairstyles": [{"hair_id": 6}])"}) {
        Serve("/WardrobeEntities", "[" + Outfit(1, 1, bare) + "," + Outfit(2, 1, bare) + "," + Outfit(3, 1) + "]");
        OpenMenu();
        EXPECT_FALSE(outfits.GetOutfitModelById(1)->IsVisibleInShop) << bare;
        EXPECT_FALSE(outfits.GetAllPackModels().at(1)->IsVisibleInShop) << bare;
    }
}

TEST_F(OutfitListsTest, AnEmptyBoxIsAnAnswer)
{
    OpenMenu();
    Serve("ActualWheelBox", "[]");
    OpenMenu();
    const auto count = [this] {
        return std::ranges::count_if(requests.Asked, [](const auto& one) { return one.contains("ActualWheelBox"); });
    };
    // One request for each opening. Were [] taken for a failure, the minute that follows would
    // bring further attempts and raise the count above 2.
    EXPECT_EQ(count(), 2);
    Pass(60s);
    EXPECT_EQ(count(), 2);
    EXPECT_THAT(Ids(outfits.GetAllBoxOutfits()), ElementsAre(3)) << "the last box stays";
}

TEST_F(OutfitListsTest, ABadRecordCostsThatOutfitOnly)
{
    // The catalogue's order is 5, 2, 1. Story 5 isn't composite, so its outfit 4 is skipped, and
    // outfit 5 belongs to story 9, which the catalogue lacks; that leaves outfit 6 of story 2, 1
    // of story 1 and then 5.
    StoryModel old, second, first;
    old.id = 5, second.id = 2, first.id = 1;
    second.isCompositeWardrobe = first.isCompositeWardrobe = true;
    stories.SetStoriesModels(
        {std::make_shared<StoryModel>(old), std::make_shared<StoryModel>(second), std::make_shared<StoryModel>(first)});
    Serve("/WardrobeEntities",
        "[" + Outfit(1, 1) + R"(, {"id": null}, 7, {"id": 2, "story": 1, "hairstyles": [{"hair_id": 6}]},)" +
            Outfit(3, 1, R"(, "hairstyles": [])") + "," + Outfit(4, 5) + "," + Outfit(5, 9) + "," +
            Outfit(6, 2, R"(, "wardrobe_accessory": null, "wardrobe_accessories": [{"accessory_id": 7}])") + "]");
    OpenMenu();
    EXPECT_THAT(Ids(outfits.GetAllOutfits()), ElementsAre(6, 1, 5)) << "as the catalogue, then the unknown story";
    EXPECT_EQ(outfits.GetOutfitModelById(6)->AccessoryId, 7);
    EXPECT_THAT(errors, Contains("[OutfitModelService] The costume in the set 2 is null!"));
    EXPECT_THAT(errors, Contains("[OutfitModelService] The hairstyle in the set 3 is null!"));
    EXPECT_THAT(errors, Contains("[OutfitModelService] SKIP. story 5. Old wardrobe!"));
}

TEST_F(OutfitListsTest, WhoeverHoldsAnOutfitSeesItChange)
{
    OpenMenu();
    const auto coat = outfits.GetOutfitModelById(1), scarf = outfits.GetOutfitModelById(3);
    // Outfit 1 comes back without is_visible_to_all and leaves the shop, while being visible to
    // subscribers is enough for outfit 3 to enter it. Both pointers were taken before, so the
    // models must be changed in place, not replaced.
    Serve("ShopWardrobeEntities",
        R"([{"id": 1, "price": 50}, {"id": 3, "price": 5, "is_visible_to_subscribers": true}])");
    EXPECT_TRUE(Wait(outfits.FetchShopData()));
    EXPECT_EQ(coat->Price, 50);
    EXPECT_FALSE(coat->IsVisibleInShop);
    EXPECT_TRUE(scarf->IsVisibleInShop);

    Serve("/WardrobeEntities", "[" + Outfit(3, 1, R"(, "name": "Шарф")") + "]");
    localization.OnLocaleChanged("ru");
    Pass(1s);
    EXPECT_EQ(scarf->EntityName, "Шарф");
    EXPECT_FALSE(coat->IsVisibleInShop) << "there is no such outfit any more";
}

TEST_F(OutfitListsTest, WhatTheServerDoesntTellComesLaterAndTheLastListsStay)
{
    for (const auto* list : {"/WardrobeEntities", "PackWardrobeEntities", "ShopWardrobeEntities", "get_images"}) {
        SCOPED_TRACE(list);
        // All four come with status 200, so the body has to give the failure away: nothing at all,
        // no JSON, an object in place of a list, and a list whose record has no id.
        for (const QByteArray failure : {"", "<html>", R"({"id": 1})", R"([{"error": 5}])"}) {
            const auto answers = requests.Answers[list];
            Serve(list, failure);
            outfits.BeginPlayer();
            Forget(outfits.LoadForMenu());
            Pass(5s);
            // While get_images fails, the shop must still be empty after five seconds, or it could
            // offer what the player already owns. For the other lists either outcome passes.
            const bool isFirst = Ids(outfits.GetAllShopOutfits()).empty();
            requests.Answers[list] = answers;
            Pass(10s);
            EXPECT_THAT(Ids(outfits.GetAllShopOutfits()), ElementsAre(1, 2));
            EXPECT_TRUE(isFirst || QString(list) != "get_images") << "whose outfits would these be?";

            // Now the lists are known, and a failing answer must leave them as they are. The
            // minute at the end gives the next attempt time to succeed before another answer is
            // broken.
            Serve(list, failure);
            OpenMenu();
            EXPECT_THAT(Ids(outfits.GetAllShopOutfits()), ElementsAre(1, 2));
            requests.Answers[list] = answers;
            Pass(1min);
        }
    }
    const auto asked = requests.Asked.size();
    Pass(10min);
    EXPECT_EQ(requests.Asked.size(), asked) << "it knows everything";
}

TEST_F(OutfitListsTest, OneListOfWhatIsOwnedWillDo)
{
    Serve("get_images", "<html>");
    // Two sources tell what is owned, and one that has answered is enough to fill the shop. When
    // get_images succeeds later, its outfit 1 leaves the shop, too.
    purchases.purchased = {{PurchaseObjectType::Outfit, 3}};
    purchases.isTold = true;
    OpenMenu();
    EXPECT_THAT(Ids(outfits.GetAllPurchasedOutfits()), ElementsAre(3));
    EXPECT_THAT(Ids(outfits.GetAllShopOutfits()), ElementsAre(1, 2));
    Serve("get_images", "[1]");
    Pass(10s);
    EXPECT_THAT(Ids(outfits.GetAllShopOutfits()), ElementsAre(2));
}

TEST_F(OutfitListsTest, TheNextPlayerHasNothingOfTheLast)
{
    Serve("get_images", "[1, 77]");
    OpenMenu();
    EXPECT_TRUE(outfits.IsPurchased(1));
    // This refresh belongs to the last player and is still under way when the next one begins. It
    // must end in false, and its answer must not mark outfit 1 as owned again.
    const auto late = outfits.RefreshData();
    outfits.BeginPlayer();
    purchases.purchased.clear(); // with the account
    EXPECT_FALSE(Wait(late));
    EXPECT_FALSE(outfits.IsPurchased(1));
    EXPECT_FALSE(outfits.IsLoaded());
    Serve("get_images", "[3]");
    OpenMenu();
    EXPECT_THAT(Ids(outfits.GetAllPurchasedOutfits()), ElementsAre(3));
}

} // namespace
