/*
 * Lets a seeded random visitor use the wardrobe while prices, answers and the game itself fail or
 * change, and keeps its own books to compare with. Visit starts a game when none runs, and its
 * taps lead to Decide, which remembers the shown piece before confirming it. The server's change
 * hook then checks the debit against that piece. What was paid, given and worn is compared when a
 * game begins and in a last peaceful one. Waiting goes through Live, which may end the game, so
 * callers must look at its result or at `scene` before going on.
 */
#include "tests/support/FakeOutfits.h"
#include "tests/support/Setting.h"
#include "tests/wardrobe/WardrobeWorld.h"

#include "characters/OutfitMarking.h"
#include "devserver/Goods.h"
#include "economy/promotions/IGoldRushService.h"
#include "outfits/OutfitRecords.h"
#include "tests/save/RandomPlay.h"

using namespace Code;
using namespace testing;

namespace {

using Thing = std::pair<int, int>; // type of debit, id

// What the game has heard of the gold rush, which comes and goes.
struct HeardRush : IGoldRushService
{
    // Both questions must be set before a game uses the service, as they are called unchecked.
    std::function<std::optional<bool>()> ask; // nothing: no answer
    std::function<bool()> isNoneEnding;
    bool isOn = false;

    bool IsGoldRushCanBeOpened() const override { return isOn; }
    // Listeners are told even when no answer came and the state is the old one.
    Task<> CheckGoldenRushStatus(std::stop_token stop) override
    {
        co_await CheckGoldenRushStatusFromStory(stop);
        OnStatusChanged();
    }
    Task<GoldRush> CheckGoldenRushStatusFromStory(std::stop_token stop) override
    {
        co_await DelayRealtime(50ms, stop);
        // Asked only after the delay, so a rush that changed during it is already seen.
        const auto answer = ask();
        // Without an answer the last known state stays: if it was on, `isOn` remains true while
        // the caller gets Unknown.
        isOn = answer.value_or(isOn);
        co_return !answer ? GoldRush::Unknown : isOn ? GoldRush::On : GoldRush::Off;
    }
    Task<bool> IsNoneEnding(std::stop_token stop) override
    {
        co_await DelayRealtime(50ms, stop);
        co_return isNoneEnding();
    }
    Task<> CheckGoldenRushStatusAndCreateMessagePopup() override { return Finished(); }
};

// Somebody who tries on everything, while the server fails, is silent or late, prices change and the game ends at any
// moment. Beside it is kept what was shown, paid, given and put on.
class Visitor : RandomPlay, public WardrobeWorld
{
public:
    explicit Visitor(unsigned seed) : RandomPlay(seed)
    {
        Player().balance.donuts = 300;
        Player().balance.stars = 40;
        // The models are replaced by copies here, before the first game starts, so that each game
        // sees what RewritePieces does to them.
        TakePieces(story.AllCompositeCostumesModels, &CharacterOutfitModel::OutfitId);
        TakePieces(story.AllHairStylesModels, &CharacterOutfitModel::HairId);
        TakePieces(story.AllAccessoriesModels, &CharacterOutfitModel::AccessoryId);
        TakePieces(story.AllMakeupModels, &CharacterOutfitModel::MakeupId);
        server.fate = [this](const RequestData&) { return Fates(); };
        rush.ask = [this] { return Fates() == Fate::Answered ? std::optional(WillHaveRush()) : std::nullopt; };
        // No answer counts as "one may be ending", the cautious reading.
        rush.isNoneEnding = [this] { return Fates() == Fate::Answered && IsNoneEnding(); };
        // Each game gets the same instance, so what was heard of the rush outlives a killed game.
        bindings = [this](Container& added) { added.BindInstance<HeardRush, IGoldRushService>(rush); };
        // Runs where the server's player changes, so a debit is checked even if the game never
        // hears the answer.
        server.onChange = [this](const RequestData& call, const auto& before, const auto& after) {
            if (call.Url.endsWith("account/decrease_new"))
                CheckDebit(*Json::Read<Json::Value>(call.RawData), before, after);
        };
    }
    static bool HasFailure() { return testing::Test::HasFailure(); }

