#include "devserver/Backend.h"
#include "devserver/Goods.h"
#include "devserver/Offers.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

// In which list of the content a thing for sale stands, and where it is kept once it is bought.
struct Shelf
{
    int type;
    const char* content;
    const char* list; // the member of a slide that holds it; null: the file itself is the list
    IdsByStory Purchases::* bought;
};
constexpr Shelf Shelves[] = {
    {1, "Slides", "choices", &Purchases::choices},
    {2, "Costumes", nullptr, &Purchases::costumes},
    {3, "Hairstyles", nullptr, &Purchases::hairstyles},
    {4, "outfits", nullptr, &Purchases::outfits},
    {5, "Slides", "items_choices", &Purchases::items},
    {7, "Accessories", nullptr, &Purchases::accessories},
    {8, "Makeups", nullptr, &Purchases::makeups},
};
constexpr int Outfit = 6, OutfitPack = 9;

// Currencies as prices in a story number them.
enum Currency
{
    Donuts = 1,
    Coffee = 2,
    Stat = 3, // points of the story, which the game takes by itself
    Stars = 4
};

struct Sale
{
    int price = 0;
    int currency = Donuts;
    std::function<void()> give;
};

int& Purse(Player& player, int currency)
{
    switch (currency) {
    case Coffee: return player.balance.coffee;
    case Stars: return player.balance.stars;
    default: return player.balance.donuts;
    }
}

int PriceOf(const Backend& server, int type, int id, const Json::Value& sold)
{
    const auto changed = server.prices.find({type, id});
    return changed == server.prices.end() ? sold["price"].Int() : changed->second;
}

std::optional<Json::Value> FindOnShelf(const Backend& server, const Shelf& shelf, int id, int chapter, int story)
{
    const auto records = server.content.Read(QString("%1/%2").arg(shelf.content).arg(shelf.list ? chapter : story));
    if (!shelf.list) {
        const auto* const item = FindById(records, id);
        return item ? std::optional(*item) : std::nullopt;
    }
    for (const auto& slide : records.Items())
        if (const auto* const choice = FindById(slide[shelf.list], id))
            return *choice;
    return std::nullopt;
}

Sale SellThing(ServerCall& call, const Shelf& shelf, int id)
{
    const int chapter = call.Int("chapter_id"), story = call.server.content.PlaceOfChapter(chapter).story;
    const auto item = FindOnShelf(call.server, shelf, id, chapter, story);
    if (!item)
        throw Refusal(
            400, QString("chapter %1 has no %2 %3").arg(chapter).arg(shelf.list ? shelf.list : shelf.content).arg(id));
    auto& bought = (call.player.purchases.*shelf.bought)[story];
    if (Contains(bought, id))
        throw Refusal(409, "this has been bought already");
    const int currency = (*item)[shelf.list ? "currency_type" : "currency"].Int(Donuts),
              price = PriceOf(call.server, shelf.type, id, *item);
    if (currency == Stat || (*item)["price"].Int() == 0)
        throw Refusal(400, QString("%1 isn't paid with money").arg(id));
    const bool isFree = call.server.HasRush(call.player) && currency == Donuts;
    return {isFree ? 0 : price, currency, [&bought, id] { bought.push_back(id); }};
}

std::vector<int> IdsIn(const Json::Value& list)
{
    std::vector<int> ids;
    std::ranges::transform(list.Items(), std::back_inserter(ids), [](auto& id) { return id.Int(); });
    return ids;
}

// Of a pack the player gets what is missing.
Sale SellOutfit(ServerCall& call, int type, int id)
{
    const auto entries = call.server.OutfitsOnSale();
    const auto find = [&](int packType, const auto& isMeant) {
        return std::ranges::find_if(
            entries.Items(), [&](auto& one) { return one["pack_type"].Int() == packType && isMeant(one); });
    };
    auto entry = type == OutfitPack ? find(2, [id](auto& one) { return one["pack"].Int() == id; })
                                    : find(1, [id](auto& one) { return one["id"].Int() == id; });
    if (entry == entries.Items().end() && type == Outfit) // the last one of a pack, at the pack's price
        entry = find(2, [id](auto& one) { return Contains(IdsIn(one["pack_items"]), id); });
    if (entry == entries.Items().end())
        throw Refusal(400, QString("%1 %2 isn't for sale").arg(type == Outfit ? "outfit" : "pack").arg(id));
    const auto& sold = *entry;
    const bool isForSubscribers = sold["is_visible_to_subscribers"].Bool();
    std::vector<int> given;
    if (type == Outfit)
        given.push_back(id);
    else
        given = IdsIn(sold["pack_items"]);
    std::erase_if(given, [&](int one) { return Contains(call.player.outfits, one); });
    if (given.empty())
        throw Refusal(409, "this has been bought already");
    if (!isForSubscribers && !sold["is_visible_in_shop"].Bool() && !sold["is_visible_to_all"].Bool())
        throw Refusal(400, QString("%1 isn't sold any more").arg(id));
    if (isForSubscribers && !call.server.HasPremium(call.player))
        throw Refusal(400, QString("%1 is sold to subscribers").arg(id));
    const bool isFree = call.server.HasPremium(call.player) && call.player.subscription.hasFreeOutfit;
    return {isFree ? 0 : sold["price"].Int(), Stars, [&call, given, isFree] {
                if (isFree)
                    call.player.subscription.hasFreeOutfit = false;
                for (const int one : given)
                    GiveOutfit(call.server, call.player, one);
            }};
}

