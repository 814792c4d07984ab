/*
 * Buys at least a thousand random things through the real payment service, against the local
 * server's own rules, and checks the player's money and belongings after each. Requests pass
 * through a network that spoils about one in three, prices change under way, and some runs of the
 * game are killed in the middle of a payment. The server and the player live as long as the test,
 * while a killed run is replaced by a new one that must cope with whatever was left behind. All
 * the chances come from one generator with a fixed seed, so adding or moving a roll changes
 * everything that follows it.
 */
#include "core/AppActivityController.h"
#include "devserver/Backend.h"
#include "economy/CurrencyRecords.h"
#include "economy/EconomyBindings.h"
#include "economy/IInGamePurchasesService.h"
#include "economy/IPaymentService.h"
#include "platform/Log.h"
#include "platform/WaitUntilIdle.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

#include <random>

using namespace Code;
using namespace testing;

namespace {

// What happens to one sending of a request. Answered must stay first, because troubles are picked
// by number from 1 to 5; a new one needs a wider roll in Start.
enum class Fate
{
    Answered,
    Lost,       // never arrives
    AnswerLost, // is carried out, but nobody hears of it
    Late,
    // The server carries the request out, but its answer is replaced by a page that isn't JSON,
    // with status 200.
    Broken,
    // The server carries the request out here too, yet the game sees only a 504.
    GatewayOnly
};

// The local game server's rules behind a network that loses, delays and breaks what it carries.
struct BadNetwork : IRequestService
{
    Devserver::Backend& server;
    const QString token;
    std::function<Fate(const QString& path)> fate;
    std::stop_source life;

    BadNetwork(Devserver::Backend& server, QString token, std::function<Fate(const QString&)> fate)
        : server(server), token(std::move(token)), fate(std::move(fate))
    {
    }
    // Asks the server directly, with no delay and no fate, which is why IsOwned can use it with an
    // empty fate. A refusal comes back as a response with its status instead of an exception.
    RequestResponse Handle(const RequestData& request) const
    {
        const bool isPost = request.RequestType == RequestType::Post;
        try {
            const auto answer = server.Handle({isPost ? "POST" : "GET", request.Url.section('/', 3), {},
                request.RawData, "Bearer " + token.toUtf8()});
            return {QString::fromUtf8(answer.body), answer.body, answer.status, RequestProcessStatus::Completed};
        } catch (const Devserver::Refusal& refusal) {
            return {refusal.what(), refusal.what(), refusal.Status(), RequestProcessStatus::Error};
        }
    }
    Task<RequestResponse> SendWebRequest(RequestData request) override
    {
        // Joins two reasons to stop, the death of the game and the caller's own token. Copies of a
        // stop source share one state, so either callback ends the waits below.
        std::stop_source end;
        const std::stop_callback withGame(life.get_token(), [end]() mutable { end.request_stop(); });
        const std::stop_callback fromCaller(request.Source, [end]() mutable { end.request_stop(); });
        try {
            // A repeated request is sent again after a second until it completes. If only the
            // answer was lost, the server gets the same request twice, which is how a double
            // payment could arise.
            for (;;) {
                const auto response = TakenIn(request, co_await SendOnce(request, end.get_token()));
                if (response.IsCompleted() || !request.IsRepeated())
                    co_return response;
                co_await DelayRealtime(1s, end.get_token());
            }
        } catch (const Cancelled&) {
            // A stopped wait ends as an ordinary response with the status Cancelled, so the
            // exception doesn't reach the caller.
            co_return RequestResponse{.Status = RequestProcessStatus::Cancelled};
        }
    }
    Task<RequestResponse> SendOnce(RequestData request, std::stop_token stop)
    {
        // A game killed during this wait never reaches the server. Killed during the second wait,
        // it has been served but doesn't learn of it.
        co_await DelayRealtime(50ms, stop);
        // Asked once for each sending, so a repeated request may meet a different fate each time.
        // The call may also change a price just before the server reads it.
        const auto what = fate(request.Url);
        const auto response = what == Fate::Lost ? RequestResponse() : Handle(request);
        co_await DelayRealtime(what == Fate::Late ? 30s : 50ms, stop);
        // Only a completed answer is broken; a refusal passes through as it is.
        if (what == Fate::Broken && response.IsCompleted())
            co_return RequestResponse{"<html>", "<html>", 200, RequestProcessStatus::Completed};
        if (what == Fate::GatewayOnly)
            co_return RequestResponse{.ResponseCode = 504};
        co_return what == Fate::AnswerLost ? RequestResponse() : response;
    }
    Task<QString> SendRequest(RequestData request) override { co_return (co_await SendWebRequest(request)).Response; }
    Task<QByteArray> SendDataRequest(RequestData request) override
    {
        const auto response = co_await SendWebRequest(request);
        co_return response.IsCompleted() ? response.ResponseData : QByteArray();
    }
    int GetWaitingRequestOnQueue() const override { return 0; }
    int GetRunningRequestOnQueue() const override { return 0; }
};

// From its start until it is killed.
struct GameRun
{
    BadNetwork network;
    FakeAddresses addresses;
    FakeAccount account;
    AppActivityController activity;
    std::shared_ptr<Container> app = Container::Create();

