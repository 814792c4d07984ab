/*
 * Plays random but repeatable games of one player who buys offers, and checks that no offer is
 * paid for twice and none stays busy for good. Hunter moves the game half a second at a time and,
 * by chance, changes the server's offers, taps one that the client shows, or ends the game. Till
 * draws its chances through Hunter, so they come from the same seed. A payment goes from Tap
 * through BuyProduct to Till, then to Pay, which queues its credit at the server. Till outlives
 * each container, so a later game can settle what an earlier one left.
 */
#include "devserver/Offers.h"
#include "economy/EconomyBindings.h"
#include "economy/promotions/PromotionFactory.h"
#include "economy/promotions/PromotionService.h"
#include "economy/purchases/IAPDataSettings.h"
#include "economy/purchases/PurchaseFollowUps.h"
#include "economy/purchases/PurchaseProgress.h"
#include "economy/purchases/RuStorePurchasesService.h"
#include "platform/SignalBus.h"
#include "tests/outfits/OutfitWorld.h"
#include "tests/save/RandomPlay.h"
#include "tests/support/Setting.h"

using namespace Code;
using namespace testing;

namespace {

// RuStore, whose customer pays, or leaves and has perhaps paid. The server hears of it when it likes.
struct Till : IRuStorePay
{
    // The id is the sale's index in sales, and GetPurchase turns it back into that index, so sales
    // may only be appended to.
    struct Sale
    {
        QString id;
        Seconds confirmedAt;
    };
    std::vector<Sale> sales;
    std::stop_source sheet; // goes with the game
    std::function<int(int)> pick;
    std::function<Seconds(const QString& product)> onPaid; // when it is confirmed

    Task<Availability> GetPurchaseAvailability() override { return Finished(Availability{true, {}}); }
    Task<std::vector<RuStoreProduct>> GetProducts(std::vector<QString> ids) override
    {
        std::vector<RuStoreProduct> products;
        for (const auto& id : ids)
            products.push_back({id, "249 ₽", "RUB"});
        return Finished(products);
    }
    Task<RuStorePurchase> PurchaseOneStep(QString product, QString, QString) override
    {
        // The sheet stays open for 0 to 9 seconds. The token is taken when the wait begins, so End
        // stops the sheets of its own game only.
        co_await DelayRealtime(Seconds(pick(10)), sheet.get_token());
        // 0 is declined, 1 is left without paying, 2 is paid and left, 3 is paid and returned.
        // Only 2 and 3 reach sales, and 2 looks like 1 but for its purchase id.
        const int end = pick(4);
        if (end == 0)
            throw RuStoreError("RuStorePaymentException", "The bank has declined the payment.");
        RuStorePurchaseCancelled left("ProductPurchaseCancelled", "The sheet was closed.");
        if (end == 1)
            throw left;
        left.PurchaseId = QString::number(sales.size());
        sales.push_back({left.PurchaseId, onPaid(product)});
        if (end == 2)
            throw left;
        co_return RuStorePurchase{left.PurchaseId, product, RuStorePurchaseStatus::PAID};
    }
    Task<RuStorePurchase> GetPurchase(QString id) override
    {
        const bool isConfirmed = sales[size_t(id.toInt())].confirmedAt <= FrameLoop::Current().RealTime();
        return Finished(RuStorePurchase{
            id, {}, isConfirmed ? RuStorePurchaseStatus::CONFIRMED : RuStorePurchaseStatus::PROCESSING});
    }
};

// Somebody who takes each offer at once and again. Offers begin and end at any moment, what was paid is credited late,
// money is spent meanwhile, answers are lost, and the game is killed.
class Hunter : RandomPlay, public SaveWorld
{
public:
    explicit Hunter(unsigned seed) : RandomPlay(seed)
    {
        server.backend.makesOffers = false;
        // Until isPeace, one request in ten fails, and it is then even odds whether Lost or
        // AnswerLost is its fate.
        server.fate = [this](const RequestData&) {
            return isPeace || !Happens(0.1) ? Fate::Answered
                                            : std::array{Fate::Lost, Fate::AnswerLost}[size_t(Pick(2))];
        };
        till.pick = [this](int count) { return Pick(count); };
        till.onPaid = [this](const QString& product) { return Pay(product); };
    }
    ~Hunter()
    {
        End();
        Close();
    }
    void Hunt(int payments)
    {
        // Counts sales rather than taps, so declined and abandoned sheets don't bring the end
        // nearer.
        while (int(till.sales.size()) < payments && !Test::HasFailure()) {
            if (!scene)
                Begin();
            ChangeOffers();
            if (Happens(0.2))
                Tap();
            // Once in a thousand steps on average. The step below then passes without a game, and
            // the next round begins another.
            if (Happens(0.001))
                End();
            Step(500ms);
        }
        isPeace = true;
        // Begin ends the running game first, so the last purchases too have to be settled after a
        // restart. The latest credit is due 448 s after its payment, well within the 70 minutes
        // that follow.
        Begin();
        Pass(70min, 5s);
        for (const auto& product : scene->Get<IAPDataSettings>().Items)
            EXPECT_FALSE(scene->Get<PurchaseProgress>().IsBusy(product.Id)) << product.Id.toStdString();
        EXPECT_FALSE(scene->Get<PurchaseProgress>().IsCovered());
        Wait(phone.run->account.UpdateAccount());
        EXPECT_TRUE(Player().late.empty());
    }

private:
    std::ostream& Note() { return diary << '\n' << loop.RealTime().count() << ' '; }
    Devserver::Player& Player() { return server.PlayerOf("vera"); }