    // A game that doesn't begin uses up one of the visits. After them peace is made first, so that
    // the last game starts with the outfit list answered and Live no longer disturbs or ends it.
    void Visit(int visits)
    {
        for (int i = 0; i < visits && !HasFailure(); ++i) {
            if (!scene && !Begin())
                continue;
            SCOPED_TRACE("visit " + std::to_string(i));
            Happens(0.4) ? AnswerASlide() : LookAround();
            // In the other cases the next visit meets a wardrobe that is still open.
            if (scene && Happens(0.7))
                Wardrobe().CloseWardrobe();
        }
        isPeace = true;
        if (scene)
            End();
        ASSERT_TRUE(Begin());
        for (const int person : {Vera, Lev, Mira})
            ASSERT_TRUE(OpenFor(person));
        // Time for the game to learn of purchases whose answers were lost, before each debit the
        // server made is looked up among what is owned.
        Pass(1min);
        for (const auto& [type, id] : paid)
            EXPECT_TRUE(Owns(type, id)) << id;
        for (const int person : People)
            WearAllThatIsTheirs(person);
    }

private:
    static constexpr int People[] = {Vera, Lev, Mira};
    static constexpr WardrobeButtonType Tabs[] = {WardrobeButtonType::Appearances, WardrobeButtonType::Costumes,
        WardrobeButtonType::Hairs, WardrobeButtonType::Accessories, WardrobeButtonType::Makeup};

    std::ostream& Note() { return diary << '\n' << loop.RealTime().count() << ' '; }
    Fate Fates() { return PickFate({Fate::Lost, Fate::AnswerLost, Fate::Late, Fate::Refused, Fate::Lost}); }

    template <class T>
    void TakePieces(Models<T>& models, int CharacterOutfitModel::* itemId)
    {
        auto& own = pieces.emplace_back(1, itemId).Items;
        for (auto& model : *models) {
            // The list and `pieces` must share this copy, or later changes would miss the game.
            // Main pieces are copied too but not noted, so they are never rewritten.
            const auto copy = std::make_shared<T>(*model);
            model = copy;
            if (!IsMarkedMain(*copy))
                own.push_back(copy);
        }
    }
    // What the content says when the story is opened: by now it may leave out what it has given or sold, or ask for
    // more points than anybody has.
    void RewritePieces()
    {
        // Passes only with 1000 points or more with Lev, which locks the one piece in five that
        // gets it.
        const ConditionModel never({.charId = Lev, .operation = "ge", .points = 1000});
        for (const auto& kind : pieces)
            for (const auto& item : kind.Items) {
                item->Excluded = Happens(0.2);
                item->Conditions.assign(Happens(0.2) ? 1 : 0, never);
                // Marks of the former outfit list are wiped before ChangeOutfitShop sets new ones;
                // otherwise a piece could keep an outfit that is gone.
                item->Outfit = {};
                item->OutfitIds.clear();
            }
        ChangeOutfitShop();
    }
    // The sample outfits, and two more of things that are had otherwise: usual, on slides and in another outfit. They
    // are sold by themselves, in packs or not at all, while the list of them may fail.
    void ChangeOutfitShop()
    {
        // In peace the list is always answered, so the last checks don't depend on luck.
        outfits.isAnswered = isPeace || Happens(0.8);
        outfits.shop.clear();
        const auto add = [&](int id, int costume, int hair, int accessory) {
            CharacterOutfitModel outfit;
            // Prices run from 20 to 59. Each outfit is either a pack or a shop entity, never both,
            // and about three in ten aren't visible in the shop.
            outfit.Id = id, outfit.StoryId = 1, outfit.Price = 20 + Pick(40);
            outfit.OutfitId = costume, outfit.HairId = hair, outfit.AccessoryId = accessory;
            outfit.IsPackEntity = Happens(0.3), outfit.IsShopEntity = !outfit.IsPackEntity;
            outfit.IsVisibleInShop = Happens(0.7);
            FakeOutfits::Add(outfits.shop, outfit);
        };
        for (const auto& dto : ReadRecords<WardrobeEntityDto>("WardrobeEntities"))
            if (dto.story == 1)
                add(dto.id, dto.costume->outfit_id, dto.hairstyles.front().hair_id,
                    dto.wardrobe_accessory ? dto.wardrobe_accessory->accessory_id : 0);
        add(101, 11305, 11601, 11701);
        add(102, 11303, 11604, 11702);
        // Must come after the list is filled, since the marks are made from it.
        for (const auto& kind : pieces)
            kind.Mark(outfits);
    }

