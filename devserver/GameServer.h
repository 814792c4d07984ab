#pragma once

#include "platform/FrameLoop.h"

#include <QByteArray>
#include <QString>

#include <memory>
#include <vector>

namespace Code {

// What a request gets in place of its answer. It goes away by itself when `times` is used up.
struct Fault
{
    QString path = {};       // requests whose address contains it
    QString kind = "status"; // what happens: devserver/Faults.cpp
    int status = 502;
    int times = 1; // 0: until EndFaults
    int every = 1; // only every nth of them
    int each = 0;  // only the first so many of each address; 0: all
    Seconds lasts = 5s;
};

// The game's server, for developers and tests: accounts, saves, money and content, on the caller's event loop and on
// ports of this machine only. Its clock is the frame loop's. Any number of them live side by side.
//
//     GameServer server;
//     server.Fail({.path = "user/save", .status = 403});
//     addresses.Use(server.Url(), server.Url(1));
class GameServer
{
public:
    struct Options
    {
        quint16 port = 0;     // the mirrors take the next ones; 0: any that are free
        QString players = {}; // the folder of their files; a temporary one by default
        QString content = {}; // the sample stories by default
        QString bundles = {}; // the folder of published bundles; none by default
    };
    GameServer();
    explicit GameServer(const Options& options);
    ~GameServer();

    // "http://127.0.0.1:8080/". 0 is the main address, 1 to 3 are others of the same server (proxy, two mirrors).
    static constexpr int Addresses = 4;
    QString Url(int address = 0) const;
    // Content delivery: Url(address) + "ftp/".
    QString ContentUrl(int address = 0) const;

    // Open also while the others are closed, for commands and the page that sends them.
    QString ControlUrl() const;

    // Closes an address with all its connections; nothing is lost, and it can be opened again.
    void Stop();
    void Stop(int address);
    void Return();
    void Return(int address);

    // Throws std::runtime_error for a kind that there isn't.
    void Fail(const Fault& fault);
    void EndFaults();
    bool HasFaults() const;

    struct Request
    {
        QByteArray method;
        QString path; // as sent, with its query: "apiv4/user/save"
        QByteArray body;
        int status = 0; // what it was answered; 0: a fault in its place
        QByteArray authorization{};
    };
    // All since the start, in the order of their coming.
    const std::vector<Request>& Requests() const;
    int CountRequests(const QString& path) const;

    // What tests with a stepped clock go by (tests/support/Await.h): requests that wait on purpose for their answer or
    // for the rest of it, also those that were given up waiting; and the bytes of all bodies so far.
    int Withheld() const;
    qint64 Written() const;

    // Everything else is said in one line, here, in a journey ("server balance donuts 30") or from a terminal
    // (curl -d "balance donuts 30" localhost:8084/control). "help" lists the commands. What concerns a player acts on
    // the one who logged in last, unless "player ID" chose another. Throws std::runtime_error for what it can't do.
    QString Control(const QString& command);

private:
    class Implementation;
    std::unique_ptr<Implementation> _implementation;
};

} // namespace Code
