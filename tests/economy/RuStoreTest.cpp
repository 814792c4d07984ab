/*
 * Drives RuStorePurchasesService by hand against a fake store, account and currency, to see what
 * it tells, what it keeps busy and when it lets go. A purchase opens the fake's sheet, its outcome
 * is read through GetPurchase, and the credit shows as a rise of the balance when the account is
 * read. Signals are collected in told, and the follow-ups in readAgain. Time passes only while the
 * loop is stepped, so tests place credits by setting creditedAt before calling Pass. Restarts are
 * played by beginning the player again or by a second service over the same preferences.
 */
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/RuStorePurchasesService.h"
#include "platform/services/IRuStorePay.h"
#include "save/PlayerPreferences.h"
#include "save/SaveLoad.h"
#include "tests/economy/PurchaseWorld.h"

using namespace Code;
using namespace testing;

namespace {

struct FakeRuStore : IRuStorePay
{
    // Each reading takes one off the front, but the last stays and is repeated: PROCESSING,
    // REJECTED answers PROCESSING once and REJECTED from then on. It must not be empty when
    // GetPurchase is called.
    std::vector<RuStorePurchaseStatus> next; // what its purchase is, one reading after the other
    bool isLeft = true;                      // by the player, whatever has become of the money
    Seconds sheet = 1s;                      // how long it is open
    int payments = 0;

    Task<Availability> GetPurchaseAvailability() override { return Finished(Availability{true, {}}); }
    Task<std::vector<RuStoreProduct>> GetProducts(std::vector<QString> ids) override
    {
        std::vector<RuStoreProduct> products;
        for (const auto& id : ids)
            products.push_back({id, "1990.00 ₽", "RUB"});
        return Finished(products);
    }
    Task<RuStorePurchase> PurchaseOneStep(QString, QString, QString) override
    {
        // Counted as the sheet opens, before the wait, so a test sees at once whether a second
        // sheet was let through.
        ++payments;
        co_await DelayRealtime(sheet);
        if (!isLeft)
            co_return RuStorePurchase{"7", "donuts_30", RuStorePurchaseStatus::PAID};
        RuStorePurchaseCancelled left("ProductPurchaseCancelled", "The sheet was closed.");
        left.PurchaseId = "7";
        throw left;
    }
    Task<RuStorePurchase> GetPurchase(QString id) override
    {
        const auto status = next.front();
        if (next.size() > 1)
            next.erase(next.begin());
        return Finished(RuStorePurchase{id, "donuts_30", status});
    }
};

struct RuStoreTest : Test
{
    RuStoreTest()
    {
        Log::SetPrinting(false);
        progress.Construct(account, popups);
        progress.Initialize();
        followUps.Construct({&followUp}, progress, signalBus);
        followUps.Initialize();
        // Set before the device is constructed, so that what it saves goes to the temporary
        // folder.
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        device.Construct(life);
        preferences.Construct(device);
        service.Construct(
            store, products, signalBus, account, currency, popups, progress, followUps, preferences, nullptr, {});
        Begin("vera");
        service.Initialize();
        // The credit is seen only when the account is read, only by vera, and only from creditedAt
        // on. It sets 130, which is 100 and the pack of 30, so reading twice doesn't credit twice.
        account.OnUpdate = [this] {
            if (account.GetUId() == "vera" && loop.RealTime() >= creditedAt)
                currency.donuts = 130;
            return Finished();
        };
        outcomes += signalBus.Subscribe<PurchaseSuccessSignal>([this](const auto&) { told << "success"; });
        outcomes += signalBus.Subscribe<PurchaseFailedSignal>([this](const auto&) { told << "failure"; });
        outcomes += signalBus.Subscribe<RustorePurchaseProcessingSignal>([this](const auto&) { told << "processing"; });
    }
    ~RuStoreTest() override
    {
        device.Dispose();
        // A sheet of 24 hours is still waiting when its test is over. It has to end while the
        // store and the service exist.
        loop.EndWaits();
        Log::SetPrinting(true);
    }
    void Begin(const QString& player)
    {
        account.UserId = player;
        // The player's storage is opened before BeginPlayer, which takes up the purchases saved in
        // the preferences.
        device.Open(player);
        service.BeginPlayer();
    }
    void Pass(Seconds time, Seconds step = 100ms)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            loop.Step(step);
    }