    // What the player sees on the button is the most that may be taken.
    void CheckDebit(const Json::Value& debit, const Devserver::Player& before, const Devserver::Player& after)
    {
        const Thing thing{debit["type"].Int(), debit["id"].Int()};
        const int donuts = before.balance.donuts - after.balance.donuts,
                  stars = before.balance.stars - after.balance.stars;
        // A piece shown for 12 stars allows up to 12 stars and no donuts; struck through, it
        // allows nothing of either. Less than shown is accepted, as the price may have fallen
        // since.
        const int most = shown.IsStruckThrough ? 0 : shown.Price;
        Note() << "pays " << donuts << " donuts and " << stars << " stars for " << thing.second;
        // The set is never emptied, so a second debit is noticed even when games ended between the
        // two.
        EXPECT_TRUE(paid.insert(thing).second) << thing.second << " is paid twice";
        EXPECT_LE(donuts, shown.Currency == WardrobeCurrency::Star ? 0 : most);
        EXPECT_LE(stars, shown.Currency == WardrobeCurrency::Star ? most : 0);
        EXPECT_EQ(shown.Model->Id, thing.second);
    }

    // False when the game was killed meanwhile, or the player has lost patience before it began.
    template <class T>
    bool Live(const Task<T>& task, Seconds longest)
    {
        // Moves time in steps of 250ms until the task is done, and a task that is done already
        // passes without any event. True says only that it finished, perhaps with an error, so
        // callers still ask for its result.
        for (const auto end = loop.RealTime() + longest; !task.IsDone();) {
            Step(250ms);
            // Looked at after each step, so running past the limit is a failure even in a storm:
            // the screen has to give up by itself.
            if (loop.RealTime() > end) {
                ADD_FAILURE() << "a dead screen";
                return false;
            }
            if (!isPeace && Happens(0.01))
                isStormy = !isStormy;
            if (!isPeace && Happens(0.05))
                ChangeRush();
            // Rare for one step, but it adds up: over the 40 steps of a ten second wait the game
            // ends in about 15 of 100 cases.
            if (!isPeace && Happens(0.004)) {
                End();
                return false;
            }
        }
        return true;
    }
    bool Begin()
    {
        isStormy = false;
        // The content has to change before Play, while no game is using the models.
        RewritePieces();
        Play(phone);
        const auto entering = Enter(*phone.run);
        if (!Live(entering, 10min))
            return false;
        // Entering may fail while the server does. That game still runs and must be ended, or
        // Visit would take its scene for a usable one.
        if (!isPeace && entering.IsFailed()) {
            End();
            return false;
        }
        // In peace a failed entry has no excuse, and its error comes out here.
        entering.Result();
        // The new game knows only what was saved, so this shows whether choices and gifts outlived
        // the end of the former one.
        for (const auto& [where, id] : worn)
            EXPECT_EQ(Worn(where.first, where.second), id) << "worn by " << where.second;
        for (const auto& [where, ids] : given)
            for (const int id : ids)
                EXPECT_TRUE(IsIncluded(where.first, where.second, id)) << id << " was given to " << where.second;
        return !HasFailure();
    }
    void End()
    {
        Note() << "the game ends";
        Leave();
        Kill(phone);
    }

    static int Key(int person) { return person == Vera ? 0 : person; }
    // An empty record stands for nothing saved, so callers needn't tell the two apart.
    WardrobeItemSaveData Saved(WardrobeButtonType tab, int person)
    {
        return WardrobeKind::Get(tab, true)
            .Load(scene->Get<ISlotsService>(), {1, 1}, Key(person))
            .value_or(WardrobeItemSaveData());
    }
    Shared<BaseWardrobeItemModel> Usual(WardrobeButtonType tab, int person)
    {
        return WardrobeKind::Get(tab, true)
            .FindStock(scene->Get<StoryPeople>().Find(person), scene->Get<MainCharacterModelsService>())
            .DefaultItem;
    }
    // Who hasn't chosen anything wears the usual, whether or not it is saved.
    int Worn(WardrobeButtonType tab, int person)
    {
        // With 0 saved and a usual piece 7 this gives 7; with no usual piece it stays 0. So it
        // doesn't matter whether the game has written the usual one down.
        const int id = Saved(tab, person).CurrentId;
        const auto usual = id == 0 ? Usual(tab, person) : nullptr;
        return usual ? usual->Id : id;
    }
    bool IsIncluded(WardrobeButtonType tab, int person, int id)
    {
        const auto saved = Saved(tab, person);
        // Gifts are listed by chapter, and being in one of the lists is enough.
        return saved.Included && std::ranges::any_of(*saved.Included,
                                     [id](const auto& chapter) { return std::ranges::count(chapter.second, id) > 0; });
    }
    bool Owns(int type, int id)
    {
        const auto& purchases = scene->Get<IInGamePurchasesService>();
        return std::ranges::any_of(Tabs, [&](auto tab) {
            const auto& kind = WardrobeKind::Get(tab, true);
            // The type is compared first, so the member pointer, which is null for kinds that
            // can't be bought, is called only for a kind that matches.
            return int(kind.ObjectType) == type && (purchases.*kind.IsPurchased)(1, id);
        });
    }

