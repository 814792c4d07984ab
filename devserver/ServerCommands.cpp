#include "devserver/ServerCommands.h"

#include "devserver/Goods.h"
#include "devserver/Offers.h"

namespace Code::Devserver {

namespace {

QString Next(QStringList& words, const char* what)
{
    if (words.isEmpty())
        throw Refusal(400, QString("%1 is missing").arg(what));
    return words.takeFirst();
}

template <class T>
T NextNumber(QStringList& words, const char* what)
{
    const auto word = Next(words, what);
    bool isNumber = false;
    const T number = std::is_same_v<T, int> ? T(word.toInt(&isNumber)) : T(word.toDouble(&isNumber));
    if (!isNumber)
        throw Refusal(400, QString("%1 has to be a number, but it is \"%2\"").arg(what, word));
    return number;
}

int NextAddress(QStringList& words)
{
    const int address = NextNumber<int>(words, "the address");
    if (address < 0 || address >= GameServer::Addresses)
        throw Refusal(400, QString("there is no address %1").arg(address));
    return address;
}

// Faults by their names; the rest of them is a status.
const OrderedMap<QString, Fault> Faults = {
    {"badjson", {.kind = Fault::Kind::BadJson}},
    {"silence", {.kind = Fault::Kind::Silence}},
    {"slow", {.kind = Fault::Kind::Slow}},
    {"late", {.kind = Fault::Kind::Late}},
    {"half", {.kind = Fault::Kind::Half}},
    {"hangup", {.kind = Fault::Kind::HangUp}},
    {"{}", {.kind = Fault::Kind::Says, .says = "{}"}},
    {"[]", {.kind = Fault::Kind::Says, .says = "[]"}},
    {"null", {.kind = Fault::Kind::Says, .says = "null"}},
    {"nothing", {.kind = Fault::Kind::Says}},
    {"page", {.kind = Fault::Kind::Page}},
    {"cut", {.kind = Fault::Kind::Cut}},
    {"types", {.kind = Fault::Kind::Types}},
};

// What a purchase is answered.
const OrderedMap<QString, QString> Receipts = {{"unknown", "not data"}, {"refused", "action is not available"},
    {"repeated", "purchase already exists"}, {"error", "error"}};

// Besides currencies, which have an amount.
const QStringList Prizes{"outfit", "choice", "unknown", "empty"};

template <class Table>
QString NamesIn(const Table& table)
{
    QStringList names;
    for (const auto& [name, meaning] : table)
        names += name;
    return names.join('|');
}

int& CurrencyIn(Balance& balance, const QString& name)
{
    if (name == "coffee")
        return balance.coffee;
    if (name == "donuts")
        return balance.donuts;
    if (name == "stars")
        return balance.stars;
    throw Refusal(400, "there is no currency \"" + name + "\"");
}

} // namespace

const std::vector<ServerCommands::Command>& ServerCommands::Commands()
{
    static const std::vector<Command> commands = {
        {"help", "", &ServerCommands::Help},
        {"fault",
            "PATH STATUS|" + NamesIn(Faults) +
                " [times N, 0: for ever] [every N] [each N: the first of each address] [lasts SECONDS]",
            &ServerCommands::SwitchFault},
        {"faults", "off", &ServerCommands::EndFaults},
        {"stop", "[ADDRESS]   0 is the main one; without a number all", &ServerCommands::Stop},
        {"return", "[ADDRESS]", &ServerCommands::Return},
        {"lag", "SECONDS   from a save until those who ask are told of it", &ServerCommands::SetLag},
        {"clock", "SECONDS   moves it, also that of a game in the same program", &ServerCommands::MoveClock},
        {"player", "ID   whom the following commands mean; \"last\": who logged in last", &ServerCommands::Choose},
        {"expire", "  the player's tokens", &ServerCommands::ExpireTokens},
        {"balance", "[coffee|donuts|stars AMOUNT]   without a currency it tells all", &ServerCommands::SetBalance},
        {"price", "TYPE ID AMOUNT   of what a debit of that type buys; the game still shows the old one",
            &ServerCommands::SetPrice},
        {"premium", "SECONDS   a subscription; 0 ends it", &ServerCommands::GrantPremium},
        {"offer", "1..5 SECONDS [STORY]", &ServerCommands::MakeOffer},
        {"offers", "on|off   whether they come by themselves; also the pack of those who register from now on",
            &ServerCommands::SwitchOffers},
        {"newbie", "SECONDS   until the newcomer's pack is over", &ServerCommands::SetNewbieTime},
        {"letter", "NUMBER   sends a letter of the content, with its gifts", &ServerCommands::AddLetter},
        {"rush", "SECONDS [premium]   for everybody, or for subscribers", &ServerCommands::StartRush},
        {"code", "CODE [PROMO_EXPIRED...] [coffee|donuts|stars AMOUNT]...; \"code off\" switches them off",
            &ServerCommands::SetPromoCode},
        {"receipt", NamesIn(Receipts) + "   what the next purchase is answered", &ServerCommands::SetNextReceipt},
        {"rustore", "SECONDS   from a payment there until it is credited", &ServerCommands::SetRuStoreDelay},
        {"prize", Prizes.join('|') + "|coffee AMOUNT|donuts AMOUNT|stars AMOUNT...   the next turns of the wheel",
            &ServerCommands::SetPrizes},
        {"turns", "NUMBER   how often the player has turned the wheel", &ServerCommands::SetTurns},
        {"outfit", "ID   gives it to the player", &ServerCommands::GiveOutfit},
        {"sale", "ID off|on   takes an entry out of the outfit shop, and puts it back", &ServerCommands::SetSale},
        {"languages", "on|off   whether the content tells in which one it answers", &ServerCommands::SwitchLanguages},
        {"freeoutfit", "used   as if the subscriber had taken it on another device", &ServerCommands::UseFreeOutfit},
    };
    return commands;
}

QString ServerCommands::Run(const QString& line)
{
    auto words = line.simplified().split(' ');
    const auto word = words.takeFirst();
    const auto command = std::ranges::find(Commands(), word, &Command::word);
    if (command == Commands().end())
        throw Refusal(400, QString("there is no command \"%1\", only:\n%2").arg(word, Help(words)));
    const auto answer = (this->*command->run)(words);
    if (const auto* const player = FindCurrent())
        _backend.players.Save(*player);
    return answer.isEmpty() ? "ok" : answer;
}

QString ServerCommands::Help(QStringList&)
{
    QStringList lines;
    for (const auto& command : Commands())
        lines += QString("%1 %2").arg(command.word, command.usage);
    return lines.join('\n');
}

QString ServerCommands::SwitchFault(QStringList& words)
{
    const auto path = Next(words, "the path"), kind = Next(words, "the kind of fault");
    const auto known = Faults.find(kind);
    auto fault = known == Faults.end() ? Fault{.status = kind.toInt()} : known->second;
    if (fault.status < 100 || fault.status > 599)
        throw Refusal(400, "there is no fault \"" + kind + "\"");
    fault.path = path;
    while (!words.isEmpty()) {
        const auto option = words.takeFirst();
        const auto value = NextNumber<double>(words, qUtf8Printable(option));
        if (option == "times")
            fault.times = int(value);
        else if (option == "every")
            fault.every = int(value);
        else if (option == "each")
            fault.each = int(value);
        else if (option == "lasts")
            fault.lasts = Seconds(value);
        else
            throw Refusal(400, "there is no option \"" + option + "\"");
    }
    _server.Fail(fault);
    return {};
}

QString ServerCommands::EndFaults(QStringList&)
{
    _server.EndFaults();
    return {};
}

QString ServerCommands::Stop(QStringList& words)
{
    words.isEmpty() ? _server.Stop() : _server.Stop(NextAddress(words));
    return {};
}

QString ServerCommands::Return(QStringList& words)
{
    words.isEmpty() ? _server.Return() : _server.Return(NextAddress(words));
    return {};
}

QString ServerCommands::SetLag(QStringList& words)
{
    _backend.lag = Seconds(NextNumber<double>(words, "the time"));
    return {};
}

QString ServerCommands::MoveClock(QStringList& words)
{
    FrameLoop::Current().MoveClock(Seconds(NextNumber<double>(words, "the time")));
    return {};
}

QString ServerCommands::Choose(QStringList& words)
{
    const auto id = Next(words, "the player's id");
    if (id != "last" && !_backend.players.ById(id))
        throw Refusal(400, "there is no player " + id);
    _chosen = id == "last" ? "" : id;
    return Current().userId;
}

QString ServerCommands::ExpireTokens(QStringList&)
{
    auto& player = Current();
    player.expired = player.logins;
    return {};
}

QString ServerCommands::SetBalance(QStringList& words)
{
    if (words.isEmpty())
        return Json::Write(Current().balance);
    const auto currency = Next(words, "the currency");
    const int amount = NextNumber<int>(words, "the amount");
    CurrencyIn(Current().balance, currency) = amount;
    return {};
}

QString ServerCommands::SetPrice(QStringList& words)
{
    const int type = NextNumber<int>(words, "the type"), id = NextNumber<int>(words, "the id");
    _backend.prices[{type, id}] = NextNumber<int>(words, "the amount");
    return {};
}

QString ServerCommands::GrantPremium(QStringList& words)
{
    Subscribe(_backend, Current(), "premium_30", Seconds(NextNumber<double>(words, "the time")));
    return {};
}

Moment ServerCommands::NextMoment(QStringList& words) const
{
    return _backend.Now() + Moment(Seconds(NextNumber<double>(words, "the time")) / 1ms);
}

QString ServerCommands::StartRush(QStringList& words)
{
    const auto until = NextMoment(words);
    (words.value(0) == "premium" ? _backend.premiumRushUntil : _backend.rushUntil) = until;
    return {};
}

QString ServerCommands::AddLetter(QStringList& words)
{
    const int id = NextNumber<int>(words, "the letter's number");
    const auto letter = _backend.content.Read(QString("GameMail/%1").arg(id));
    if (!letter.IsObject())
        throw Refusal(400, QString("there is no letter %1").arg(id));
    auto& player = Current();
    std::erase_if(player.mail, [&](const Letter& old) { return old.id == id; });
    player.mail.push_back({id, 1, DateOf(_backend.Now())});
    player.balance += {letter["reward_coffee"].Int(), letter["reward_donuts"].Int(), 0};
    return {};
}

QString ServerCommands::SetPromoCode(QStringList& words)
{
    const auto code = Next(words, "the code").toUpper();
    if (code == "ON" || code == "OFF") {
        _backend.hasPromoCodes = code == "ON";
        return {};
    }
    auto& set = _backend.promoCodes[code];
    set = {};
    if (words.value(0).startsWith("PROMO_"))
        set.refusal = words.takeFirst();
    while (!words.isEmpty()) {
        auto& amount = CurrencyIn(set.gift, words.takeFirst());
        amount = NextNumber<int>(words, "the amount");
    }
    return {};
}

QString ServerCommands::MakeOffer(QStringList& words)
{
    const int id = NextNumber<int>(words, "the offer's number");
    const auto until = NextMoment(words);
    Devserver::MakeOffer(
        Current(), {id, until, words.isEmpty() ? std::nullopt : std::optional(NextNumber<int>(words, "the story"))});
    return {};
}

QString ServerCommands::SwitchOffers(QStringList& words)
{
    _backend.makesOffers = Next(words, "on or off") == "on";
    return {};
}

QString ServerCommands::SwitchLanguages(QStringList& words)
{
    _backend.namesLanguages = Next(words, "on or off") == "on";
    return {};
}

QString ServerCommands::SetNewbieTime(QStringList& words)
{
    Current().newbieUntil = NextMoment(words);
    return {};
}

QString ServerCommands::SetNextReceipt(QStringList& words)
{
    const auto word = Next(words, "the answer");
    const auto answer = Receipts.find(word);
    if (answer == Receipts.end())
        throw Refusal(400, "no receipt is answered with \"" + word + "\"");
    _backend.nextReceipt = answer->second;
    return {};
}

QString ServerCommands::SetRuStoreDelay(QStringList& words)
{
    _backend.ruStoreDelay = Seconds(NextNumber<double>(words, "the time"));
    return {};
}

QString ServerCommands::SetPrizes(QStringList& words)
{
    std::deque<WheelPrize> prizes;
    do {
        auto& [kind, won] = prizes.emplace_back(Next(words, "the prize"));
        if (Prizes.contains(kind))
            continue;
        auto& amount = CurrencyIn(won, kind);
        amount = NextNumber<int>(words, "the amount");
    } while (!words.isEmpty());
    _backend.nextPrizes = std::move(prizes);
    return {};
}

QString ServerCommands::SetTurns(QStringList& words)
{
    Current().wheel.points = NextNumber<int>(words, "the number");
    return {};
}

QString ServerCommands::GiveOutfit(QStringList& words)
{
    Devserver::GiveOutfit(_backend, Current(), NextNumber<int>(words, "the outfit"));
    return {};
}

QString ServerCommands::SetSale(QStringList& words)
{
    const int id = NextNumber<int>(words, "the entry");
    if (Next(words, "on or off") == "on")
        _backend.offSale.erase(id);
    else
        _backend.offSale.insert(id);
    return {};
}

QString ServerCommands::UseFreeOutfit(QStringList&)
{
    Current().subscription.hasFreeOutfit = false;
    return {};
}

Player* ServerCommands::FindCurrent() const
{
    return _chosen.isEmpty() ? _backend.Current() : _backend.players.ById(_chosen);
}

Player& ServerCommands::Current() const
{
    if (auto* const player = FindCurrent())
        return *player;
    throw Refusal(400, "nobody has logged in yet");
}

} // namespace Code::Devserver
