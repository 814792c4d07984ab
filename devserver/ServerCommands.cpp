#include "devserver/ServerCommands.h"

namespace Code::Devserver {

namespace {

QString Next(QStringList& words, const char* what)
{
    if (words.isEmpty())
        throw Refusal(400, QString("%1 is missing").arg(what));
    return words.takeFirst();
}

double NextNumber(QStringList& words, const char* what)
{
    const auto word = Next(words, what);
    bool isNumber = false;
    const double number = word.toDouble(&isNumber);
    if (!isNumber)
        throw Refusal(400, QString("%1 has to be a number, but it is \"%2\"").arg(what, word));
    return number;
}

} // namespace

const std::vector<ServerCommands::Command>& ServerCommands::Commands()
{
    static const std::vector<Command> commands = {
        {"help", "", &ServerCommands::Help},
        {"fault", "PATH STATUS|badjson|silence|slow|late|half|hangup [times N] [every N] [lasts SECONDS]",
            &ServerCommands::SwitchFault},
        {"faults", "off", &ServerCommands::EndFaults},
        {"stop", "[ADDRESS]   0 is the main one; without a number all", &ServerCommands::Stop},
        {"return", "[ADDRESS]", &ServerCommands::Return},
        {"clock", "SECONDS   moves it", &ServerCommands::MoveClock},
        {"player", "ID   whom the following commands mean; \"last\": who logged in last", &ServerCommands::Choose},
        {"expire", "  the player's tokens", &ServerCommands::ExpireTokens},
        {"balance", "coffee|donuts|stars AMOUNT", &ServerCommands::SetBalance},
        {"premium", "SECONDS   a subscription; 0 ends it", &ServerCommands::GrantPremium},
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
    static const std::map<QString, Fault::Kind> kinds = {
        {"badjson", Fault::Kind::BadJson},
        {"silence", Fault::Kind::Silence},
        {"slow", Fault::Kind::Slow},
        {"late", Fault::Kind::Late},
        {"half", Fault::Kind::Half},
        {"hangup", Fault::Kind::HangUp},
    };
    Fault fault;
    fault.path = Next(words, "the path");
    const auto kind = Next(words, "the kind of fault");
    if (const auto known = kinds.find(kind); known != kinds.end())
        fault.kind = known->second;
    else if (fault.status = kind.toInt(); fault.status < 100)
        throw Refusal(400, "there is no fault \"" + kind + "\"");
    while (!words.isEmpty()) {
        const auto option = words.takeFirst();
        const double value = NextNumber(words, qUtf8Printable(option));
        if (option == "times")
            fault.times = int(value);
        else if (option == "every")
            fault.every = int(value);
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
    words.isEmpty() ? _server.Stop() : _server.Stop(int(NextNumber(words, "the address")));
    return {};
}

QString ServerCommands::Return(QStringList& words)
{
    words.isEmpty() ? _server.Return() : _server.Return(int(NextNumber(words, "the address")));
    return {};
}

QString ServerCommands::MoveClock(QStringList& words)
{
    _server.MoveClock(Seconds(NextNumber(words, "the time")));
    return {};
}

QString ServerCommands::Choose(QStringList& words)
{
    _chosen = Next(words, "the player's id");
    if (_chosen == "last")
        _chosen.clear();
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
    const auto currency = Next(words, "the currency");
    const int amount = int(NextNumber(words, "the amount"));
    auto& balance = Current().balance;
    if (currency == "coffee")
        balance.coffee = amount;
    else if (currency == "donuts")
        balance.donuts = amount;
    else if (currency == "stars")
        balance.stars = amount;
    else
        throw Refusal(400, "there is no currency \"" + currency + "\"");
    return {};
}

QString ServerCommands::GrantPremium(QStringList& words)
{
    const Seconds lasts(NextNumber(words, "the time"));
    Current().premiumUntil = _backend.Now() + qint64(lasts / 1ms);
    return {};
}

Player& ServerCommands::Current() const
{
    auto* const player = _chosen.isEmpty() ? _backend.Current() : _backend.players.ById(_chosen);
    if (!player)
        throw Refusal(400, _chosen.isEmpty() ? "nobody has logged in yet" : "there is no player " + _chosen);
    return *player;
}

} // namespace Code::Devserver
