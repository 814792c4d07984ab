#include "devserver/ServerCommands.h"

#include "devserver/Faults.h"
#include "devserver/Goods.h"
#include "devserver/Offers.h"
#include "devserver/Years.h"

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

// What a purchase is answered.
const OrderedMap<QString, QString> Receipts = {{"unknown", "not data"}, {"refused", "action is not available"},
    {"repeated", "purchase already exists"}, {"error", "error"}};

// Besides currencies, which have an amount.
const QStringList Prizes{"outfit", "choice", "unknown", "empty"};

QString Joined(const auto& names)
{
    return QStringList(names.begin(), names.end()).join('|');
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

struct Command
{
    const char* word;
    QString usage;
    QString (*run)(ServerCommands& at, QStringList& words);
};
const std::vector<Command>& Commands();

QString Help(ServerCommands&, QStringList&)
{
    QStringList lines;
    for (const auto& command : Commands())
        lines += QString("%1 %2").arg(command.word, command.usage);
    return lines.join('\n');
}

QString TellContent(ServerCommands& at, QStringList&)
{
    return at.backend.content.Folder();
}

QString SwitchFault(ServerCommands& at, QStringList& words)
{
    Fault fault{.path = Next(words, "the path")};
    const auto kind = Next(words, "the kind of fault");
    if (const int status = kind.toInt(); status >= 100 && status <= 599)
        fault.status = status;
    else
        fault.kind = kind;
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
    at.server.Fail(fault);
    return {};
}

QString EndFaults(ServerCommands& at, QStringList&)
{
    at.server.EndFaults();
    return {};
}

QString Stop(ServerCommands& at, QStringList& words)
{
    words.isEmpty() ? at.server.Stop() : at.server.Stop(NextAddress(words));
    return {};
}

QString Return(ServerCommands& at, QStringList& words)
{
    words.isEmpty() ? at.server.Return() : at.server.Return(NextAddress(words));
    return {};
}

QString SetLag(ServerCommands& at, QStringList& words)
{
    at.backend.lag = Seconds(NextNumber<double>(words, "the time"));
    return {};
}

QString MoveClock(ServerCommands&, QStringList& words)
{
    FrameLoop::Current().MoveClock(Seconds(NextNumber<double>(words, "the time")));
    return {};
}

QString MoveDeviceClock(ServerCommands& at, QStringList& words)
{
    const Seconds ahead(NextNumber<double>(words, "the time"));
    FrameLoop::Current().MoveClock(ahead);
    at.backend.behind += ahead;
    return {};
}

QString Choose(ServerCommands& at, QStringList& words)
{
    const auto id = Next(words, "the player's id");
    if (id != "last" && !at.backend.players.ById(id))
        throw Refusal(400, "there is no player " + id);
    at.Choose(id == "last" ? "" : id);
    return at.Current().userId;
}

QString ExpireTokens(ServerCommands& at, QStringList&)
{
    auto& player = at.Current();
    player.expired = player.logins;
    return {};
}

QString SetBalance(ServerCommands& at, QStringList& words)
{
    if (words.isEmpty())
        return Json::Write(at.Current().balance);
    const auto currency = Next(words, "the currency");
    const int amount = NextNumber<int>(words, "the amount");
    CurrencyIn(at.Current().balance, currency) = amount;
    return {};
}

QString SetPrice(ServerCommands& at, QStringList& words)
{
    const int type = NextNumber<int>(words, "the type"), id = NextNumber<int>(words, "the id");
    at.backend.prices[{type, id}] = NextNumber<int>(words, "the amount");
    return {};
}

QString GrantPremium(ServerCommands& at, QStringList& words)
{
    Subscribe(at.backend, at.Current(), "premium_30", Seconds(NextNumber<double>(words, "the time")));
    return {};
}

// So many seconds from now.
Moment NextMoment(const ServerCommands& at, QStringList& words)
{
    return at.backend.Now() + Moment(Seconds(NextNumber<double>(words, "the time")) / 1ms);
}

QString StartRush(ServerCommands& at, QStringList& words)
{
    const auto until = NextMoment(at, words);
    (words.value(0) == "premium" ? at.backend.premiumRushUntil : at.backend.rushUntil) = until;
    return {};
}

QString AddLetter(ServerCommands& at, QStringList& words)
{
    const int id = NextNumber<int>(words, "the letter's number");
    const auto letter = at.backend.content.Read(QString("GameMail/%1").arg(id));
    if (!letter.IsObject())
        throw Refusal(400, QString("there is no letter %1").arg(id));
    auto& player = at.Current();
    std::erase_if(player.mail, [&](const Letter& old) { return old.id == id; });
    player.mail.push_back({id, 1, DateOf(at.backend.Now())});
    player.balance += {letter["reward_coffee"].Int(), letter["reward_donuts"].Int(), 0};
    return {};
}

QString BeginStories(ServerCommands& at, QStringList& words)
{
    AddSaves(at.backend, at.Current(), NextNumber<int>(words, "the number"));
    return {};
}

QString SendLetters(ServerCommands& at, QStringList& words)
{
    AddLetters(at.backend, at.Current(), NextNumber<int>(words, "the number"));
    return {};
}

QString SetPromoCode(ServerCommands& at, QStringList& words)
{
    const auto code = Next(words, "the code").toUpper();
    if (code == "ON" || code == "OFF") {
        at.backend.hasPromoCodes = code == "ON";
        return {};
    }
    auto& set = at.backend.promoCodes[code];
    set = {};
    if (words.value(0).startsWith("PROMO_"))
        set.refusal = words.takeFirst();
    while (!words.isEmpty()) {
        auto& amount = CurrencyIn(set.gift, words.takeFirst());
        amount = NextNumber<int>(words, "the amount");
    }
    return {};
}

QString MakeOffer(ServerCommands& at, QStringList& words)
{
    const int id = NextNumber<int>(words, "the offer's number");
    const auto until = NextMoment(at, words);
    const auto story = words.isEmpty() ? std::nullopt : std::optional(NextNumber<int>(words, "the story"));
    Devserver::MakeOffer(at.Current(), {id, until, story});
    return {};
}

QString SwitchOffers(ServerCommands& at, QStringList& words)
{
    at.backend.makesOffers = Next(words, "on or off") == "on";
    return {};
}

QString SwitchLanguages(ServerCommands& at, QStringList& words)
{
    at.backend.namesLanguages = Next(words, "on or off") == "on";
    return {};
}

QString SetNewbieTime(ServerCommands& at, QStringList& words)
{
    at.Current().newbieUntil = NextMoment(at, words);
    return {};
}

QString SetNextReceipt(ServerCommands& at, QStringList& words)
{
    const auto word = Next(words, "the answer");
    const auto answer = Receipts.find(word);
    if (answer == Receipts.end())
        throw Refusal(400, "no receipt is answered with \"" + word + "\"");
    at.backend.nextReceipt = answer->second;
    return {};
}

QString SetRuStoreDelay(ServerCommands& at, QStringList& words)
{
    at.backend.ruStoreDelay = Seconds(NextNumber<double>(words, "the time"));
    return {};
}

QString SetPrizes(ServerCommands& at, QStringList& words)
{
    std::deque<WheelPrize> prizes;
    do {
        auto& [kind, won] = prizes.emplace_back(Next(words, "the prize"));
        if (Prizes.contains(kind))
            continue;
        auto& amount = CurrencyIn(won, kind);
        amount = NextNumber<int>(words, "the amount");
    } while (!words.isEmpty());
    at.backend.nextPrizes = std::move(prizes);
    return {};
}

QString SetTurns(ServerCommands& at, QStringList& words)
{
    at.Current().wheel.points = NextNumber<int>(words, "the number");
    return {};
}

QString SetSpinPrice(ServerCommands& at, QStringList& words)
{
    const auto price = at.backend.spinPrices.find(NextNumber<int>(words, "the number of turns"));
    if (price == at.backend.spinPrices.end())
        throw Refusal(400, "the wheel is turned once or five times");
    price->second = NextNumber<int>(words, "the amount");
    return {};
}

QString GiveOutfit(ServerCommands& at, QStringList& words)
{
    Devserver::GiveOutfit(at.backend, at.Current(), NextNumber<int>(words, "the outfit"));
    return {};
}

QString SetSale(ServerCommands& at, QStringList& words)
{
    const int id = NextNumber<int>(words, "the entry");
    if (Next(words, "on or off") == "on")
        at.backend.offSale.erase(id);
    else
        at.backend.offSale.insert(id);
    return {};
}

QString UseFreeOutfit(ServerCommands& at, QStringList&)
{
    at.Current().subscription.hasFreeOutfit = false;
    return {};
}

const std::vector<Command>& Commands()
{
    static const std::vector<Command> commands = {
        {"help", "", Help},
        {"content", "  tells whose stories it serves: their folder", TellContent},
        {"fault",
            "PATH 100..599|" + Joined(FaultKinds | std::views::transform(&FaultKind::name)) +
                " [times N, 0: for ever] [every N] [each N: the first of each address] [lasts SECONDS]",
            SwitchFault},
        {"faults", "off", EndFaults},
        {"stop", "[ADDRESS]   0 is the main one; without a number all", Stop},
        {"return", "[ADDRESS]", Return},
        {"lag", "SECONDS   from a save until those who ask are told of it", SetLag},
        {"clock", "SECONDS   moves it, also that of a game in the same program", MoveClock},
        {"deviceclock", "SECONDS   moves only that of a game in the same program", MoveDeviceClock},
        {"player", "ID   whom the following commands mean; \"last\": who logged in last", Choose},
        {"expire", "  the player's tokens", ExpireTokens},
        {"balance", "[coffee|donuts|stars AMOUNT]   without a currency it tells all", SetBalance},
        {"price", "TYPE ID AMOUNT   of what a debit of that type buys; the game still shows the old one", SetPrice},
        {"premium", "SECONDS   a subscription; 0 ends it", GrantPremium},
        {"offer", "1..5 SECONDS [STORY]", MakeOffer},
        {"offers", "on|off   whether they come by themselves; also the pack of those who register from now on",
            SwitchOffers},
        {"newbie", "SECONDS   until the newcomer's pack is over", SetNewbieTime},
        {"letter", "NUMBER   sends a letter of the content, with its gifts", AddLetter},
        {"letters", "NUMBER   sends so many, one for each day back from today; most were read", SendLetters},
        {"begun", "NUMBER   gives the player so many more saves, as who has read for years leaves them", BeginStories},
        {"rush", "SECONDS [premium]   for everybody, or for subscribers", StartRush},
        {"code", "CODE [PROMO_EXPIRED...] [coffee|donuts|stars AMOUNT]...; \"code off\" switches them off",
            SetPromoCode},
        {"receipt", Joined(Receipts | std::views::keys) + "   what the next purchase is answered", SetNextReceipt},
        {"rustore", "SECONDS   from a payment there until it is credited", SetRuStoreDelay},
        {"prize", Prizes.join('|') + "|coffee AMOUNT|donuts AMOUNT|stars AMOUNT...   the next turns of the wheel",
            SetPrizes},
        {"turns", "NUMBER   how often the player has turned the wheel", SetTurns},
        {"spinprice", "1|5 DONUTS   what so many turns of the wheel cost", SetSpinPrice},
        {"outfit", "ID   gives it to the player", GiveOutfit},
        {"sale", "ID off|on   takes an entry out of the outfit shop, and puts it back", SetSale},
        {"languages", "on|off   whether the content tells in which one it answers", SwitchLanguages},
        {"freeoutfit", "used   as if the subscriber had taken it on another device", UseFreeOutfit},
    };
    return commands;
}

} // namespace

QString ServerCommands::Run(const QString& line)
{
    auto words = line.simplified().split(' ');
    const auto word = words.takeFirst();
    const auto command = std::ranges::find(Commands(), word, &Command::word);
    if (command == Commands().end())
        throw Refusal(400, QString("there is no command \"%1\", only:\n%2").arg(word, Help(*this, words)));
    const auto answer = command->run(*this, words);
    if (const auto* const player = FindCurrent())
        backend.players.Save(*player);
    return answer.isEmpty() ? "ok" : answer;
}

Player* ServerCommands::FindCurrent() const
{
    return _chosen.isEmpty() ? backend.Current() : backend.players.ById(_chosen);
}

Player& ServerCommands::Current() const
{
    if (auto* const player = FindCurrent())
        return *player;
    throw Refusal(400, "nobody has logged in yet");
}

} // namespace Code::Devserver
