/*
 * Lets tests buy things from a pretend phone store, through the real purchase services, in one run
 * of the game after another. A purchase becomes a sale in the store's books, and the fake store
 * then tells the services about it through its signals. The books, the server and the preferences
 * outlive each run, so a new run finds sales that an earlier one left paid but unconfirmed.
 * Killing a run cuts it off from the store and the network but doesn't destroy it. A test has to
 * start a run before it logs in or ends, since both use the current one.
 */
#pragma once

#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PaidOrders.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/PurchaseSignals.h"
#include "economy/purchases/PurchaseVerificationService.h"
#include "economy/purchases/PurchasesService.h"
#include "economy/purchases/SoldOnce.h"
#include "platform/SignalBus.h"
#include "server/AuthUserPrefs.h"
#include "tests/save/SaveWorld.h"

namespace Code::inline PurchaseTests {

// What the phone's store knows, whatever becomes of the game.
struct StoreBooks
{
    struct Sale
    {
        QString id, product, buyer;
        bool isPaid = false, isConfirmed = false;
    };
    std::vector<Sale> sales;
    bool hasTransactions = true;

    // The id must already be in the books, as the search result is dereferenced unchecked. The
    // reference lasts only until another sale is added, because the vector may move.
    Sale& Find(const QString& id) { return *std::ranges::find(sales, id, &Sale::id); }
    StoreOrder Order(const Sale& sale) const
    {
        // The backslashes belong to the text: the payload is itself JSON and goes into the receipt
        // as a quoted string. For "order 0" it begins {\"orderId\":\"order 0\".
        const auto payload = R"({\"orderId\":\")" + sale.id + R"(\",\"productId\":\")" + sale.product + R"(\"})";
        PurchasedProduct product{sale.product, {}};
        if (sale.product.startsWith("premium"))
            product.Subscription = StoreSubscription{.IsSubscribed = true};
        // Without transactions the id is left empty and only the receipt still tells one sale from
        // another.
        return {.TransactionId = hasTransactions ? sale.id : "",
            .Receipt = R"({"Store":"GooglePlay","Payload":")" + payload + R"("})",
            .AccountMark = sale.buyer,
            .Items = {sale.product},
            .PurchasedProducts = {product}};
    }
};

// How the store answers a purchase.
enum class Sheet
{
    Pays,
    PaysAndIsToldTwice,
    // The sale is entered unpaid and reported as deferred. It stays out of both fetched lists
    // until a test sets isPaid.
    PaysLater,
    Cancels,
    IsDeclined,
    IsMissing,
    IsInTheWay, // an earlier order of the same, which the store doesn't list
    Breaks
};

struct FakeStore : IMobileStore
{
    StoreBooks& books;
    Sheet next = Sheet::Pays;
    bool isDead = false;
    int failures = 0;         // of the list of products, to come
    bool isForgetful = false; // it doesn't hear that an order is confirmed

    explicit FakeStore(StoreBooks& books) : books(books) {}
    void SetReconnectionAttempts(int) override {}
    void ProcessPendingOrdersOnPurchasesFetched(bool) override {}
    Task<> Connect() override { return Finished(); }
    void FetchProducts(std::vector<ProductDefinition>) override
    {
        // With failures at 2, the first two fetches fail and the third succeeds. The count then
        // goes below zero, which still means success.
        failures-- > 0 ? ProductsFetchFailed("no network") : ProductsFetched();
    }
    void FetchPurchases() override
    {
        Orders confirmed, pending;
        for (const auto& sale : books.sales)
            if (sale.isPaid)
                (sale.isConfirmed ? confirmed : pending).push_back(books.Order(sale));
        PurchasesFetched(confirmed, pending);
    }
    // The scripted refusals come first and leave no trace in the books. Only a purchase that
    // passes them is checked against earlier sales and entered.
    void PurchaseProduct(const QString& id, const QString& accountMark) override
    {
        if (next == Sheet::Breaks)
            throw std::runtime_error("the store is broken");
        if (next == Sheet::IsInTheWay)
            return PurchaseFailed(id, StoreFailure::ExistingPurchasePending);
        if (next == Sheet::Cancels || next == Sheet::IsDeclined || next == Sheet::IsMissing)
            return PurchaseFailed(id, next == Sheet::Cancels      ? StoreFailure::UserCancelled
                                      : next == Sheet::IsDeclined ? StoreFailure::PaymentDeclined
                                                                  : StoreFailure::PurchaseMissing);
        // A paid sale blocks another of the same product until it is confirmed; an unpaid one
        // doesn't.
        const auto isInTheWay = [&](const auto& sale) {
            return sale.product == id && sale.isPaid && !sale.isConfirmed;
        };
        if (std::ranges::any_of(books.sales, isInTheWay))
            return PurchaseFailed(id, StoreFailure::ExistingPurchasePending);
        // Numbered by how many sales there are, so the first is "order 0" and the next "order 1".
        // Ids stay unique as long as no sale is taken out of the books.
        const auto order = QString("order %1").arg(books.sales.size());
        books.sales.push_back({order, id, accountMark, next != Sheet::PaysLater});
        if (next == Sheet::PaysLater)
            return PurchaseDeferred(books.Order(books.sales.back()));
        // The sale is looked up again for each call, because a listener may buy something
        // meanwhile and make the vector move.
        for (int i = 0; i < (next == Sheet::PaysAndIsToldTwice ? 2 : 1); ++i)
            PurchasePending(books.Order(books.Find(order)));
    }
    void ConfirmPurchase(const StoreOrder& order) override
    {
        // Sales are matched by receipt, since the transaction id may be empty. With |= a sale once
        // confirmed stays so when another order is confirmed.
        if (!isDead && !isForgetful)
            for (auto& sale : books.sales)
                sale.isConfirmed |= books.Order(sale).Receipt == order.Receipt;
    }
    void RestoreTransactions(std::function<void(bool, const QString&)> onCompleted) override { onCompleted(true, {}); }
    std::optional<StoreProduct> GetProductById(const QString& id) const override
    {
        return StoreProduct{id, "99 ₽", "RUB"};
    }
};

// One run of the game, as far as it buys.
struct PurchaseRun
{
    // Declared before the queue, which is built with its token. Kill stops it and with it what
    // waits on that token.
    std::stop_source network;
    FakeAccount account;
    FakeAddresses addresses;
    FakePopups popups;
    FakeStore store;
    FakeQueue queue;
    std::shared_ptr<Container> app = Container::Create();
    int started = 0;
    std::vector<PurchaseFailureError> failed;
    std::vector<PurchaseSuccessSignal> succeeded;
    Subscriptions subscriptions;

