/*
 * Buys outfits in the shop of a simulated phone and checks what the customer read, what was paid
 * and what is owned, on the server and on the phone. The main test is a table: each case prepares
 * the server, lets the phone draw its cards, may then change the server behind the phone's back,
 * and only then buys, so the purchase has to notice a card that is out of date. The other tests
 * cover a refusal, the time the checks take and the moment at which the wardrobe is told. The
 * player starts with 100 stars, and the cape costs 40.
 */
#include "tests/outfits/OutfitWorld.h"

#include <filesystem>

using namespace Code;
using namespace testing;

namespace {

struct OutfitPurchaseTest : Test
{
    using Words = std::vector<QString>;

    // The studio puts other outfits into the pack.
    void FillPack(OutfitWorld& world, const char* outfits)
    {
        const auto copy = std::filesystem::path(content.path().toStdString());
        // Copying overwrites what an earlier case left, so [4, 5] is there to be replaced each
        // time. Only this world's backend is pointed at the copy, and the source folder stays as
        // it is.
        std::filesystem::copy(SOURCE_FOLDER "/devserver/content/api", copy / "api",
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        QFile shop(content.filePath("api/Data/ShopWardrobeEntities.json"));
        ASSERT_TRUE(shop.open(QFile::ReadWrite));
        const auto entries = shop.readAll().replace("[4, 5]", outfits);
        // Emptied first, or the end of a longer old text would remain behind the new one.
        shop.resize(0);
        shop.write(entries);
        world.server.backend.content = Devserver::ContentFiles(content.path());
    }

    QTemporaryDir content;
};

void Subscribe(OutfitWorld& world, bool hasFreeOutfit)
{
    Devserver::Subscribe(world.server.backend, world.Player(), "premium_30", 24h);
    // Set after subscribing, so that it holds whatever the subscription brought along.
    world.Player().subscription.hasFreeOutfit = hasFreeOutfit;
}

// A risen price must be agreed to anew, while a fallen one is simply charged: 40 agreed and 50 due
// gives two questions and 100 - 50 = 50 stars, 40 agreed and 30 due gives one question and 70
// stars. A pack whose contents have changed for the player is asked about again even at the same
// 55, but paid for once, which leaves 45.
TEST_F(OutfitPurchaseTest, IsPaidOnceAtThePriceThatWasAgreed)
{
    using Change = std::function<void(OutfitWorld&)>;
    const Change nothing = [](OutfitWorld&) {};
    // With Fate::Answered every request is answered, whatever the path, which undoes an earlier
    // loss. For the debit, Lost leaves the 100 stars alone, while with AnswerLost the server has
    // already taken 40, and the purchase must still end at 60 without paying twice.
    const auto lose = [](const char* path, Fate fate) {
        return [=](OutfitWorld& world) {
            world.server.fate = [=](const RequestData& request) {
                return request.Url.contains(path) ? fate : Fate::Answered;
            };
        };
    };
    // The story's wardrobe loses a piece, when the server has told of it so many times.
    const auto loseClothes = [](const char* id, int told = 0) {
        return [=](OutfitWorld& world) {
            // The count lives in the mutable lambda and starts at 0 for each world. It rises only
            // for requests of this wardrobe: with told = 1 the first answer is whole and the
            // second lacks the piece, so the clothes vanish after the first check.
            world.server.retold = [=, count = 0](const RequestData& request, QByteArray answer) mutable {
                const bool isLost = request.Url.contains("/outfits/1?") && count++ >= told;
                return isLost ? answer.replace(id, "99999") : answer;
            };
        };
    };
    const struct
    {
        const char* what;
        int outfit;
        Change before, after; // the cards are drawn between them
        // The texts in the order in which the customer saw them; a question that is asked twice
        // stands here twice.
        Words read;
        int stars;
        // isOver is what Buy yields: true when nothing is left to buy, because the outfit is owned
        // or can't be had any more, and false when a later try may still succeed, as after a lost
        // answer or with too few stars.
        bool isOwned, isOver;
    } cases[] = {
        {"bought", Cape, nothing, nothing, {"PurchaseError.Buy 40"}, 60, true, true},
        {"a pack", InPack, nothing, nothing, {"PurchaseError.Buy 55"}, 45, true, true},
        {"too dear", Cape, [](auto& world) { world.Player().balance.stars = 39; }, nothing,
            {"LackingStars.Description"}, 39, false, false},
        {"dearer now", Cape, nothing, [](auto& world) { world.server.backend.prices[{Outfit, Cape}] = 50; },
            {"PurchaseError.Buy 40", "PurchaseError.Buy 50"}, 50, true, true},
        {"cheaper now", Cape, nothing, [](auto& world) { world.server.backend.prices[{Outfit, Cape}] = 30; },
            {"PurchaseError.Buy 40"}, 70, true, true},
        {"spent on another device", Cape, nothing, [](auto& world) { world.Player().balance.stars = 10; },
            {"PurchaseError.Buy 40", "LackingStars.Description"}, 10, false, false},
        {"won on another device", Cape, [](auto& world) { world.Player().balance.stars = 39; },
            [](auto& world) { world.Player().balance.stars = 45; }, {"PurchaseError.Buy 40"}, 5, true, true},
        {"subscribed on another device", Cape, nothing, [](auto& world) { Subscribe(world, true); },
            {"PurchaseError.Buy 40", "Store.TakeOutfit"}, 100, true, true},
        {"a subscriber of whom nobody had heard", Cape,
            [&](auto& world) { Subscribe(world, true), lose("get_premium", Fate::Empty)(world); },
            lose("", Fate::Answered), {"PurchaseError.Buy 40", "Store.TakeOutfit"}, 100, true, true},
        {"bought on another device", Cape, nothing,
            [](auto& world) { Devserver::GiveOutfit(world.server.backend, world.Player(), Cape); },
            {"PurchaseError.Buy 40"}, 100, true, true},
        {"bought on another device with the last stars", Cape, [](auto& world) { world.Player().balance.stars = 39; },
            [](auto& world) { Devserver::GiveOutfit(world.server.backend, world.Player(), Cape); }, {}, 39, true, true},
        {"nobody knows whether that is so", Cape, [](auto& world) { world.Player().balance.stars = 39; },
            lose("user/data/get_", Fate::Lost), {"ChoiceWidget.NothingTaken"}, 39, false, false},
        {"for subscribers, and bought on another device", ForSubscribers, nothing,
            [](auto& world) { Devserver::GiveOutfit(world.server.backend, world.Player(), ForSubscribers); }, {}, 100,
            true, true},
        {"half of the pack won meanwhile", InPack, nothing,
            [](auto& world) { Devserver::GiveOutfit(world.server.backend, world.Player(), AlsoInPack); },
            {"PurchaseError.Buy 55", "PurchaseError.Buy 55"}, 45, true, true},
        {"the last one of a pack", InPack,
            [](auto& world) { Devserver::GiveOutfit(world.server.backend, world.Player(), AlsoInPack); }, nothing,
            {"PurchaseError.Buy 55"}, 45, true, true},
        {"the last one of a pack, which is sold by itself, too", Cape,
            [this](auto& world) {
                // The pack now holds the cape and the outfit that is given next, so the cape is
                // the last one missing. It still costs its own 40, not the pack's 55, which leaves
                // 60.
                FillPack(world, "[1, 4]");
                Devserver::GiveOutfit(world.server.backend, world.Player(), InPack);
            },
            nothing, {"PurchaseError.Buy 40"}, 60, true, true},
        {"the pack brings another one now", InPack, nothing, [this](auto& world) { FillPack(world, "[4, 7]"); },
            {"PurchaseError.Buy 55", "PurchaseError.Buy 55"}, 45, true, true},
        {"gone", Cape, nothing, [](auto& world) { world.server.backend.offSale.insert(Cape); },
            {"PurchaseError.Buy 40", "Store.OutfitDeletedDescription"}, 100, false, true},
        {"its clothes are gone", Cape, nothing, loseClothes("11303"), {"Store.OutfitDeletedDescription"}, 100, false,
            true},
        {"they go while the player thinks", Cape, nothing, loseClothes("11303", 1),
            {"PurchaseError.Buy 40", "Store.OutfitDeletedDescription"}, 100, false, true},
        {"those of one of a pack are gone", InPack, nothing, loseClothes("13303"), {"Store.OutfitDeletedDescription"},
            100, false, true},
        {"those of the free one are gone", Cape, [](auto& world) { Subscribe(world, true); }, loseClothes("11303"),
            {"Store.OutfitDeletedDescription"}, 100, false, true},
        {"nobody knows whether it can be worn", Cape, nothing, lose("/outfits/1", Fate::Lost),
            {"ChoiceWidget.NothingTaken"}, 100, false, false},
        {"one list tells what is owned", Cape, nothing, lose("get_images", Fate::Lost), {"PurchaseError.Buy 40"}, 60,
            true, true},
        {"nobody knows what is owned", Cape, nothing, lose("user/data/get_", Fate::Lost),
            {"PurchaseError.Buy 40", "ChoiceWidget.NothingTaken"}, 100, false, false},
        {"the debit never arrives", Cape, nothing, lose("decrease_new", Fate::Lost),
            {"PurchaseError.Buy 40", "ChoiceWidget.Unanswered"}, 100, false, false},
        {"the debit's answer is lost", Cape, nothing, lose("decrease_new", Fate::AnswerLost), {"PurchaseError.Buy 40"},
            60, true, true},
        {"for subscribers", ForSubscribers, nothing, nothing, {"MenuWidget.ToShop.Exclamation"}, 100, false, false},
        {"a subscriber pays", ForSubscribers, [](auto& world) { Subscribe(world, false); }, nothing,
            {"PurchaseError.Buy 30"}, 70, true, true},
        {"the free one", Cape, [](auto& world) { Subscribe(world, true), world.Player().balance.stars = 0; }, nothing,
            {"Store.TakeOutfit"}, 0, true, true},
        {"the free one was taken on another device", Cape, [](auto& world) { Subscribe(world, true); },
            [](auto& world) { world.Player().subscription.hasFreeOutfit = false; },
            {"Store.TakeOutfit", "PurchaseError.Buy 40"}, 60, true, true},
        {"nobody knows whether it is still free", Cape, [](auto& world) { Subscribe(world, true); },
            lose("get_premium", Fate::Lost), {"Store.TakeOutfit", "ChoiceWidget.NothingTaken"}, 100, false, false},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        // Each case has a world of its own, so stars, prices and fates don't carry over to the
        // next.
        OutfitWorld world;
        one.before(world);
        auto& shop = world.Enter(world.phone);
        // The entry is taken before the second change and handed to Buy as it is, like a card
        // drawn with the old price and contents.
        const auto entry = world.Find(shop, one.outfit);
        ASSERT_TRUE(entry);
        one.after(world);
        EXPECT_EQ(world.Wait(world.Buy(shop, *entry)), one.isOver);
        EXPECT_EQ(shop.customer.read, one.read);
        EXPECT_EQ(world.Player().balance.stars, one.stars);
        // The phone must agree with the server on the balance, and below on ownership, even when
        // an answer was lost on the way.
        EXPECT_EQ(shop.scene->Get<ICurrencyService>().trophyCurrencyProperty(), one.stars);
        EXPECT_EQ(Devserver::Contains(world.Player().outfits, one.outfit), one.isOwned);
        EXPECT_EQ(shop.scene->Get<IOutfitContainerService>().IsPurchased(one.outfit), one.isOwned);
        // Checked one way only: when the phone still promises a free outfit, the server must have
        // one to give.
        if (shop.scene->Get<ISubscriptionsService>().Info().IsAvailableFreeOutfit == true)
            EXPECT_TRUE(world.Player().subscription.hasFreeOutfit) << "all other outfits look free";
    }
}

TEST_F(OutfitPurchaseTest, WhoeverClosesTheQuestionPaysNothing)
{
    OutfitWorld world;
    auto& shop = world.Enter(world.phone);
    // Every question is refused, so the purchase has to end in false and without a debit.
    shop.customer.agrees = [](const QString&) { return false; };
    EXPECT_FALSE(world.Wait(world.Buy(shop, *world.Find(shop, Cape))));
    EXPECT_EQ(world.Player().balance.stars, 100);
}

TEST_F(OutfitPurchaseTest, WhoHasTooFewStarsWaitsForTheClothesAndTheBalanceAtOnce)
{
    OutfitWorld world;
    world.Player().balance.stars = 39;
    auto& shop = world.Enter(world.phone);
    const auto entry = *world.Find(shop, Cape);
    // Set only now, so that entering the shop isn't slowed. One after the other, the two answers
    // would take 2 + 2 s and the customer 1 s, 5 s in all; at once they take 2 + 1 = 3 s, which is
    // below the limit.
    world.server.wayBack = 2s;
    const auto begun = world.loop.RealTime();
    world.Wait(world.Buy(shop, entry));
    EXPECT_THAT(shop.customer.read, ElementsAre("LackingStars.Description"));
    EXPECT_LT(world.loop.RealTime() - begun, 3.5s) << "a second of which is the customer's";
}

TEST_F(OutfitPurchaseTest, TheWardrobeHearsWhenItKnowsThePieces)
{
    OutfitWorld world;
    auto& shop = world.Enter(world.phone);
    std::vector<bool> told;
    // What the purchases know is noted inside the callback, since after Wait nobody could tell
    // whether the news had come too early. A single true means that it came once, for story 1,
    // when both the outfit and its costume 11303 already counted as purchased.
    const auto news = shop.scene->Get<IOutfitContainerService>().OnReceivedNewOutfits.Subscribe([&](int storyId) {
        const auto& purchases = shop.scene->Get<IInGamePurchasesService>();
        told.push_back(storyId == 1 && purchases.IsOutfitPurchased(Cape) && purchases.IsCostumesPurchased(1, 11303));
    });
    world.Wait(world.Buy(shop, *world.Find(shop, Cape)));
    EXPECT_THAT(told, ElementsAre(true));
}

} // namespace
