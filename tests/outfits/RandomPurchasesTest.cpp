/*
 * Lets random players buy outfits on two devices against a server that misbehaves, and checks that
 * no outfit is paid for twice and no debit exceeds the price last agreed to. The server's two
 * hooks do the watching: one picks the fate of each call and notes what the game could learn from
 * it, the other inspects each debit. The customer's answers to popups supply the agreed price. In
 * the end the storm stops, both devices start again, and each outfit must be either owned or on
 * show. The seed decides the whole run, so a failure can be repeated.
 */
#include "outfits/OutfitClothes.h"
#include "tests/outfits/OutfitWorld.h"
#include "tests/save/RandomPlay.h"
#include "tests/support/Setting.h"

#include <set>

using namespace Code;
using namespace testing;

namespace {

// A player with two devices who buys whatever is on show, while answers are lost, late or broken, prices change,
// entries go and come, and the game is killed at any moment.
class Collector : RandomPlay, public OutfitWorld
{
public:
    explicit Collector(unsigned seed) : RandomPlay(seed)
    {
        server.fate = [this](const RequestData& call) {
            // From here on the game has had its chance to learn of the latest change, so the debit
            // is held to the shown price.
            if (call.Url.contains("decrease_check") || call.Url.contains("get_premium"))
                isSaleAsked = true;
            const auto fate =
                PickFate({Fate::Lost, Fate::AnswerLost, Fate::Late, Fate::Refused, Fate::Garbled, Fate::Empty});
            // One refusal or empty answer proves nothing, but a second in a row for the same
            // address does: Empty, then Refused counts, while Empty, Late, Refused doesn't,
            // because any other fate wipes the first.
            if (fate != Fate::Refused && fate != Fate::Empty)
                denied.erase(call.Url);
            else if (!denied.insert(call.Url).second && IsOfClothes(call))
                wasOff.insert(wanted); // for the game its clothes are gone
            return fate;
        };
        server.onChange = [this](const RequestData& call, const auto& before, const auto& after) {
            if (call.Url.endsWith("account/decrease_new"))
                CheckDebit(*Json::Read<Json::Value>(call.RawData), before, after);
        };
    }

    // How many were tried.
    int Collect()
    {
        int purchases = 0;
        for (int i = 0; i < 20 && !Test::HasFailure(); ++i) {
            ChangeShop();
            auto& device = devices[size_t(Pick(2))];
            if (!shops[&device] && !Open(device))
                continue;
            purchases += TryToBuy(device);
        }
        // With calm answers and everything back on sale, an outfit that is neither shown nor owned
        // can only be a mistake of the game.
        isPeace = true;
        server.backend.offSale.clear();
        for (auto& device : devices) {
            Leave(device);
            auto& shop = Enter(device);
            auto& outfits = shop.scene->Get<IOutfitContainerService>();
            for (const int id : paid)
                EXPECT_TRUE(outfits.IsPurchased(id)) << id << " was paid";
            // Two booleans that must differ: on show and owned at once is as wrong as neither of
            // them.
            for (const int id : {Cape, 2, ForSubscribers, InPack, AlsoInPack, 7, 8})
                EXPECT_NE(Find(shop, id).has_value(), outfits.IsPurchased(id)) << id << " can't be had";
        }
        return purchases;
    }

private:
    std::ostream& Note() { return diary << '\n' << loop.RealTime().count() << ' '; }

    void ChangeShop()
    {
        isStormy = Happens(0.5);
        ChangeSale();
    }
    void ChangeSale()
    {
        // The game can't know of what follows until it asks again.
        isSaleAsked = false;
        const int entry = std::array{1, 2, 3, 7, 8, PackEntry}[size_t(Pick(6))];
        auto& shop = server.backend;
        // From 20 to 59 stars. The pack's price is filed under its own type and number, not under
        // PackEntry.
        if (Happens(0.3))
            shop.prices[entry == PackEntry ? std::pair(Pack, 1) : std::pair(Outfit, entry)] = 20 + Pick(40);
        // Noted in wasOff as well, because the next step may put everything back on sale while the
        // game has already seen the entry gone.
        if (Happens(0.2))
            shop.offSale.insert(entry), wasOff.insert(entry);
        if (Happens(0.3))
            shop.offSale.clear();
        // Won, not paid for: it is never put into paid, so the game may find part of the pack
        // owned without a debit.
        if (const int won = Happens(0.5) ? InPack : AlsoInPack;
            Happens(0.05) && !Devserver::Contains(Player().outfits, won))
            Devserver::GiveOutfit(shop, Player(), won);
        if (Happens(0.1))
            Devserver::Subscribe(shop, Player(), "premium_30", Seconds(60 * Pick(60)));
        if (Happens(0.1))
            Player().subscription.until = 0;
        if (Happens(0.3))
            Player().balance.stars += Pick(80);
    }

