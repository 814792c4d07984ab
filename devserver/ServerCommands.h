#pragma once

#include "devserver/Backend.h"
#include "devserver/GameServer.h"

namespace Code::Devserver {

// What GameServer::Control understands.
class ServerCommands
{
public:
    ServerCommands(GameServer& server, Backend& backend) : server(server), backend(backend) {}

    QString Run(const QString& line);

    // What the commands act on.
    GameServer& server;
    Backend& backend;
    Player& Current() const;
    // Empty: whoever logged in last.
    void Choose(const QString& player) { _chosen = player; }

private:
    Player* FindCurrent() const;

    QString _chosen;
};

} // namespace Code::Devserver