    // Bought, or what they wear by default.
    bool IsTheirs(WardrobeButtonType tab, int person, int id)
    {
        const auto& kind = WardrobeKind::Get(tab, true);
        const auto usual = Usual(tab, person);
        // Kinds without purchases have only the usual piece as theirs.
        return (usual && usual->Id == id) || (kind.IsPurchased && Owns(int(kind.ObjectType), id));
    }

    // Of the two lists that tell what is owned the game may have heard none, or one.
    void WinOutfit(int id)
    {
        Devserver::GiveOutfit(server.backend, Player(), id);
        // In half the cases the running game is told as well; in the others only the server knows.
        if (Happens(0.5))
            scene->Get<IInGamePurchasesService>().AddOutfit(id);
    }
    // Whatever the content says of it by now.
    void WearAllThatIsTheirs(int person)
    {
        // Needs a running game in peace: a game ended by Live would leave the loops below without
        // a scene.
        ASSERT_TRUE(OpenFor(person));
        for (const auto tab : Wardrobe().Tabs()) {
            Wardrobe().SelectTab(tab);
            auto& panel = *Wardrobe().CurrentWardrobePanel();
            const auto& kind = WardrobeKind::Get(tab, true);
            const auto stock =
                kind.FindStock(scene->Get<StoryPeople>().Find(person), scene->Get<MainCharacterModelsService>());
            for (const auto& item : stock.Items) {
                if (!kind.IsPurchased || !Owns(int(kind.ObjectType), item->Id))
                    continue;
                // One full round at most. If the piece hasn't come up by then, it isn't on the
                // panel, and the check below fails instead of the loop going on forever.
                for (int i = panel.Piece().Count; i > 0 && panel.Piece().Model != item; --i)
                    panel.GoToNextItem();
                ASSERT_EQ(panel.Piece().Model, item) << item->Id << " is nowhere";
                // Also checks that the piece is offered to wear, not to buy.
                Decide(panel);
                EXPECT_EQ(Worn(tab, person), item->Id);
            }
        }
    }

    bool OpenFor(int person)
    {
        const auto opening = Wardrobe().OpenWardrobeForCharacter(Person(person));
        // The result is asked only of a finished task; false may mean a killed game as well as a
        // wardrobe that didn't open.
        return Live(opening, 10s) && opening.Result();
    }
    void LookAround()
    {
        const int person = People[Pick(3)];
        if (OpenFor(person))
            TryThings(false);
    }
    void AnswerASlide()
    {
        const int person = People[Pick(3)];
        const auto tab = Tabs[Pick(5)];
        std::vector<int> ids;
        const auto stock = WardrobeKind::Get(tab, true).FindStock(
            scene->Get<StoryPeople>().Find(person), scene->Get<MainCharacterModelsService>());
        for (const auto& item : stock.Items)
            if (Happens(item->Price > 0 ? 0.9 : 0.4))
                ids.push_back(item->Id);
        if (ids.empty())
            return;
        const auto opening = Wardrobe().OpenWardrobeChoice(Asking(tab, ids, Key(person), Happens(0.3)));
        // From the moment in which it can be seen.
        if (!Live(opening, 10s))
            return;
        const auto isGift = [&](const auto& item) { return item->Price < 1 && std::ranges::count(ids, item->Id) > 0; };
        // A slide may stay closed only if something on it was free, as there is then a way on
        // without it.
        if (!opening.Result()) {
            ASSERT_TRUE(std::ranges::any_of(stock.Items, isGift)) << "what is for sale is always shown";
            return;
        }
        // Noted only once the slide has opened: if the game ended before, the gifts may or may not
        // have been saved. Excluded pieces aren't expected.
        for (const auto& item : FindAll(stock.Items, ids))
            if (!item->Excluded)
                given[{tab, person}].insert(item->Id);
        Note() << "a slide offers " << person << ' ' << PrintToString(ids);
        TryThings(true);
    }