    PurchaseRun(
        SaveServer& server, StoreBooks& books, Preferences& preferences,
        std::function<Task<bool>(const QString&)> isOver = [](const QString&) { return Finished(false); })
        : store(books), queue(server, account, network.get_token())
    {
        LogOut();
        app->BindValue(AppSettingsConfig());
        app->BindValue(ReadProducts());
        app->Bind<AppLife>();
        app->BindInstance(preferences);
        app->Bind<AppActivityController>();
        app->Bind<SignalBus>();
        app->Bind<AuthUserPrefs>();
        app->BindInstance<FakeAccount, IAccountService>(account);
        app->BindInstance<FakeAddresses, IAppServerService>(addresses);
        app->BindInstance<FakePopups, IPopupBuilderService>(popups);
        app->BindInstance<FakeStore, IMobileStore>(store);
        app->BindInstance<FakeQueue, IRequestService>(queue);
        app->Bind<PurchaseProgress>();
        app->Bind<PurchaseFollowUps>().Eager();
        app->Bind<PurchaseVerificationService>();
        app->Bind<PaidOrders>();
        app->BindValue(SoldOnce{std::move(isOver)});
        app->Bind<PurchasesService>().As<IPurchasesService>().Eager();
        app->Start();
        // Subscribed only after the container has started, so anything signalled during the start
        // isn't counted.
        subscriptions += Get<IPurchasesService>().StartPurchasing.Subscribe([this](const QString&) { ++started; });
        subscriptions += Get<SignalBus>().Subscribe<PurchaseFailedSignal>(
            [this](const auto& signal) { failed.push_back(signal.Error); });
        subscriptions += Get<SignalBus>().Subscribe<PurchaseSuccessSignal>([this](const auto& signal) {
            // Success may be announced only once the store has the order confirmed. A forgetful
            // store never records that, and an empty id can't be looked up, so both are let
            // through.
            EXPECT_TRUE(store.isForgetful || signal.TransactionId.isEmpty() ||
                        store.books.Find(signal.TransactionId).isConfirmed)
                << "told too early";
            succeeded.push_back(signal);
        });
    }
    ~PurchaseRun() { app->Dispose(); }

    template <class T>
    T& Get()
    {
        return app->Get<T>();
    }
    void LogIn(const QString& token, const QString& player)
    {
        account.Token = token;
        account.UserId = player;
    }
    void LogOut() { LogIn({}, {}); }
    void Buy(const QString& product, Sheet sheet = Sheet::Pays)
    {
        store.next = sheet;
        Get<IPurchasesService>().BuyProduct(product);
    }
    // A dead game neither speaks nor hears.
    void Kill()
    {
        // The store goes deaf first, so that nothing set off by the following steps can still
        // confirm an order.
        store.isDead = true;
        subscriptions.EndAll();
        network.request_stop();
        LogOut();
    }
};

struct PurchaseWorld : testing::Test
{
    PurchaseWorld() { Log::SetPrinting(false); }
    ~PurchaseWorld() override
    {
        // Needs a run, so each test must have called Start. The waits are ended after the kill,
        // while the run still exists.
        run->Kill();
        loop.EndWaits();
        Log::SetPrinting(true);
    }
    PurchaseRun& Start(const QString& player = "vera")
    {
        if (run) {
            run->Kill();
            // The old run is kept, not destroyed, so that tasks still referring to its members
            // don't dangle. Its container is disposed of when the world ends.
            dead.push_back(std::move(run));
        }
        run = std::make_unique<PurchaseRun>(server, books, preferences);
        LogIn(player);
        return *run;
    }
    void LogIn(const QString& player) { run->LogIn(server.LogIn(player), player); }
    void Pass(Seconds time)
    {
        // Goes in steps of 100 ms and may overshoot: 250 ms takes three steps.
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end;) {
            WaitUntilIdle();
            loop.Step(100ms);
        }
    }
    // What the player has beyond the default balance and 100 more: with the default plus 130 this
    // gives 30.
    int Donuts(const QString& player)
    {
        return server.PlayerOf(player).balance.donuts - Devserver::Balance().donuts - 100;
    }

    // Members are destroyed from the last to the first, so the runs go before the books, server,
    // preferences and loop they refer to.
    FrameLoop loop;
    Preferences preferences{""};
    SaveServer server;
    StoreBooks books;
    std::unique_ptr<PurchaseRun> run;
    std::vector<std::unique_ptr<PurchaseRun>> dead;
};

} // namespace Code::inline PurchaseTests
