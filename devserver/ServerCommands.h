#pragma once

#include "devserver/Backend.h"
#include "devserver/GameServer.h"

namespace Code::Devserver {

// What GameServer::Control understands.
class ServerCommands
{
public:
    ServerCommands(GameServer& server, Backend& backend) : _server(server), _backend(backend) {}

    QString Run(const QString& line);

private:
    struct Command
    {
        const char* word;
        QString usage;
        QString (ServerCommands::*run)(QStringList& words);
    };
    static const std::vector<Command>& Commands();

    QString Help(QStringList&);
    QString SwitchFault(QStringList& words);
    QString EndFaults(QStringList&);
    QString Stop(QStringList& words);
    QString Return(QStringList& words);
    QString SetLag(QStringList& words);
    QString MoveClock(QStringList& words);
    QString Choose(QStringList& words);
    QString ExpireTokens(QStringList&);
    QString SetBalance(QStringList& words);
    QString SetPrice(QStringList& words);
    QString GrantPremium(QStringList& words);
    QString MakeOffer(QStringList& words);
    QString SwitchOffers(QStringList& words);
    QString SwitchLanguages(QStringList& words);
    QString SetNewbieTime(QStringList& words);
    QString AddLetter(QStringList& words);
    QString StartRush(QStringList& words);
    QString SetPromoCode(QStringList& words);
    QString SetNextReceipt(QStringList& words);
    QString SetRuStoreDelay(QStringList& words);
    QString SetPrizes(QStringList& words);
    QString SetTurns(QStringList& words);
    QString GiveOutfit(QStringList& words);
    QString SetSale(QStringList& words);
    QString UseFreeOutfit(QStringList&);

    // So many seconds from now.
    Moment NextMoment(QStringList& words) const;
    Player* FindCurrent() const;
    Player& Current() const;

    GameServer& _server;
    Backend& _backend;
    QString _chosen;
};

} // namespace Code::Devserver
