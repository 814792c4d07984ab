#include "devserver/Goods.h"
#include "devserver/Offers.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

// What lies on the wheel besides the outfit. The game shows the same amounts on its sectors.
constexpr Balance Sectors[] = {{0, 5, 0}, {1, 0, 0}, {0, 0, 3}, {0, 20, 0}, {0, 0, 10}, {2, 0, 0}, {0, 10, 0}};
// Gifts along the way to the outfit that comes for sure.
constexpr std::pair<int, Balance> Marks[] = {{25, {0, 40, 10}}, {60, {0, 100, 30}}};
constexpr int SureOutfit = 100;

int SpinsToday(ServerCall& call)
{
    auto& wheel = call.player.wheel;
    if (std::exchange(wheel.day, call.server.Today()) != call.server.Today())
        wheel.spins = 0;
    return wheel.spins;
}

int PriceOf(ServerCall& call, int count)
{
    return count == 1 && SpinsToday(call) == 0 ? 0 : call.server.spinPrices.at(count);
}

std::vector<int> OutfitsLeft(ServerCall& call)
{
    const auto boxes = call.server.content.Read("ActualWheelBox");
    std::vector<int> left;
    for (const auto& item : boxes[0]["items"].Items())
        if (const int id = item["id"].Int(); !Contains(call.player.outfits, id))
            left.push_back(id);
    return left;
}

Json::Value CheckWheel(ServerCall& call)
{
    const auto& wheel = call.player.wheel;
    const int spins = SpinsToday(call), donuts = call.player.balance.donuts;
    return Json::Value::Object({
        {"spins_today", spins},
        {"price_one", PriceOf(call, 1)},
        {"price_five", PriceOf(call, 5)},
        {"rage_value", wheel.points},
        {"available_one", donuts >= PriceOf(call, 1)},
        {"available_five", donuts >= PriceOf(call, 5)},
        {"available_rage", true},
        {"must_select", !wheel.choices.empty()},
        {"image", nullptr},
        {"images", wheel.choices.empty() ? Json::Value::Array() : ToJson(wheel.choices.front())},
    });
}

Json::Value CurrencyPrize(const Balance& won)
{
    return Json::Value::Object({
        {"sectorType", 1},
        {"accountSectors", Json::Value::Object({
                               {"id", "sector"},
                               {"name", "currency"},
                               {"default", true},
                               {"amountCoffee", won.coffee},
                               {"amountDonut", won.donuts},
                               {"amountStar", won.stars},
                               {"probability", 1},
                               {"newSector", nullptr},
                           })},
        {"itemSectors", nullptr},
        {"Images", nullptr},
    });
}

Json::Value OutfitPrize(int outfit)
{
    return Json::Value::Object({
        {"sectorType", 2},
        {"accountSectors", nullptr},
        {"itemSectors", Json::Value::Object({{"id", "sector"}, {"default", false}, {"name", "outfit"},
                            {"itemID", outfit}, {"probability", 1}})},
        {"Images", nullptr},
    });
}

Json::Value ChoicePrize(const std::vector<int>& outfits)
{
    return Json::Value::Object(
        {{"sectorType", 3}, {"accountSectors", nullptr}, {"itemSectors", nullptr}, {"Images", ToJson(outfits)}});
}

// The outfit of the box comes at the hundredth turn, the other sectors one after another, unless a prize was set.
Json::Value Turn(ServerCall& call)
{
    auto& wheel = call.player.wheel;
    ++wheel.spins;
    ++wheel.points;
    WheelPrize prize;
    if (auto& next = call.server.nextPrizes; !next.empty()) {
        prize = next.front();
        next.pop_front();
    }
    if (prize.kind == "unknown")
        return Json::Value::Object({{"sectorType", 9}, {"accountSectors", nullptr}});

    const auto left = OutfitsLeft(call);
    const bool canGiveOutfit = left.size() > wheel.choices.size(); // each open choice keeps one
    if (prize.kind == "choice" && canGiveOutfit) {
        wheel.choices.push_back(left);
        return ChoicePrize(left);
    }
    if (canGiveOutfit && (prize.kind == "outfit" || wheel.points % SureOutfit == 0)) {
        GiveOutfit(call.server, call.player, left.front());
        return OutfitPrize(left.front());
    }
    const bool isSet = prize.won.coffee + prize.won.donuts + prize.won.stars > 0;
    const auto& won = isSet ? prize.won : Sectors[wheel.points % std::size(Sectors)];
    call.player.balance += won;
    return CurrencyPrize(won);
}

// For turns that brought no outfit, as long as there is one to wait for.
void GiveForMarks(ServerCall& call, int before, bool hadOutfits, const Json::Value& turns)
{
    const bool broughtOutfit = std::ranges::any_of(turns.Items(), [](const auto& turn) {
        const int type = turn["prize"]["sectorType"].Int();
        return type == 2 || type == 3;
    });
    if (!hadOutfits || broughtOutfit)
        return;
    for (int count = before + 1; count <= call.player.wheel.points; ++count)
        for (const auto& [mark, gift] : Marks)
            if (count % SureOutfit == mark)
                call.player.balance += gift;
}

Json::Value Spin(ServerCall& call)
{
    const int count = call.Int("count");
    if (count != 1 && count != 5)
        throw Refusal(400, QString("\"count\" can't be %1").arg(count));
    if (call.Int("version") != 4)
        throw Refusal(400, "\"version\" has to be 4");
    const int price = PriceOf(call, count);
    if (call.player.balance.donuts < price) {
        OfferForLack(call.server, call.player);
        throw Refusal(402, QString("it costs %1 donuts").arg(price));
    }
    call.player.balance.donuts -= price;
    const int before = call.player.wheel.points;
    const bool hadOutfits = !OutfitsLeft(call).empty();
    auto& next = call.server.nextPrizes;
    const bool isAnswerEmpty = !next.empty() && next.front().kind == "empty";
    if (isAnswerEmpty)
        next.pop_front();
    auto turns = Json::Value::Array();
    for (int i = 0; i < count; ++i) {
        auto prize = Turn(call);
        turns.Add(Json::Value::Object(
            {{"prize", prize}, {"updatedBalance", BalanceOf(call.player)}, {"updatedItems", nullptr}}));
    }
    GiveForMarks(call, before, hadOutfits, turns);
    return isAnswerEmpty ? Json::Value::Array() : turns;
}

Json::Value SelectOutfit(ServerCall& call)
{
    const int outfit = call.Int("image");
    auto& choices = call.player.wheel.choices;
    const auto choice = std::ranges::find_if(choices, [=](const auto& offered) { return Contains(offered, outfit); });
    if (choice == choices.end() || Contains(call.player.outfits, outfit))
        throw Refusal(409, QString("outfit %1 isn't among those to choose from").arg(outfit));
    choices.erase(choice);
    GiveOutfit(call.server, call.player, outfit);
    return nullptr;
}

constexpr Route WheelList[] = {
    {"GET", "user/fortune/check", CheckWheel},
    {"POST", "user/fortune/spin", Spin},
    {"POST", "user/fortune/select_image", SelectOutfit},
};

} // namespace

constinit const std::span<const Route> WheelRoutes = WheelList;

} // namespace Code::Devserver