    void Begin()
    {
        End();
        auto& run = Start(phone);
        scene = Container::Create(run.app);
        BindEconomy(*scene);
        scene->BindValue(ReadProducts());
        scene->Bind<SignalBus>();
        // The same till goes into each container, so a new game can ask for purchases that were
        // made in a killed one.
        scene->BindInstance<Till, IRuStorePay>(till);
        scene->Bind<PurchaseProgress>();
        scene->Bind<PurchaseFollowUps>().Eager();
        scene->Bind<PromotionFactory>();
        scene->Bind<PromotionService>().As<IOffers>();
        BindPurchaseFollowUp<PromotionService>(*scene, &PromotionService::RefreshPromotionsAsync);
        scene->Bind<RuStorePurchasesService>().Eager();
        // Captures the container itself and not the member pointer, which End sets to null. The
        // reference stays good because End keeps old containers in scenes.
        run.account.OnUpdate = [&run, &scene = *scene] { return OutfitWorld::ReadAccount(run, scene); };
        scene->Start();
        LogIn(phone, "vera");
        scene->Get<PromotionService>().BeginPlayer();
        scene->Get<RuStorePurchasesService>().BeginPlayer();
        Forget(run.account.UpdateAccount());
        Forget(scene->Get<PromotionService>().RefreshPromotionsAsync());
    }
    void End()
    {
        if (!scene)
            return;
        Note() << "the game ends";
        // The fresh source is in place before the old one is stopped, so sheets of the next game
        // don't start with a stopped token.
        std::exchange(till.sheet, {}).request_stop();
        scene->Dispose();
        scenes.push_back(std::exchange(scene, nullptr));
        Kill(phone);
    }

    void ChangeOffers()
    {
        auto& offers = Player().offers;
        const int id = 1 + Pick(5);
        const bool isOn = std::ranges::count(offers, id, &Devserver::Offer::id) > 0;
        if (Happens(0.01) && !isOn) {
            // The id is 1 to 5 and is made only while it isn't on, and its time lies 0 to 599 s
            // ahead. Counting it in made is what allows Pay to accept the same id once more.
            Devserver::MakeOffer(Player(), {id, server.backend.Now() + 1000 * Pick(600), 0});
            ++made[id];
            Note() << "offer " << id << " begins";
        }
        if (Happens(0.002))
            std::erase_if(offers, [id](const auto& one) { return one.id == id; });
        if (Happens(0.01))
            Player().balance.donuts = std::max(0, Player().balance.donuts - Pick(100));
        if (Happens(0.01))
            Forget(scene->Get<PromotionService>().RefreshPromotionsAsync());
    }
    void Tap()
    {
        // This is the client's own list, which may lag behind the server's. Busy offers aren't
        // left out here, so refusing them is up to BuyProduct.
        const auto& offers = scene->Get<PromotionService>().GetActivePromotions();
        if (offers.empty())
            return;
        const auto offer = offers[size_t(Pick(int(offers.size())))];
        if (!scene->Get<PurchaseProgress>().IsCovered())
            scene->Get<RuStorePurchasesService>().BuyProduct(offer->Id);
    }
    Seconds Pay(const QString& product)
    {
        static const QStringList Offers{"", "5_coffee_2000_donuts_offer", "500_donuts_offer", "1200_donuts_offer",
            "pack_1_offer", "500_donuts_postsub_offer"};
        // The place in the list is the offer's id: 1200_donuts_offer is 3. It has to agree with
        // the ids that ChangeOffers draws.
        const int id = int(Offers.indexOf(product));
        Note() << "pays for offer " << id;
        EXPECT_TRUE(paid.insert({id, made[id]}).second) << product.toStdString() << " is sold twice";
        // Confirmation comes after 0 to 149 s. In half of the cases the credit comes with it,
        // otherwise up to 299 s later, so at the latest after 149 + 299 = 448 s.
        const auto confirmed = Seconds(Pick(150)), credited = confirmed + Seconds(Pick(2) * Pick(300));
        Player().late.push_back({product, server.backend.Now() + Devserver::Moment(credited / 1ms)});
        return loop.RealTime() + confirmed;
    }

    Till till;
    std::map<int, int> made; // how often each was offered
    std::set<std::pair<int, int>> paid;
    std::shared_ptr<Container> scene;
    std::vector<std::shared_ptr<Container>> scenes; // also those that were killed
};

// OFFER_PAYMENTS=2000 for many more, HUNTER_SEED=17 OFFER_PAYMENTS=1 for one player again.
TEST(RandomOffersTest, NoneIsSoldTwice)
{
    constexpr int each = 20;
    const int wanted = Setting("OFFER_PAYMENTS", 60);
    // Each seed plays until 20 payments, so the usual 60 take seeds 1, 2 and 3, and a wanted 1
    // still plays one whole hunt.
    for (int seed = Setting("HUNTER_SEED", 1), paid = 0; paid < wanted && !Test::HasFailure(); ++seed, paid += each) {
        SCOPED_TRACE("HUNTER_SEED=" + std::to_string(seed));
        Hunter(unsigned(seed)).Hunt(each);
    }
}

} // namespace
