#pragma once

#include "devserver/ContentFiles.h"
#include "devserver/PlayerFiles.h"
#include "devserver/ServerCall.h"
#include "platform/FrameLoop.h"

namespace Code::Devserver {

struct HttpCall
{
    QByteArray method;
    QString path; // without the host, its first slash and its query
    QUrlQuery query;
    QByteArray body;
    QByteArray authorization;
};

// What the server knows and does; nothing here knows of sockets.
class Backend
{
public:
    Backend(const QString& content, const QString& players) : content(content), players(players) {}

    Answer Handle(const HttpCall& call);

    qint64 Now() const; // milliseconds since 1970
    void MoveClock(Seconds by) { _moved += by; }

    // A new token for the player, who is from now on the one whom the control commands mean.
    Json::Value LogIn(Player& player, bool isKnown);
    Player* Current() const { return _current; }
    void Forget(Player& player);

    bool HasPremium(const Player& player) const { return player.premiumUntil > Now(); }
    // A chapter that is begun costs a cup.
    void TakeCoffee(Player& player) const;
    // Gives the cups that have come since it was last asked.
    void RefillCoffee(Player& player) const;

    ContentFiles content;
    PlayerFiles players;
    std::map<QString, QString> pageLogins; // the state a login page was opened with -> the account chosen there

private:
    Answer HandleBackend(const HttpCall& call, const QString& path);
    QByteArray ContentRecord(QString path, const QUrlQuery& query) const;
    Player& PlayerOf(const QByteArray& authorization);

    const qint64 _started = QDateTime::currentMSecsSinceEpoch();
    const Seconds _loopStarted = FrameLoop::Current().RealTime();
    Seconds _moved{};
    Player* _current = nullptr;
};

} // namespace Code::Devserver
