#include "devserver/Pages.h"

#include "devserver/Goods.h"

#include <QUuid>

namespace Code::Devserver {

namespace {

Answer Html(const QString& title, const QString& body)
{
    static const QString page =
        R"html(<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>%1</title>
<style>
  body { font: 20px sans-serif; max-width: 26em; margin: 3em auto; padding: 0 1em; background: #2a1a20; color: #fbecd3 }
  button { display: block; margin: .6em 0; padding: .8em 1em; border: 0; border-radius: 1em; background: #7a2344; color: inherit; font: inherit }
</style>
<h1>%1</h1>
%2
<p>You can go back to the game.</p>
)html";
    return {page.arg(title.toHtmlEscaped(), body).toUtf8(), "text/html; charset=utf-8"};
}

// Changes something. A browser that is led here from elsewhere, by a link or a redirect, only ever sends a GET.
QString Button(const QString& address, const QUrlQuery& query, const QString& text)
{
    return QString("<form method=\"post\" action=\"%1?%2\"><button>%3</button></form>\n")
        .arg(address, query.toString(QUrl::FullyEncoded).toHtmlEscaped(), text.toHtmlEscaped());
}
void RequirePost(const HttpCall& call)
{
    if (call.method != "POST")
        throw Refusal(405, "only a POST does this");
}

QString NewId()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces);
}

QString Needed(const HttpCall& call, const char* name)
{
    const auto value = call.query.queryItemValue(name, QUrl::FullyDecoded);
    if (value.isEmpty())
        throw Refusal(400, QString("the address lacks \"%1=\"").arg(name));
    return value;
}

Answer ControlPage()
{
    QString buttons;
    for (const QString command :
        {"balance donuts 500", "premium 60", "rush 60", "clock 86400", "prize outfit", "expire"})
        buttons += QString("<button onclick=\"say('%1')\">%1</button>\n").arg(command);
    return Html("The game's server", R"html(<form onsubmit="say(command.value); return false">
<input name="command" placeholder="a command" autofocus style="font: inherit; width: 100%"></form>
<pre id="answer" style="font-size: 14px; white-space: pre-wrap"></pre>
<script>
async function say(text) { answer.textContent = await (await fetch("/control", {method: "POST", body: text})).text() }
say("help")
</script>)html" + buttons);
}

Answer LoginPage(const HttpCall& call, const QString& network)
{
    const auto state = Needed(call, "state");
    Needed(call, "proxy");
    QString buttons;
    for (const QString name : {"Vera", "Lev"})
        buttons += Button("done", {{"state", state}, {"account", name}}, "Log in as " + name);
    return Html("Log in with " + network, buttons);
}

Answer FinishLogin(Backend& server, const HttpCall& call, const QString& network)
{
    RequirePost(call);
    server.pageLogins[Needed(call, "state")] = network + ' ' + Needed(call, "account");
    return Html("You are logged in", "");
}

Answer ShopPage(const Backend& server, const HttpCall& call)
{
    const auto uid = Needed(call, "uid");
    const auto shop = server.content.Shop();
    QString buttons;
    const auto show = [&](const Json::Value& product) {
        QStringList parts;
        for (const auto& part : product["currencies"].Items())
            parts += part["text"].Text() + ' ' + part["value"].Text();
        buttons += Button("buy", {{"uid", uid}, {"id", product["id"].Text()}, {"purchase", NewId()}},
            parts.join(", ") + ": " + product["price"].Text());
    };
    show(shop["newbie"]);
    std::ranges::for_each(shop["cards"].Items(), show);
    return Html("Shop", buttons);
}

// Each purchase counts once, also when its page is loaded again.
bool IsFirstTime(const Backend& server, Player& player, const QString& purchase)
{
    if (server.players.HaveTransaction(purchase))
        return false;
    player.transactions.push_back(purchase);
    return true;
}

Player& BuyerOf(Backend& server, const HttpCall& call)
{
    if (auto* const player = server.players.ById(Needed(call, "uid")))
        return *player;
    throw Refusal(400, "there is no player " + Needed(call, "uid"));
}

Answer BuyInShop(Backend& server, const HttpCall& call)
{
    RequirePost(call);
    auto& player = BuyerOf(server, call);
    const auto product = Needed(call, "id");
    if (IsFirstTime(server, player, Needed(call, "purchase")) && !GiveProduct(server, player, product))
        throw Refusal(400, "there is no product " + product);
    if (product == "pack_1")
        player.newbieUntil = 0;
    server.players.Save(player);
    return Html("Bought", "");
}

// RuStore tells of a payment.
Answer TakeRuStorePayment(Backend& server, const HttpCall& call)
{
    RequirePost(call);
    auto& player = BuyerOf(server, call);
    if (IsFirstTime(server, player, Needed(call, "purchase")))
        player.late.push_back({Needed(call, "id"), server.Now() + Moment(server.ruStoreDelay / 1ms)});
    server.players.Save(player);
    return {"true"};
}

// As in a phone's store, whose customer is whoever has logged in last.
Answer SubscriptionsPage(Backend& server, const HttpCall& call)
{
    auto* const player = server.Current();
    if (!player || !server.HasPremium(*player))
        return Html("Subscriptions", "<p>You have none.</p>");
    auto& prolongs = player->subscription.prolongs;
    if (const auto wish = call.query.queryItemValue("renewal"); !wish.isEmpty()) {
        RequirePost(call);
        prolongs = wish == "on";
        server.players.Save(*player);
    }
    return Html("Subscriptions", Button("subscriptions", {{"renewal", prolongs ? "off" : "on"}},
                                     prolongs ? "Cancel the subscription" : "Resume the subscription"));
}

// A payment waits until somebody presses a button on its page.
Answer CreatePayment(Backend& server, const HttpCall& call)
{
    if (call.idempotenceKey.isEmpty())
        throw Refusal(400, "the header \"Idempotence-Key\" is missing");
    const auto body = ReadJson(call.body, "the body");
    if (!body["amount"]["value"].IsNumber())
        throw Refusal(400, "\"amount.value\" has to be a number");
    auto& payment = server.payments[call.idempotenceKey];
    if (!payment.IsNull())
        return {Json::Write(payment)};
    const auto id = NewId();
    payment = Json::Value::Object({
        {"id", id},
        {"status", "pending"},
        {"amount", body["amount"]},
        {"description", body["description"]},
        {"recipient", Json::Value::Object({{"account_id", "1"}, {"gateway_id", "1"}})},
        {"created_at", DateOf(server.Now())},
        {"confirmation", Json::Value::Object({
                             {"type", "redirect"},
                             {"return_url", ""},
                             {"confirmation_url", QString("http://%1/payments/%2/page").arg(call.host, id)},
                         })},
        {"test", true},
        {"paid", false},
        {"refundable", false},
    });
    return {Json::Write(payment)};
}

Answer Payment(Backend& server, const HttpCall& call, const QString& path)
{
    const auto id = path.section('/', 0, 0), step = path.section('/', 1);
    if (step.isEmpty() && !call.authorization.startsWith("Basic "))
        throw Refusal(401, "the header \"Authorization: Basic ...\" is missing");
    if (id.isEmpty())
        return CreatePayment(server, call);
    const auto found = std::ranges::find_if(server.payments, [&](auto& one) { return one.second["id"].Text() == id; });
    if (found == server.payments.end())
        throw Refusal(404, "there is no payment " + id);
    auto& payment = found->second;
    if (step.isEmpty())
        return {Json::Write(payment)};
    if (step == "page")
        return Html(payment["description"].Text(),
            Button("done", {{"status", "succeeded"}}, "Pay " + payment["amount"]["value"].Text()) +
                Button("done", {{"status", "canceled"}}, "Cancel"));
    RequirePost(call);
    payment.Set("status", Needed(call, "status"));
    payment.Set("paid", payment["status"].Text() == "succeeded");
    return Html("Thank you", "");
}

} // namespace

std::optional<Answer> AnswerPage(Backend& server, const HttpCall& call)
{
    const auto parts = call.path.split('/');
    if (call.path.isEmpty() || call.path == "ftp/")
        return ControlPage();
    if (parts.size() == 4 && parts[1] == "authorization" && QStringList{"vk", "tg", "apple"}.contains(parts[2]))
        return parts[3] == "auth" ? LoginPage(call, parts[2]) : FinishLogin(server, call, parts[2]);
    if (parts.size() == 2 && (parts[0] == "shop" || parts[0] == "shop_test")) {
        if (parts[1] == "data.json")
            return Answer{Json::Write(server.content.Shop())};
        if (parts[1] == "rustore")
            return TakeRuStorePayment(server, call);
        return parts[1] == "buy" ? BuyInShop(server, call) : ShopPage(server, call);
    }
    if (call.path.endsWith("account/subscriptions"))
        return SubscriptionsPage(server, call);
    if (parts[0] == "payments")
        return Payment(server, call, parts.mid(1).join('/'));
    return std::nullopt;
}

} // namespace Code::Devserver