    const QTemporaryDir folder;
    FrameLoop loop;
    AppLife life;
    LocalSaveLoad device;
    PlayerPreferences preferences;
    FakeAccount account;
    FakePopups popups;
    FakeCurrency currency;
    const IAPDataSettings products = ReadProducts();
    SignalBus signalBus;
    PurchaseProgress progress;
    QStringList readAgain; // what depends on a purchase: after which, and whether it was credited by then
    PurchaseFollowUp followUp{[this](const QString& product) {
        readAgain << product + (currency.donuts == 130 ? " credited" : " paid");
        return Finished();
    }};
    PurchaseFollowUps followUps;
    FakeRuStore store;
    RuStorePurchasesService service;
    // Practically never, unless a test sets it.
    Seconds creditedAt{1e9};
    QStringList told;
    Subscriptions outcomes;
};

TEST_F(RuStoreTest, ItsPricesAreWrittenLikeAllNumbers)
{
    Pass(1s);
    // The store wrote 1990.00 ₽: the empty kopecks are dropped and a thin space parts the
    // thousands.
    EXPECT_EQ(service.GetProductPriceData("donuts_1000")->LocalizedPriceString, u"1\u2009990 ₽");
}

TEST_F(RuStoreTest, WhoLeavesItsSheetMayHavePaid)
{
    using enum RuStorePurchaseStatus;
    const struct
    {
        std::vector<RuStorePurchaseStatus> statuses;
        const char* told;
        bool isBusy; // nobody may pay twice
        // Counted from the tap. The check comes after 20 s, so a credit after 10 s has freed a
        // confirmed product and one after 60 s hasn't. A purchase that stays in PROCESSING is busy
        // in either case.
        Seconds credited = 10s;
    } cases[] = {
        {{INVOICE_CREATED}, "failure", false},
        {{REJECTED}, "failure", false},
        {{CONFIRMED}, "success", false},
        {{CONFIRMED}, "success", true, 60s},
        {{PROCESSING}, "processing", true},
        {{PROCESSING, PROCESSING, REJECTED}, "processing", false},
        {{PROCESSING, PROCESSING, CONFIRMED}, "processing", false},
        {{PROCESSING, PROCESSING, CONFIRMED}, "processing", true, 60s},
    };
    for (const auto& [statuses, expected, isBusy, credited] : cases) {
        SCOPED_TRACE(expected);
        store.next = statuses;
        creditedAt = loop.RealTime() + credited;
        // Back to 100, or the 130 of the case before would leave no rise to be seen.
        currency.donuts = 100;
        told.clear();
        service.BuyProduct("donuts_30");
        EXPECT_TRUE(progress.IsCovered());
        Pass(20s);
        EXPECT_EQ(told, QStringList(expected));
        EXPECT_FALSE(progress.IsCovered());
        EXPECT_EQ(progress.IsBusy("donuts_30"), isBusy);
        const int payments = store.payments;
        // The second tap must not open a sheet, so the count stays as it was.
        if (isBusy)
            service.BuyProduct("donuts_30");
        EXPECT_EQ(store.payments, payments);
        // The next case buys the same product, so whatever this one left busy has to run out
        // first.
        Pass(40min, 2s);
    }
}

// An offer is over for the server only then; who leaves in between finds it busy when they come back.
TEST_F(RuStoreTest, WhatIsBoughtIsBusyUntilItIsCreditedAndThenAllThatDependsOnItIsReadAgain)
{
    store.isLeft = false;
    store.next = {RuStorePurchaseStatus::CONFIRMED};
    creditedAt = loop.RealTime() + 60s;
    currency.donuts = 100;
    service.BuyProduct("donuts_30");
    Pass(5s);
    EXPECT_EQ(readAgain, QStringList("donuts_30 paid"));
    EXPECT_TRUE(progress.IsBusy("donuts_30"));
    EXPECT_FALSE(progress.IsCovered());

    // Lev has 5000 donuts, far more than 130, yet that must not pass for vera's credit. She
    // returns after 45 s, before the credit is due at 60 s, and the last wait ends at 95 s.
    Begin("lev");
    currency.donuts = 5000;
    EXPECT_FALSE(progress.IsBusy("donuts_30"));
    Pass(40s);
    Begin("vera");
    currency.donuts = 100;
    EXPECT_TRUE(progress.IsBusy("donuts_30"));
    Pass(50s);
    EXPECT_EQ(readAgain, (QStringList{"donuts_30 paid", "donuts_30 credited"}));
    EXPECT_FALSE(progress.IsBusy("donuts_30"));
    EXPECT_EQ(told, QStringList("success"));
}

