/*
 * Plays the store inside the whole game through scripts of taps, waits and server commands, and
 * checks prices and addresses on their own without it. The fixture can restart the game under
 * another store name, buy in the web shop behind the game's back, and list where the visible
 * buttons stand. Scripts run in order on one game, so each Play goes on from the screen, balance
 * and server faults that the one before has left. Balances expected in the scripts build on the
 * 100 donuts the player comes in with.
 */
#include "core/ServerAddresses.h"
#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/practice/PracticeFiles.h"
#include "economy/purchases/practice/PracticeMobileStore.h"
#include "economy/store/IStoreService.h"
#include "economy/store/PaymentDataWidget.h"
#include "economy/store/ProductPriceManager.h"
#include "economy/store/StoreItem.h"
#include "platform/AppLife.h"
#include "platform/Button.h"
#include "platform/HttpRequest.h"
#include "platform/services/IMobileStore.h"
#include "server/IAccountService.h"
#include "tests/support/FakeServer.h"
#include "tests/support/FullDisk.h"
#include "tests/support/GameTest.h"

using namespace Code;
using namespace testing;

namespace {

// The game as it is built for other stores.
struct StoreTest : GameTest
{
    void BuildFor(const char* store)
    {
        QFile settings(folder.filePath("settings.json"));
        ASSERT_TRUE(settings.open(QFile::WriteOnly));
        settings.write(QByteArray(R"({"ReleaseStoreName": ")") + store + "\"}");
        // Closed before the game begins anew, so that the whole text is on the disk when the
        // settings are read.
        settings.close();
        qputenv("LAMPLIGHT_SETTINGS", settings.fileName().toUtf8());
        BeginAnew();
    }
    // The variable belongs to the process and would otherwise decide the store of the tests after
    // this one.
    ~StoreTest() override { qunsetenv("LAMPLIGHT_SETTINGS"); }
    // On the page that is still open in the browser.
    void BuyInWebShop(const QString& product)
    {
        const auto page = QString("%1shop/buy?uid=%2&id=%3&purchase=%4");
        // The arg that takes several strings fills %1 to %3, and the number goes into %4 by a call
        // of its own. It counts up, so no two purchases share one.
        Wait(Send(
            {.Url = page.arg(Get<ServerAddresses>().Main, Get<IAccountService>().GetUId(), product).arg(++webPurchases),
                .Method = "POST"}));
    }
    void LookAtTheGame(bool isFocused) { Get<AppLife>().FocusChanged(isFocused); }

    // Where a tap meets which button of the open store.
    QStringList Places()
    {
        QStringList places;
        // Walks the tree from the goods downwards and passes itself along, as a lambda has no name
        // to call itself by. Hidden buttons are left out and places are rounded to whole units of
        // the scene, so two lists differ when a button has moved, come or gone.
        const auto note = [&](auto& self, const QQuickItem& item) -> void {
            if (dynamic_cast<const Button*>(&item) && item.isVisible())
                places << QString("%1%2 %3, %4")
                              .arg(item.parentItem()->objectName(), item.objectName())
                              .arg(qRound(item.mapToScene({0, 0}).x()))
                              .arg(qRound(item.mapToScene({0, 0}).y()));
            for (const auto* child : item.childItems())
                self(self, *child);
        };
        note(note, *FindItem(*game->Running().Window().contentItem(), "goods"));
        return places;
    }