    static bool IsOfClothes(const RequestData& call)
    {
        return std::ranges::any_of(
            OutfitPieces, [&](const auto& piece) { return call.Url.contains(QString("/%1/").arg(piece.Table)); });
    }

    bool Open(Device& device)
    {
        isPeace = true; // the lists' own troubles are tried elsewhere
        auto& shop = Enter(device);
        isPeace = false;
        shop.customer.agrees = [this, &device](const QString& words) {
            const bool doesAgree = Happens(0.9);
            Note() << "reads " << words.toStdString() << (doesAgree ? "" : ", and doesn't");
            // "PurchaseError.Buy 40" gives 40. Only an accepted price counts, and taking the free
            // outfit agrees to 0.
            if (doesAgree && words.startsWith("PurchaseError.Buy"))
                agreed[&device] = words.section(' ', 1).toInt();
            if (doesAgree && words == "Store.TakeOutfit")
                agreed[&device] = 0;
            // The game may say this only if the entry was off sale, or its clothes denied, at some
            // moment since the tap.
            if (words == "Store.OutfitDeletedDescription")
                EXPECT_TRUE(wasOff.contains(wanted)) << "it is still on the rack";
            return doesAgree;
        };
        return true;
    }
    bool TryToBuy(Device& device)
    {
        auto& shop = *shops[&device];
        const auto sections = shop.scene->Get<OutfitShop>().Sections();
        if (sections.empty())
            return false;
        const auto& section = sections[size_t(Pick(int(sections.size())))];
        const auto& entry = section.Entries[size_t(Pick(int(section.Entries.size())))];
        Note() << "taps " << entry.Model().EntityName.toStdString() << " for " << entry.Model().Price;
        buyer = &device;
        // What is left of a pack is sold under the pack's entry even when a single outfit remains,
        // so that is the one whose sale matters.
        wanted = entry.Pack || entry.Outfits.front()->IsPackEntity ? PackEntry : entry.Outfits.front()->Id;
        // Forgets the last purchase: without a new agreement nothing may be taken.
        agreed[&device].reset();
        // Starts from what is off sale already, since the list on screen may be older than that.
        wasOff = server.backend.offSale;
        denied.clear();
        const auto purchase = Buy(shop, entry);
        // Runs in quarter seconds, so a purchase of ten seconds has 40 chances for a change of the
        // shop or a kill. Two minutes without an end count as a dead screen.
        for (const auto end = loop.RealTime() + 2min; !purchase.IsDone(); Step(250ms)) {
            if (loop.RealTime() > end) {
                ADD_FAILURE() << "a dead screen";
                return true;
            }
            if (Happens(0.05))
                ChangeSale();
            // The purchase is simply abandoned. The server may have taken the stars already, and
            // the next start has to show the outfit as owned.
            if (Happens(0.003)) {
                Note() << "is killed";
                Leave(device);
                return true;
            }
        }
        return true;
    }

    // What stood on the button is the most that may be taken.
    void CheckDebit(const Json::Value& debit, const Devserver::Player& before, const Devserver::Player& after)
    {
        const int stars = before.balance.stars - after.balance.stars;
        Note() << "pays " << stars << " for " << debit["id"].Int();
        // If 40 was agreed to, 40 or less passes and 45 fails; with no agreement any debit fails.
        if (isSaleAsked) // what changes between the last question and the debit nobody can know
            EXPECT_LE(stars, agreed[buyer].value_or(0));
        // New outfits are appended, so those past the old size came with this debit: from 2 to 4
        // outfits means indexes 2 and 3. A pack may bring several at once.
        for (size_t i = before.outfits.size(); i < after.outfits.size(); ++i)
            EXPECT_TRUE(paid.insert(after.outfits[i]).second) << after.outfits[i] << " is paid twice";
    }

    bool isSaleAsked = false; // since it changed
    Device* buyer = nullptr;
    int wanted = 0;                               // entry of the shop
    std::map<Device*, std::optional<int>> agreed; // to pay
    std::set<int> paid;
    std::set<int> wasOff;     // the rack, at some moment since the tap
    std::set<QString> denied; // what the server said last not to have
};

// OUTFIT_PURCHASES=2000 for many more, COLLECTOR_SEED=17 OUTFIT_PURCHASES=1 for one player again.
TEST(RandomPurchasesTest, NothingIsPaidTwiceOrAboveTheShownPrice)
{
    const int wanted = Setting("OUTFIT_PURCHASES", 60);
    // A player makes at most 20 tries, so 60 take three seeds or more. The loop stops at the first
    // failure, and the trace names its seed.
    for (int seed = Setting("COLLECTOR_SEED", 1), tried = 0; tried < wanted && !Test::HasFailure(); ++seed) {
        SCOPED_TRACE("COLLECTOR_SEED=" + std::to_string(seed));
        tried += Collector(unsigned(seed)).Collect();
    }
}

} // namespace
