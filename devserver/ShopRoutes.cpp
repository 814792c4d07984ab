#include "devserver/Goods.h"
#include "devserver/Offers.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

// The receipt that the store packed into the payload names the product.
QString ProductIn(const QString& payload)
{
    try {
        const auto receipt = Json::Read<Json::Value>(QByteArray::fromBase64(payload.toLatin1())).value_or(nullptr);
        return receipt["productId"].Text();
    } catch (const JsonError&) {
        return {};
    }
}

// Refusals are texts that the game looks for, with status 200.
Json::Value AddPurchase(ServerCall& call)
{
    const int source = call.Text("Store").startsWith("Apple") ? 3 : 2;
    call.Text("IapVersion");
    const auto receipt = call.Text("Payload"), product = ProductIn(receipt);
    const auto transaction = call.TextOrNull("TransactionID").value_or(receipt);
    const auto verdict = std::exchange(call.server.nextReceipt, {});
    if (verdict == "error")
        return Json::Value::Object({{"error", "something went wrong"}});
    if (!verdict.isEmpty())
        return verdict;
    if (product.isEmpty())
        return "action is not available";
    if (call.server.players.HaveTransaction(transaction))
        return "purchase already exists";
    if (!GiveProduct(call.server, call.player, product, source))
        return "not data";
    call.player.transactions.push_back(transaction);
    return BalanceOf(call.player);
}

Json::Value GetOffers(ServerCall& call)
{
    auto all = Json::Value::Array();
    OfferWhatIsDue(call.server, call.player);
    std::erase_if(call.player.offers, [&](const Offer& offer) { return offer.until <= call.server.Now(); });
    for (auto& [id, until, story] : call.player.offers) {
        all.Add(Json::Value::Object(
            {{"id", id}, {"timer", until - call.server.Now()}, {"data", story ? Json::Value(*story) : nullptr}}));
        if (story == 0) // it stands in for the store once, and in the store from then on
            story.reset();
    }
    return all;
}

constexpr Route ShopList[] = {
    {"POST", "user/purchase/add", AddPurchase},
    {"GET", "user/get_offers", GetOffers},
};

} // namespace

constinit const std::span<const Route> ShopRoutes = ShopList;

} // namespace Code::Devserver