    GameRun(Devserver::Backend& server, const QString& token, std::function<Fate(const QString&)> fate)
        : network(server, token, std::move(fate))
    {
        app->BindInstance<BadNetwork, IRequestService>(network);
        app->BindInstance<FakeAddresses, IAppServerService>(addresses);
        app->BindInstance<FakeAccount, IAccountService>(account);
        app->BindInstance(activity);
        BindEconomy(*app);
        app->Start();
    }
    void Kill()
    {
        // Stops the requests before the services that wait for them are disposed of. The run
        // itself stays in the fixture's list.
        network.life.request_stop();
        app->Dispose();
    }
};

// The last run in the list is the live one, and the destructor kills it, so a test has to call
// Start. Members are initialised in the order written: the token needs the player, and the goods
// are read from the server's content.
struct PurchasesTest : Test
{
    FrameLoop loop;
    Devserver::Backend server{QString(SOURCE_FOLDER) + "/devserver/content", ""};
    Devserver::Player& player = server.Register("phone");
    const QString token = server.LogIn(player, true)["token"].Text();
    std::mt19937 random{1};
    std::vector<Purchase> goods = ReadGoods();
    std::vector<std::unique_ptr<GameRun>> runs;
    bool isNetworkBad = true;

    PurchasesTest() { Log::SetPrinting(false); }
    ~PurchasesTest() override
    {
        runs.back()->Kill();
        loop.EndWaits();
        Log::SetPrinting(true);
    }
    // From 0 to sides - 1; sides must be above zero.
    int Roll(int sides) { return int(random() % sides); }

