/*
 * Books what a player has got: outfits with all that belongs to them, products of the shop and
 * subscriptions. The player is changed in place, and no price is taken here. GiveProduct looks the
 * product up and adds each of its parts, premium days through AddDays. AddDays extends a running
 * subscription, whereas Subscribe replaces it.
 */
#include "devserver/Goods.h"

#include "devserver/Offers.h"

namespace Code::Devserver {

namespace {

// Cards come before promotions and the newbie offer, and the first match wins. It is returned as a
// copy because the joined list ends with this function.
std::optional<Json::Value> FindProduct(const Json::Value& shop, const QString& id)
{
    auto all = shop["cards"].Items();
    all.insert(all.end(), shop["promos"].Items().begin(), shop["promos"].Items().end());
    all.push_back(shop["newbie"]);
    const auto found = std::ranges::find_if(all, [&](auto& product) { return product["id"].Text() == id; });
    return found == all.end() ? std::nullopt : std::optional(*found);
}

// To those that are left.
void AddDays(const Backend& server, Player& player, const QString& product, int days, int source)
{
    auto& own = player.subscription;
    // With 3 days left, 30 more make 33. Without premium the time starts now, or an end long past
    // would swallow the new days. This resets the other fields too, so they are set afterwards.
    if (!server.HasPremium(player))
        own = {.since = server.Now(), .until = server.Now()};
    own.product = product;
    own.source = source;
    own.prolongs = true;
    // In milliseconds: 30 days add 2592000000, more than 32 bits hold.
    own.until += days * 24h / 1ms;
}

} // namespace

void GiveOutfit(const Backend& server, Player& player, int id)
{
    // Noted even if the content doesn't know the outfit; then nothing else is given.
    player.outfits.push_back(id);
    // Kept in a variable because FindById returns a pointer into it.
    const auto outfits = server.content.Read("WardrobeEntities");
    const auto* const found = FindById(outfits, id);
    if (!found)
        return;
    const auto& outfit = *found;
    const int story = outfit["story"].Int();
    auto& bought = player.purchases;
    // Everything is filed under the story to which the outfit belongs.
    bought.images[story].push_back(id);
    bought.outfits[story].push_back(outfit["costume"]["outfit_id"].Int());
    for (const auto& hair : outfit["hairstyles"].Items())
        bought.hairstyles[story].push_back(hair["hair_id"].Int());
    // The single accessory is preferred. Only without it does the list count, and of that just the
    // first.
    const auto& accessory =
        outfit["wardrobe_accessory"].IsNull() ? outfit["wardrobe_accessories"][0] : outfit["wardrobe_accessory"];
    if (!accessory.IsNull())
        bought.accessories[story].push_back(accessory["accessory_id"].Int());
    // The makeup is a plain number, not an object with an id like the others.
    if (!outfit["wardrobe_makeup"].IsNull())
        bought.makeups[story].push_back(outfit["wardrobe_makeup"].Int());
}

// False means that the shop has no such product and the player is unchanged.
bool GiveProduct(const Backend& server, Player& player, const QString& id, int source)
{
    const auto product = FindProduct(server.content.Shop(), id);
    if (!product)
        return false;
    // One product may hold several currencies, and each is added to what the player has.
    for (const auto& part : (*product)["currencies"].Items()) {
        const auto currency = part["currencyType"].Text();
        const int amount = part["value"].Int();
        if (currency == "coffee")
            player.balance.coffee += amount;
        else if (currency == "donut")
            player.balance.donuts += amount;
        else if (currency == "star")
            player.balance.stars += amount;
        else if (currency == "premium")
            AddDays(server, player, id, amount, source);
    }
    EndOfferOf(player, id);
    return true;
}

void Subscribe(const Backend& server, Player& player, const QString& product, Seconds lasts)
{
    // Days left over are lost, and the fields not named here get their defaults. The length turns
    // into milliseconds: 5 s are 5000.
    player.subscription = {product, server.Now(), server.Now() + Moment(lasts / 1ms)};
}

} // namespace Code::Devserver
