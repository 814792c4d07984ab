#include "devserver/Offers.h"

namespace Code::Devserver {

namespace {

constexpr int Lacking = 2, Fast = 3, NewbieRepeat = 4, PostSubscription = 5;
constexpr Moment Hour = 3'600'000, Day = 24 * Hour;

const std::map<QString, int> Products = {
    {"5_coffee_2000_donuts_offer", 1},
    {"500_donuts_offer", Lacking},
    {"1200_donuts_offer", Fast},
    {"pack_1_offer", NewbieRepeat},
    {"500_donuts_postsub_offer", PostSubscription},
};

void MakeOfferOfDay(
    const Backend& server, Player& player, int id, Moment lasts, std::optional<int> story = std::nullopt)
{
    if (server.makesOffers && std::exchange(player.offeredOn[id], server.Today()) != server.Today())
        MakeOffer(player, {id, server.Now() + lasts, story});
}

} // namespace

void OfferForStory(const Backend& server, Player& player, int story)
{
    MakeOfferOfDay(server, player, Fast, Day / 2, story);
}

void OfferForLack(const Backend& server, Player& player)
{
    MakeOfferOfDay(server, player, Lacking, Hour, 0);
}

void OfferWhatIsDue(const Backend& server, Player& player)
{
    const auto now = server.Now();
    if (player.newbieUntil && player.newbieUntil + Day <= now) {
        player.newbieUntil = 0;
        MakeOfferOfDay(server, player, NewbieRepeat, Day);
    }
    auto& subscription = player.subscription;
    if (subscription.until && subscription.until <= now && !std::exchange(subscription.isMissed, true))
        MakeOfferOfDay(server, player, PostSubscription, Day);
}

void MakeOffer(Player& player, const Offer& offer)
{
    std::erase_if(player.offers, [&](const Offer& old) { return old.id == offer.id; });
    player.offers.push_back(offer);
}

void EndOfferOf(Player& player, const QString& product)
{
    if (const auto offer = Products.find(product); offer != Products.end())
        std::erase_if(player.offers, [&](const Offer& one) { return one.id == offer->second; });
}

} // namespace Code::Devserver