    std::vector<Purchase> ReadGoods() const
    {
        std::vector<Purchase> all;
        const auto read = [&](const Json::Value& list, PurchaseObjectType type, int chapter, const char* currency) {
            // Things without a price, and those of currency kind 3, are left out.
            for (const auto& one : list.Items())
                if (const int kind = one[currency].Int(1); one["price"].Int() > 0 && kind != 3)
                    all.push_back(
                        {type, one["id"].Int(), chapter, one["price"].Int(), StoryCurrencyPanel::CurrencyType(kind)});
        };
        const auto stories = server.content.Read("ChaptersAll");
        for (const auto& [story, chapters] : stories.Members())
            for (const auto& chapter : chapters.Items()) {
                const int id = chapter["id"].Int();
                const auto slides = server.content.Read(QString("Slides/%1").arg(id));
                for (const auto& slide : slides.Items()) {
                    read(slide["choices"], PurchaseObjectType::Choice, id, "currency_type");
                    read(slide["items_choices"], PurchaseObjectType::ItemChoice, id, "currency_type");
                }
                // Accessories and costumes belong to a story, not a chapter. They are read once,
                // under the id of its first chapter, or a story of three chapters would list them
                // three times.
                if (chapter["order"].Int() != 1)
                    continue;
                read(server.content.Read("Accessories/" + story), PurchaseObjectType::Accessory, id, "currency");
                read(server.content.Read("outfits/" + story), PurchaseObjectType::CompositeCostume, id, "currency");
            }
        const auto shop = server.content.Read("ShopWardrobeEntities");
        for (const auto& entry : shop.Items())
            if (entry["pack_type"].Int() == 1)
                all.push_back({PurchaseObjectType::Outfit, entry["id"].Int(), 0, entry["price"].Int(),
                    StoryCurrencyPanel::CurrencyType::Star});
        return all;
    }
    // All three currencies together, so that a debit from any of them shows.
    int Money() const { return player.balance.coffee + player.balance.donuts + player.balance.stars; }
    // Also the server's word: it refuses to sell what is owned.
    bool IsOwned(const Purchase& thing)
    {
        // The check alone takes no money. A 409 means owned; any other answer counts as not owned.
        const auto answer = BadNetwork(server, token, {})
                                .Handle(RequestData::Post("https://game.test/apiv4/account/decrease_check",
                                    PurchaseDebitDto{int(thing.Type), thing.Id, thing.ChapterId}));
        return answer.ResponseCode == 409;
    }
    GameRun& Start()
    {
        runs.push_back(std::make_unique<GameRun>(server, token, [this](const QString& path) {
            // Not between a check and its debit, which can't name a price.
            if (path.contains("decrease_check") && Roll(5) == 0)
                ChangePrice(goods[Roll(int(goods.size()))]);
            // Fate(1 + Roll(5)) covers the five troubles and never Answered.
            return isNetworkBad && Roll(3) == 0 ? Fate(1 + Roll(5)) : Fate::Answered;
        }));
        return *runs.back();
    }
    void ChangePrice(const Purchase& thing) { server.prices[{int(thing.Type), thing.Id}] = 1 + Roll(60); }
    int PriceOf(const Purchase& thing) const
    {
        // A changed price overrides the one from the content, which itself is never altered.
        const auto changed = server.prices.find({int(thing.Type), thing.Id});
        return changed == server.prices.end() ? thing.Price : changed->second;
    }
};

// More of them: PURCHASES=100000.
TEST_F(PurchasesTest, NothingIsPaidTwiceOrAboveItsPriceAndWhatWasPaidIsOwned)
{
    ASSERT_GT(goods.size(), 10);
    // An unset variable reads as 0, so 1000 is the least; a smaller number doesn't shorten the
    // test.
    const int purchases = std::max(1000, qEnvironmentVariableIntValue("PURCHASES"));
    std::map<PaymentResult, int> ends;
    int killed = 0;
    Start();
    for (int i = 0; i < purchases; ++i) {
        auto thing = goods[Roll(int(goods.size()))];
        // From here on this is the price the player has seen. A later change reaches only the
        // server.
        thing.Price = PriceOf(thing);
        if (Roll(10) == 0) { // somebody who owns nothing yet
            player.purchases = {};
            player.outfits.clear();
        }
        // Changed prices run from 1 to 60, so the player often can't afford the thing.
        player.balance = {10 + Roll(50), Roll(60), Roll(60)}; // with fewer cups new ones would come
        const bool wasOwned = IsOwned(thing);
        const int before = Money();
        if (Roll(4) == 0)
            ChangePrice(thing); // the button is older than the price
        const auto payment = runs.back()->app->Get<IPaymentService>().Pay(thing);
        const bool isKilled = Roll(6) == 0;
        // A killed game gets up to 39 frames of 50 ms, so a roll of 10 ends it after half a
        // second. The others get 5000 seconds, enough for many late answers and repeats.
        for (int frames = isKilled ? Roll(40) : 100'000; frames > 0 && !payment.IsDone(); --frames) {
            WaitUntilIdle();
            loop.Step(50ms);
        }
        if (isKilled) {
            ++killed;
            runs.back()->Kill();
            Start();
        } else {
            ASSERT_TRUE(payment.IsDone());
        }
        const int paid = before - Money();
        SCOPED_TRACE("purchase " + std::to_string(i) + ", of kind " + std::to_string(int(thing.Type)));
        // If 20 was shown and the server now asks 35, the player may lose nothing or at most 20.
        // If it fell to 12, paying 12 is fine. This holds for killed games too.
        ASSERT_LE(paid, wasOwned ? 0 : thing.Price);
        ASSERT_TRUE(paid == 0 || IsOwned(thing));
        // A killed payment may have no result to read, so only the money and the ownership are
        // checked.
        if (isKilled)
            continue;
        const auto result = payment.Result().Result;
        ++ends[result];
        ASSERT_TRUE(result != PaymentResult::Owned || IsOwned(thing));
        // Only Owned and Unknown may have cost anything; each other end must leave the money
        // untouched.
        ASSERT_TRUE(result == PaymentResult::Owned || result == PaymentResult::Unknown || paid == 0);
        ASSERT_EQ(payment.Result().IsPaidNow, result == PaymentResult::Owned && !wasOwned);
    }
    EXPECT_THAT(ends, SizeIs(AllOf(Ge(5), Le(6)))) << "every end but a refusal and a gold rush has been seen";
    EXPECT_GT(killed, 0);

    isNetworkBad = false;
    // Put on the server behind the game's back, as choice 77 of chapter 1, so the game can know of
    // it only by fetching.
    player.purchases.choices[1] = {77};
    const auto reading = runs.back()->app->Get<IInGamePurchasesService>().FetchPurchases();
    for (int i = 0; i < 1000 && !reading.IsDone(); ++i) {
        WaitUntilIdle();
        loop.Step(50ms);
    }
    reading.Result();
    EXPECT_TRUE(runs.back()->app->Get<IInGamePurchasesService>().IsChoicePurchased(1, 77));
}

} // namespace
