#include "devserver/PlayerFiles.h"

#include "platform/Files.h"
#include "platform/Log.h"

#include <QDir>

namespace Code::Devserver {

static constexpr qint64 FirstSecond = 1'700'000'000;

PlayerFiles::PlayerFiles(const QString& folder) : _folder(folder)
{
    if (folder.isEmpty())
        return;
    if (!QDir().mkpath(folder))
        throw std::runtime_error("can't make the folder " + folder.toStdString());
    // Devices may still know players that were deleted here: nobody else gets their numbers.
    _lastId = int(QDateTime::currentSecsSinceEpoch() - FirstSecond);
    for (const auto& name : QDir(folder).entryList({"*.json"}, QDir::Files)) {
        const auto path = folder + '/' + name;
        const auto text = ReadFile(path);
        const auto id = name.chopped(5);
        _lastId = std::max(_lastId, id.toInt());
        try {
            auto player = Json::Read<Player>(text).value_or(Player());
            if (player.userId != id)
                throw JsonError("it isn't the file of player " + id.toStdString());
            _players[id] = {std::move(player), text};
        } catch (const JsonError& error) {
            Log::Error(QString("%1 is left out: %2").arg(path, error.what()));
        }
    }
}

Player& PlayerFiles::Add(const QString& deviceId)
{
    const auto id = QString::number(++_lastId);
    auto& player = _players[id].player;
    player.userId = id;
    player.deviceId = deviceId;
    return player;
}

Player* PlayerFiles::ByDevice(const QString& deviceId)
{
    const auto found =
        std::ranges::find_if(_players, [&](auto& entry) { return entry.second.player.deviceId == deviceId; });
    return found == _players.end() ? nullptr : &found->second.player;
}

Player* PlayerFiles::ById(const QString& userId)
{
    const auto found = _players.find(userId);
    return found == _players.end() ? nullptr : &found->second.player;
}

bool PlayerFiles::HaveTransaction(const QString& id) const
{
    return std::ranges::any_of(
        _players, [&](auto& entry) { return std::ranges::count(entry.second.player.transactions, id) > 0; });
}

void PlayerFiles::Save(const Player& player)
{
    if (_folder.isEmpty())
        return;
    auto& written = _players.at(player.userId).written;
    const auto text = Json::Write(player);
    if (text == written)
        return;
    WriteFile(FileOf(player), text);
    written = text;
}

QString PlayerFiles::FileOf(const Player& player) const
{
    return _folder + '/' + player.userId + ".json";
}

} // namespace Code::Devserver
