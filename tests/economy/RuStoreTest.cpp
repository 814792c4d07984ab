#include "economy/purchases/RuStorePurchasesService.h"
#include "platform/services/IRuStorePay.h"
#include "tests/economy/PurchaseWorld.h"

using namespace Code;
using namespace testing;

namespace {

// Each payment is left by the player, whatever has become of the money.
struct LeftRuStore : IRuStorePay
{
    std::vector<RuStorePurchaseStatus> next; // what its purchase is, one reading after the other
    int payments = 0;

    Task<Availability> GetPurchaseAvailability() override { return Finished(Availability{true, {}}); }
    Task<std::vector<RuStoreProduct>> GetProducts(std::vector<QString> ids) override
    {
        std::vector<RuStoreProduct> products;
        for (const auto& id : ids)
            products.push_back({id, "99.00 ₽", "RUB"});
        return Finished(products);
    }
    Task<RuStorePurchase> PurchaseOneStep(QString, QString, QString) override
    {
        ++payments;
        co_await DelayRealtime(1s);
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
        service.Construct(store, products, signalBus, account, currency, popups, progress);
        service.Initialize();
        outcomes += signalBus.Subscribe<PurchaseSuccessSignal>([this](const auto&) { told << "success"; });
        outcomes += signalBus.Subscribe<PurchaseFailedSignal>([this](const auto&) { told << "failure"; });
        outcomes += signalBus.Subscribe<RustorePurchaseProcessingSignal>([this](const auto&) { told << "processing"; });
    }
    ~RuStoreTest() override
    {
        loop.EndWaits();
        Log::SetPrinting(true);
    }
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;)
            loop.Step(100ms);
    }

    FrameLoop loop;
    FakeAccount account;
    FakePopups popups;
    FakeCurrency currency;
    const IAPDataSettings products = ReadProducts();
    SignalBus signalBus;
    PurchaseProgress progress;
    LeftRuStore store;
    RuStorePurchasesService service;
    QStringList told;
    Subscriptions outcomes;
};

TEST_F(RuStoreTest, WhoLeavesItsSheetMayHavePaid)
{
    using enum RuStorePurchaseStatus;
    const struct
    {
        std::vector<RuStorePurchaseStatus> statuses;
        const char* told;
        bool isBusy; // nobody may pay twice
    } cases[] = {
        {{INVOICE_CREATED}, "failure", false},
        {{REJECTED}, "failure", false},
        {{CONFIRMED}, "success", false},
        {{PROCESSING}, "processing", true},
        {{PROCESSING, PROCESSING, REJECTED}, "processing", false},
        {{PROCESSING, PROCESSING, CONFIRMED}, "processing", false},
    };
    account.UserId = "vera";
    for (const auto& [statuses, expected, isBusy] : cases) {
        SCOPED_TRACE(expected);
        store.next = statuses;
        told.clear();
        service.BuyProduct("donuts_30");
        EXPECT_TRUE(progress.IsCovered());
        Pass(20s);
        EXPECT_EQ(told, QStringList(expected));
        EXPECT_FALSE(progress.IsCovered());
        EXPECT_EQ(progress.IsBusy("donuts_30"), isBusy);
        const int payments = store.payments;
        if (isBusy)
            service.BuyProduct("donuts_30");
        EXPECT_EQ(store.payments, payments);
        Pass(3min);
    }
}

} // namespace