    const QTemporaryDir folder;
    int webPurchases = 0;
};

// Its products come only after a while.
struct SlowStore : PracticeMobileStore
{
    void FetchProducts(std::vector<ProductDefinition> products) override
    {
        // The products are copied into the callback, for the parameter is gone by the time the 25
        // s are over.
        DelayRealtime(25s).WhenDone([=, this] { PracticeMobileStore::FetchProducts(products); });
    }
};

// The first sheet is closed unpaid and must not keep the pack from being bought 5 s later. The
// coffee changes before the credit arrives, and 190 is still 100 + 90.
TEST_F(StoreTest, RuStoreSellsByItsOwnClientAndItsLateCreditIsSeen)
{
    BuildFor("RuStore");
    ASSERT_TRUE(
        Play(ComeIn + "server rustore 50\ntap donuts\ntap donuts_90\ntap notNow\ngone PracticeSheet\nwait 5\n"
                      "tap donuts_90\ntap pay\nsee Спасибо за покупку\ntap Понятно\nserver balance coffee 4\nwait 60\n"
                      "see 190"))
        << "also when something was spent meanwhile";
    // Paid, and the game ends before its server has heard of it.
    ASSERT_TRUE(
        Play("server fault rustore silence times 0\ntap Звёзды\ntap stars_20\ntap pay\n"
             "see Спасибо за покупку\nrestart\nserver faults off\nserver rustore 0\nenter\nwait 90\naway 1\nsee 40"));
}

TEST_F(StoreTest, ABuildWithoutAStoreSellsNothingAndShowsTheWayToTheWebShop)
{
    BuildFor("None");
    ASSERT_TRUE(Play(ComeIn + "tap donuts\nsee Сейчас здесь ничего не купить.\nwait 1\npicture store_away\n"
                              "tap webShop\nfollow Пончики 30: 99 ₽\ntap backToGame\nsee 130\nwait 5"));
}

TEST_F(StoreTest, NothingMovesInTheOpenStoreAsAThumbMayBeOnItsWay)
{
    ASSERT_TRUE(Play("server offers on\n" + ComeIn + "server offer 1 90000\nserver offer 4 90000\nrestart\n" + InMenu +
                     "tap donuts\nsee pack_1\nwait 1\n"));
    // Taken once for all three changes, which add up. Each is compared with the store as it was
    // opened, so small shifts can't creep in one by one.
    auto places = Places();
    for (const QString change : {"server newbie 0\naway 3\nsee Больше нет", "server offer 4 0\naway 3\nwait 3",
             "server newbie 90000\nserver offer 3 90000\naway 3\nwait 3"})
    {
        ASSERT_TRUE(Play(change));
        EXPECT_EQ(Places(), places) << change.toStdString();
    }

    // Set before the restart, as the bindings are used when the next game is built. The places are
    // then noted while there is nothing to buy and compared once the prices have come.
    game->Bindings = [](Container& app) { app.Bind<SlowStore>().As<IMobileStore>(); };
    ASSERT_TRUE(
        Play("server offers off\nrestart\n" + InMenu + "tap donuts\nsee Сейчас здесь ничего не купить.\nwait 1\n"));
    places = Places();
    ASSERT_TRUE(Play("see 99 ₽\ngone Сейчас здесь ничего не купить.\n"));
    EXPECT_EQ(Places(), places);
}

TEST_F(StoreTest, TheWayToTheWebShopComesWithTheOutfitsAtItsPlace)
{
    ASSERT_TRUE(Play(ComeIn + "wait 9\nserver fault / late times 0 lasts 0.3\n"));
    std::set<double> places;
    bool isDrawn = false; // that gives it its place
    const auto looking = loop.Updating.Subscribe([&] {
        const auto* goods = FindItem(*game->Running().Window().contentItem(), "goods");
        const auto* way = goods ? FindItem(*goods, "webShop") : nullptr;
        // Exchange gives what the last frame found, so a place counts only from the second visible
        // frame in a row. One place in the set means that the button was seen and never moved.
        if (std::exchange(isDrawn, way && way->isVisible()) && isDrawn)
            places.insert(way->y());
    });
    ASSERT_TRUE(Play("tap tileOutfits\nsee outfit0_0\nwait 2\n"));
    EXPECT_THAT(places, SizeIs(1));
}

TEST_F(StoreTest, EachReturnFromTheWebShopBringsWhatWasBoughtThere)
{
    ASSERT_TRUE(Play(ComeIn + "server balance coffee 3\naway 1\ntap donuts\ntap webShop\nsee backToGame\n"));
    // Losing and regaining the focus stands for the trip to the browser. Cups that come meanwhile
    // aren't a purchase, so backToGame has to stay until the donuts rise to 130.
    LookAtTheGame(false);
    ASSERT_TRUE(Play("wait 70\n"));
    LookAtTheGame(true);
    ASSERT_TRUE(Play("wait 40\nsee backToGame\n")) << "only a cup has come";
    ASSERT_TRUE(Play("server balance coffee 1\nwait 35\n"));
    LookAtTheGame(false);
    ASSERT_TRUE(Play("sleep 200\n"));
    LookAtTheGame(true);
    ASSERT_TRUE(Play("wait 5\nsee backToGame\n")) << "only some cups";
    BuyInWebShop("donuts_30"); // the shop tells the game's server a while later
    ASSERT_TRUE(Play("gone backToGame\nsee 130\n"));

    LookAtTheGame(false);
    BuyInWebShop("donuts_90");
    LookAtTheGame(true);
    ASSERT_TRUE(Play("see 220\nwait 200\n"));
    // Once the 90 donuts have come, the game must stop asking so often: at most 3 readings in the
    // next 100 s.
    const int readings = game->Server().CountRequests("account/get");
    ASSERT_TRUE(Play("wait 100\n"));
    EXPECT_LE(game->Server().CountRequests("account/get"), readings + 3) << "for cups";
}

TEST_F(StoreTest, OnlyThePackWhosePiecesCostLeastIsAGoodPrice)
{
    ASSERT_TRUE(Play(ComeIn + "tap donuts\nsee выгодно\n"));
    const auto chipOf = [this](const char* pack) {
        return FindItem<StoreItem>(*game->Running().Window().contentItem(), pack)->property("chip").toString();
    };
    EXPECT_EQ(chipOf("donuts_2500"), "выгодно");
    EXPECT_EQ(chipOf("donuts_1000"), "");
    EXPECT_EQ(chipOf("donuts_90"), "+19 %");
}

TEST_F(StoreTest, AFullDiskKeepsNobodyOut)
{
    ASSERT_TRUE(Play(ComeIn));
    // Made only after coming in, so the store's own work meets the full disk and not the start of
    // the game.
    const FullDisk full;
    EXPECT_NO_THROW(Get<IMobileStore>().FetchPurchases());
}

TEST(ProductPriceManagerTest, AListWithAnyOfItsGroupsCountsAndNothingElseTakesItsPlace)
{
    FrameLoop loop;
    FakeRequests requests;
    FakeAddresses addresses;
    const AppSettingsConfig settings{.ReleaseStoreName = StoreName::RuStore};
    const IAPDataSettings products;
    ProductPriceManager prices;
    prices.Construct(settings, addresses, requests, products);
    // One manager takes them all in this order. Any one of cards, promos or newbie is enough, even
    // beside a null, and the last four bring none of them, so the 3 has to remain.
    const std::pair<const char*, const char*> answers[]{{R"({"cards": [{"id": "plan", "price": "1"}]})", "1"},
        {R"({"promos": [{"id": "plan", "price": "2"}], "cards": null})", "2"},
        {R"({"newbie": {"id": "plan", "price": "3"}})", "3"}, {"", "3"}, {"{}", "3"}, {"<html>Bad gateway</html>", "3"},
        {R"({"error": "Bad gateway"})", "3"}};
    for (const auto& [answer, price] : answers) {
        requests.Answers["data.json"] = {{200, answer}};
        Forget(prices.PullDownPricesOnProducts());
        const auto* plan = prices.GetPriceData("plan");
        EXPECT_EQ(plan ? plan->price : "none", price) << answer;
    }
}

TEST(StoreItemTest, APriceIsAnAmountHoweverItIsWritten)
{
    // A separator before three last digits parts thousands, as in ₹1,490, while one before fewer
    // is the decimal sign, as in $2.99. Without digits the amount is 0.
    const std::pair<QString, double> cases[] = {{"399 ₽", 399}, {"1 490,90 ₽", 1490.9}, {"$2.99", 2.99},
        {"€1.234.567,5", 1234567.5}, {"₹1,490", 1490}, {"", 0}, {"free", 0}};
    for (const auto& [price, amount] : cases)
        EXPECT_DOUBLE_EQ(StoreItem::AmountIn(price), amount) << price.toStdString();
}

TEST(OfferPricesTest, WhatIsStruckThroughIsNoMoreThanItsContentsCostInThePacksThatAreAlwaysSold)
{
    const auto products = ReadProducts();
    const auto prices = ReadPracticePrices();
    // Finds the least money that buys at least the amount, from the smallest amount up. The max
    // with 0 lets a pack give more than is needed: if there were only 30 for 99 ₽, then 40 would
    // cost 99 + 99 = 198. Packs with old prices are offers themselves and don't count, and an
    // amount of 0 costs nothing.
    const auto costOf = [&](int SKUData::* currency, int amount) {
        std::vector<double> least(amount + 1, 1e9);
        least[0] = 0;
        for (int have = 1; have <= amount; ++have)
            for (const auto& pack : products.Items)
                if (const int part = pack.*currency; part > 0 && pack.OldPrices.empty())
                    least[have] = std::min(
                        least[have], least[std::max(0, have - part)] + StoreItem::AmountIn(prices.at(pack.Id)));
        return least[amount];
    };
    for (const auto& offer : products.Items)
        if (const auto old = offer.OldPrices.find("Rub"); old != offer.OldPrices.end())
            EXPECT_LE(StoreItem::AmountIn(old->second), costOf(&SKUData::Donuts, offer.Donuts) +
                                                            costOf(&SKUData::Coffee, offer.Coffee) +
                                                            costOf(&SKUData::Stars, offer.Stars))
                << offer.Id.toStdString();
}

TEST(PaymentDataWidgetTest, AddressesOfAllAlphabetsAreTaken)
{
    // Spaces around an address and letters beyond Latin are fine, but it needs an @ and a dot in
    // the part behind it.
    const std::pair<const char*, bool> cases[] = {{"vera@lamplight.example", true}, {"вера@почта.рф", true},
        {" Lev.Osipov+games@mail.lamplight.example ", true}, {"vera@lamplight", false}, {"почта.рф", false},
        {"", false}};
    for (const auto& [text, isAddress] : cases)
        EXPECT_EQ(PaymentDataWidget::IsAddress(text), isAddress) << text;
}

// A hundred openings: OPENINGS=100.
TEST_F(StoreTest, OpeningItLeavesNothingBehind)
{
    ASSERT_TRUE(Play(ComeIn));
    const auto open = [&] {
        EXPECT_TRUE(Play("tap donuts\nsee StoreScreen\ntap Подписка\ntap Наряды\nwait 1\ntap Истории\n"
                         "gone StoreScreen\nwait 1\n"));
        return Memory();
    };
    // Not measured, as the first opening also loads what is kept for good. The second is the
    // measure, and after at least three more the growth of them all together must stay below the
    // limit, however many OPENINGS asks for.
    open();
    const auto first = open();
    for (int i = std::max(3, qEnvironmentVariableIntValue("OPENINGS")); i > 0; --i)
        open();
    EXPECT_LT(open(), first + 500'000) << "one store is more";
}

} // namespace