    // When a slide asks, the first decision answers it and ends the taps; if none comes, there
    // must be a way on without paying. A visit of one's own goes on after decisions.
    void TryThings(bool isAsked)
    {
        auto& wardrobe = Wardrobe();
        // The scene is looked at before each tap because Confirm may have ended the game, and the
        // reference to the wardrobe mustn't be used after that.
        for (int taps = 1 + Pick(12); taps > 0 && scene && !HasFailure(); --taps) {
            if (Happens(0.2))
                ChangeAPrice();
            // Six equal chances: half of the taps go to the next piece, and one in six each
            // changes the tab, the filter or confirms.
            switch (Pick(6)) {
            case 0: wardrobe.SelectTab(Tabs[Pick(5)]); break;
            case 1: wardrobe.ToggleFilter(); break;
            case 2:
                Confirm();
                if (isAsked && scene && isDecided)
                    return;
                break;
            default: wardrobe.CurrentWardrobePanel()->GoToNextItem();
            }
        }
        if (isAsked && scene && !HasFailure())
            FindWayOn();
    }
    void Confirm()
    {
        auto& panel = *Wardrobe().CurrentWardrobePanel();
        // Random steps would seldom stop at something for sale, so in six of ten cases it is
        // sought, for one round at most.
        if (Happens(0.6))
            for (int i = panel.Piece().Count; i > 0 && panel.Piece().Offer != WardrobeOffer::Buy; --i)
                panel.GoToNextItem();
        Decide(panel);
    }
    // Every confirmation goes through here, since CheckDebit relies on `shown` being the piece
    // that was tapped.
    void Decide(IWardrobePanel& panel)
    {
        const int person = Wardrobe().Character()->Id;
        // A copy, so that a price changed after this moment can't alter what the debit is measured
        // by.
        shown = panel.Piece();
        isDecided = false;
        ASSERT_EQ(panel.CanConfirm(), shown.Model != nullptr);
        if (!shown.Model)
            return;
        Note() << person << " takes " << shown.Model->Id << " for " << shown.Price;
        if (IsTheirs(panel.ButtonType(), person, shown.Model->Id))
            EXPECT_EQ(shown.Offer, WardrobeOffer::Wear) << shown.Model->Id << " is theirs";
        // Kept until the method ends; this is how the callers learn whether the confirmation led
        // to a choice.
        const auto deciding = Wardrobe().OnSuccessfullySelectedItem.Subscribe([this](bool) { isDecided = true; });
        // Whatever is half done when the game ends may count, or not.
        std::erase_if(worn, [person](const auto& one) { return one.first.second == person; });
        if (Happens(0.3)) // between the look and the tap
            ChangeAPrice();
        const auto confirming = panel.Confirm();
        // Made before any time passes, so it meets the first one still under way. It must be over
        // when that one is, and CheckDebit would notice if it paid again.
        const auto again = panel.Confirm(); // a second tap
        // If the game ended, the entries erased above stay away, so the next Begin expects nothing
        // of this person.
        if (!Live(confirming, 90s))
            return;
        confirming.Result();
        ASSERT_TRUE(again.IsDone());
        // Taken for each tab, not just the confirmed one, as a confirmation may change several.
        for (const auto tab : Tabs)
            worn[{tab, person}] = Worn(tab, person);
        if (isDecided)
            EXPECT_EQ(Worn(panel.ButtonType(), person), shown.Model->Id);
        // After a choice, or a refusal of something free, the button has to work again.
        if (isDecided || shown.Price == 0)
            EXPECT_TRUE(panel.CanConfirm());
    }
    // Long enough for what is taken now.
    bool WillHaveRush()
    {
        // An end set to now + 60'000 counts as a rush for the next 45'000 and not after. For
        // subscribers both the rush and the subscription must last that long.
        const auto soon = server.backend.Now() + 15'000;
        return server.backend.rushUntil > soon ||
               (server.backend.premiumRushUntil > soon && Player().subscription.until > soon);
    }
    // Nor the subscription that one may be for.
    bool IsNoneEnding()
    {
        const auto now = server.backend.Now();
        return std::ranges::none_of(
            std::array{server.backend.rushUntil, server.backend.premiumRushUntil, Player().subscription.until},
            [now](auto until) { return until > now && until <= now + 15'000; });
    }
    // For all, or for subscribers; they come and go, too. When it ends is known a while before.
    void ChangeRush()
    {
        auto& rushUntil = Happens(0.5) ? server.backend.rushUntil : server.backend.premiumRushUntil;
        auto& subscribedUntil = Player().subscription.until;
        auto& end = Happens(0.7) ? rushUntil : subscribedUntil;
        const auto now = server.backend.Now();
        // What runs is cut to 15'000 at most, what is over starts for 60'000. With now at 100'000,
        // an end at 130'000 becomes 115'000, one at 110'000 stays, and one at 90'000 becomes
        // 160'000.
        end = end > now ? std::min(end, now + 15'000) : now + 60'000;
    }
    // Whoever can't pay finds something that is had without, or the way out of the story.
    void FindWayOn()
    {
        auto& wardrobe = Wardrobe();
        // A slide with only paid pieces has its own way out, so nothing needs to be found.
        if (!wardrobe.IsWardrobeChoice() || wardrobe.IsPaidOnly())
            return;
        // With nothing to spend, only what costs nothing can be decided on.
        const int stars = std::exchange(Player().balance.stars, 0), donuts = std::exchange(Player().balance.donuts, 0);
        isDecided = false;
        for (const auto tab : Tabs) {
            wardrobe.SelectTab(tab);
            auto& panel = *wardrobe.CurrentWardrobePanel();
            // A tab that the wardrobe doesn't switch to leaves another panel current, and is
            // skipped. Stepping before deciding makes the round end with the piece shown first.
            for (int i = panel.Piece().Count; i > 0 && !isDecided && panel.ButtonType() == tab; --i) {
                panel.GoToNextItem();
                Decide(panel);
                // Leaves before the loop's condition is read again, as the panel belonged to the
                // ended game.
                if (!scene)
                    break;
            }
            if (!scene || isDecided)
                break;
        }
        // Added, not set, so that a change of the balance made meanwhile isn't lost.
        Player().balance.stars += stars;
        Player().balance.donuts += donuts;
        // The last gift may have become a piece of an outfit under their finger: then the way out appears.
        EXPECT_TRUE(!scene || isDecided || Wardrobe().IsPaidOnly()) << "nobody gets out";
    }
    void ChangeAPrice()
    {
        if (Happens(0.3))
            ChangeRush();
        if (Happens(0.2))
            ChangeOutfitShop();
        // Outfits 1 to 11, so the two added ones, 101 and 102, are never won.
        if (Happens(0.1))
            WinOutfit(1 + Pick(11));
        // One in ten becomes free. Otherwise costumes cost 5 to 44 and accessories 1 to 12.
        const auto price = [this](int least, int more) { return Happens(0.1) ? 0 : least + Pick(more); };
        for (const auto& item : *story.AllCompositeCostumesModels)
            if (item->Price > 0 && Happens(0.5))
                server.backend.prices[{int(PurchaseObjectType::CompositeCostume), item->Id}] = price(5, 40);
        for (const auto& item : *story.AllAccessoriesModels)
            if (item->Price > 0 && Happens(0.5))
                server.backend.prices[{int(PurchaseObjectType::Accessory), item->Id}] = price(1, 12);
    }

    HeardRush rush;
    FakeOutfits outfits;
    std::vector<OutfitPieces> pieces; // of the story's kinds
    bool isDecided = false;
    WardrobePiece shown;
    // Filled by the server's hook, not by what the game believes it has paid.
    std::set<Thing> paid;
    // One person's entries are dropped while they confirm and read anew from the game when it's
    // done.
    std::map<std::pair<WardrobeButtonType, int>, int> worn;            // by tab and person
    std::map<std::pair<WardrobeButtonType, int>, std::set<int>> given; // the same
};

// VISITORS=100 for many more, VISITORS_SEED=17 VISITORS=1 for one again.
TEST(RandomVisitsTest, NothingIsPaidTwiceOrLost)
{
    const int first = Setting("VISITORS_SEED", 1), visitors = Setting("VISITORS", 3);
    for (int seed = first; seed < first + visitors && !HasFailure(); ++seed) {
        SCOPED_TRACE("VISITORS_SEED=" + std::to_string(seed));
        // Each visitor is made anew, so no balance, purchase or record passes from one seed to the
        // next.
        Visitor(unsigned(seed)).Visit(20);
    }
}

} // namespace