TEST_F(RuStoreTest, WhatIsPaidAfterTheGameHasDiedComesWithTheNextStart)
{
    store.sheet = 24h;
    currency.donuts = 100;
    service.BuyProduct("donuts_30");
    creditedAt = loop.RealTime() + 5s;

    // The second service stands for the restarted game. It has a progress of its own and shares
    // only the preferences and the surroundings, so it can know of the purchase from what was
    // saved alone. The first one still waits for its sheet.
    PurchaseProgress progressOfNext;
    progressOfNext.Construct(account, popups);
    RuStorePurchasesService next;
    next.Construct(
        store, products, signalBus, account, currency, popups, progressOfNext, followUps, preferences, nullptr, {});
    // The rise from 0 to 100 is the balance arriving and not the purchase, so after 3 s the
    // product must still be busy. Only 130, due after 5 s, ends it.
    currency.donuts = 0; // the balances come right behind the player's id
    next.BeginPlayer();
    currency.donuts = 100;
    Pass(3s);
    EXPECT_TRUE(progressOfNext.IsBusy("donuts_30"));
    Pass(5s);
    EXPECT_EQ(currency.donuts, 130);
    EXPECT_FALSE(progressOfNext.IsBusy("donuts_30"));
    EXPECT_EQ(readAgain, QStringList("donuts_30 credited"));
}

TEST_F(RuStoreTest, ASheetThatHasntOpenedYetIsntAwaitedAfterARestart)
{
    const TaskSource<bool> answer;
    // Holds back the answer to whether the pack was sold already. Until it is false no sheet opens
    // and nothing may be saved, or a game that died here would wait for a payment that nobody
    // could have made.
    SoldOnce silent{[=](const QString&) { return answer.GetTask(); }};
    service.Construct(
        store, products, signalBus, account, currency, popups, progress, followUps, preferences, nullptr, {&silent});
    const auto isAwaited = [this] { return preferences.GetString("rustore_purchases").contains("pack_1"); };
    service.BuyProduct("pack_1");
    EXPECT_FALSE(isAwaited());
    answer.Finish(false);
    EXPECT_EQ(store.payments, 1);
    EXPECT_TRUE(isAwaited());
}

TEST_F(RuStoreTest, OfTwoSheetsThatWereOpenWhenTheGameDiedNeitherStaysBusy)
{
    store.sheet = 24h;
    const Purse before{.Donuts = 100};
    // Written straight into the preferences, as a game leaves them that died with both sheets
    // open. No credit ever comes, so they must be released by time alone, within 40 s.
    std::vector<RuStorePurchasesService::Purchase> open{{"donuts_30", "vera", before}, {"donuts_90", "vera", before}};
    preferences.SetString("rustore_purchases", QString::fromUtf8(Json::Write(open)));
    service.BeginPlayer();
    for (const auto& purchase : open)
        EXPECT_TRUE(progress.IsBusy(purchase.InnerId));
    Pass(40s);
    for (const auto& purchase : open)
        EXPECT_FALSE(progress.IsBusy(purchase.InnerId)) << purchase.InnerId.toStdString();
}

TEST_F(RuStoreTest, APackIsOnSaleAgainThoughItsCreditWentUnseen)
{
    store.isLeft = false;
    store.next = {RuStorePurchaseStatus::CONFIRMED};
    service.BuyProduct("donuts_30");
    Pass(30s);
    EXPECT_TRUE(progress.IsBusy("donuts_30"));
    // The rise lasts only 200 ms and leaves 5 donuts more than before, less than the pack. The
    // balance must be watched as it changes, for comparing it later would miss the credit.
    currency.donuts = currency.donuts + 30; // read by others, and spent at once
    Pass(200ms);
    currency.donuts = currency.donuts - 25;
    Pass(200ms);
    EXPECT_FALSE(progress.IsBusy("donuts_30"));

    // This time no credit comes at all: the pack is still held after 2 minutes and given up by the
    // seventh.
    service.BuyProduct("donuts_30");
    Pass(2min);
    EXPECT_TRUE(progress.IsBusy("donuts_30"));
    Pass(5min);
    EXPECT_FALSE(progress.IsBusy("donuts_30"));
}

} // namespace