Sale FindSale(ServerCall& call)
{
    const int type = call.Int("type"), id = call.Int("id");
    call.Int("chapter_id");
    if (type == Outfit || type == OutfitPack)
        return SellOutfit(call, type, id);
    const auto shelf = std::ranges::find(Shelves, type, &Shelf::type);
    if (shelf == std::end(Shelves))
        throw Refusal(400, QString("\"type\" can't be %1").arg(type));
    return SellThing(call, *shelf, id);
}

Json::Value CheckDebit(ServerCall& call)
{
    const auto sale = FindSale(call);
    const bool isAvailable = Purse(call.player, sale.currency) >= sale.price;
    if (!isAvailable && sale.currency == Donuts)
        OfferForLack(call.server, call.player);
    return Json::Value::Object({{"price", sale.price}, {"currency", sale.currency}, {"available", isAvailable}});
}

Json::Value Debit(ServerCall& call)
{
    const auto sale = FindSale(call);
    auto& purse = Purse(call.player, sale.currency);
    if (purse < sale.price)
        throw Refusal(402, QString("it costs %1, the player has %2").arg(sale.price).arg(purse));
    purse -= sale.price;
    sale.give();
    return BalanceOf(call.player);
}

Json::Value AddChapterBonus(ServerCall& call)
{
    const int story = call.Int("storyID"), chapter = call.Int("chapterID"), type = call.Int("type");
    call.Int("saveSlot");
    const auto place = call.server.content.PlaceOfChapter(chapter);
    if (place.story != story)
        throw Refusal(400, QString("chapter %1 belongs to story %2, not %3").arg(chapter).arg(place.story).arg(story));
    if (type != 1 && type != 2)
        throw Refusal(400, QString("\"type\" can't be %1").arg(type));
    auto& last = call.player.lastBonus;
    if (last.request == call.Body())
        return last.answer;
    const bool isEnd = type == 1;
    auto& rewarded = isEnd ? call.player.rewardedChapters : call.player.rewardedAds;
    int donuts = 0, first = 0, season = 0;
    if (!Contains(rewarded, chapter)) {
        rewarded.push_back(chapter);
        donuts = isEnd ? 3 : 2;
        first = isEnd && place.isFirst ? 10 : 0;
        season = isEnd && place.endsSeason ? 15 : 0;
    }
    call.player.balance.donuts += donuts + first + season;
    last = {call.Body(),
        Json::Value::Object({{"donuts", donuts}, {"first_chapter_bonus", first}, {"season_donuts", season}})};
    return last.answer;
}

Json::Value GetPurchases(ServerCall& call)
{
    return ToJson(call.player.purchases);
}

Json::Value GetOutfits(ServerCall& call)
{
    return ToJson(call.player.outfits);
}

constexpr Route MoneyList[] = {
    {"POST", "account/decrease_check", CheckDebit},
    {"POST", "account/decrease_new", Debit},
    {"POST", "user/add_chapter_bonus", AddChapterBonus},
    {"GET", "user/data/get_purchases", GetPurchases},
    {"GET", "user/data/get_images", GetOutfits},
};

} // namespace

Json::Value BalanceOf(const Player& player, const char* idKey)
{
    const auto& [coffee, donuts, stars] = player.balance;
    const auto account = "account-" + player.userId;
    const auto pocket = Json::Value::Object({
        {"Id", "pocket-" + player.userId},
        {"AccountId", account},
        {"Type", 1},
        {"AmountCoffee", coffee},
        {"AmountDonut", donuts},
        {"AmountStar", stars},
    });
    return Json::Value::Object({
        {"id", account},
        {idKey, player.userId},
        {"amountCoffee", coffee},
        {"amountDonut", donuts},
        {"amountStar", stars},
        {"pockets", Json::Value::Array({pocket})},
    });
}

constinit const std::span<const Route> MoneyRoutes = MoneyList;

} // namespace Code::Devserver
