/*
 * Holds the choice of address for two servers, the backend and the content network, and lets
 * others read it or have URLs adapted to it. Construct must supply the addresses before Initialize
 * makes the first choice.
 */
#pragma once

#include "core/ServerAddresses.h"
#include "platform/Routine.h"
#include "server/IConnect.h"

namespace Code {

class Connect : public IConnect
{
public:
    void Construct(const ServerAddresses& addresses);

    Task<> Initialize(UrlType urlType, bool isContentAwaited) override;
    Task<QString> PingAndModifyBackendUrl(QString url) override { return Change(std::move(url), _server); }
    Task<QString> PingCheckAndChangeCdnLink(QString url) override;

    QString FollowBackendUrl(const QString& url) const override;
    QString BackendAllowedServer() const override { return _server.Allowed; }
    QString CdnAllowed() const override { return _cdn.Allowed; }
    bool IsConnected() const override { return _isConnected; }
    bool IsBackendUrl(const QString& url) const override;
    QString GetProxyParam() const override;

private:
    // One server with several addresses, of which the game has chosen one.
    struct Server
    {
        const char* Name;
        bool IsContent = false;
        std::vector<QString> Known{};
        // Empty for the backend until one of its addresses has answered.
        QString Allowed{};
        std::vector<QString> Left{}; // those that didn't answer any more
        // The latest search, running or done; requests that come meanwhile wait for the same one.
        std::optional<Task<>> Search{};
        // When that search began, not when it ended.
        Seconds SearchedAt{};
    };
    Task<bool> FindFirst(Server& server);
    Task<> FindUntilThere();
    Task<QString> Change(QString url, Server& server);
    Task<> LookForQuickest(Server& server);

    ServerAddresses _addresses;
    UrlType _cdnUrlType = UrlType::Direct;
    Server _server{"server"}, _cdn{.Name = "CDN", .IsContent = true};
    // Once true it stays so, even if later searches find nobody.
    bool _isConnected = false;
    Routine _life;
};

} // namespace Code
