#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Task.h"
#include "server/RetryTurns.h"

namespace Code {

// Chooses among the addresses of the game's server and of its content network those that answer first.
class IConnect
{
public:
    virtual ~IConnect() = default;

    // When requests that the game's server hasn't answered are sent again.
    RetryTurns Turns;

    // Never fails: when no server answers, IsConnected stays false, and the search goes on until one does. Who needs
    // nothing of the content network at first doesn't wait for it, either.
    virtual Task<> Initialize(UrlType urlType, bool isContentAwaited = true) = 0;
    // These look for the quickest address again, remember it and return the given URL moved to it. All who ask
    // meanwhile share one search.
    virtual Task<QString> PingAndModifyBackendUrl(QString url) = 0;
    virtual Task<QString> PingCheckAndChangeCdnLink(QString url) = 0;
    // The URL, moved if the game has left the server's address with which it begins. Ask anew for each attempt.
    virtual QString FollowBackendUrl(const QString& url) const = 0;

    // Empty until chosen; with a slash at the end.
    virtual QString BackendAllowedServer() const = 0;
    virtual QString CdnAllowed() const = 0; // the first one while none answers
    virtual bool IsConnected() const = 0;   // to the server: the game can begin without its content network
    // One of the server's own addresses: the only ones that may see the player's token.
    virtual bool IsBackendUrl(const QString& url) const = 0;
    bool IsBackendAllowed() const { return !BackendAllowedServer().isEmpty(); }
    bool IsCdnAllowed() const { return !CdnAllowed().isEmpty(); }
    // What the login pages are told of the chosen mirror: "website", "mirror1", "mirror2" or "false".
    virtual QString GetProxyParam() const = 0;
};

} // namespace Code
