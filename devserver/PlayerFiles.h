#pragma once

#include "devserver/Player.h"

namespace Code::Devserver {

// The players, each in a file of its own; without a folder only in memory.
class PlayerFiles
{
public:
    explicit PlayerFiles(const QString& folder);

    Player& Add(const QString& deviceId);
    Player* ByDevice(const QString& deviceId);
    Player* ById(const QString& userId);
    // Whoever it was for: an order is credited once.
    bool HaveTransaction(const QString& id) const;
    // Writes the player's file if anything in it has changed.
    void Save(const Player& player);

private:
    struct Entry
    {
        Player player;
        QByteArray written;
    };
    QString FileOf(const Player& player) const;

    QString _folder;
    std::map<QString, Entry> _players;
    int _lastId = 1000;
};

} // namespace Code::Devserver
