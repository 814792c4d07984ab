#pragma once

#include "core/ServerAddresses.h"
#include "platform/FrameLoop.h"
#include "server/IConnect.h"

namespace Code {

class Connect : public IConnect
{
public:
    void Construct(const ServerAddresses& addresses) { _addresses = addresses; }

    Task<> Initialize(UrlType urlType) override;
    Task<QString> PingAndModifyBackendUrl(QString url) override;
    Task<QString> PingCheckAndChangeCdnLink(QString url) override;

    QString FollowBackendUrl(const QString& url) const override;
    QString BackendAllowedServer() const override { return _backendAllowedServer; }
    QString CdnAllowed() const override { return _cdnAllowed; }
    bool IsConnected() const override { return _isConnected; }
    bool IsBackendUrl(const QString& url) const override;
    QString GetProxyParam() const override;

private:
    Task<QString> ResolveUrl(std::vector<QString> urls, QString label);
    Task<QString> Change(QString url, std::vector<QString> known, QString& allowed, QString label);

    ServerAddresses _addresses;
    UrlType _cdnUrlType = UrlType::Direct;
    QString _backendAllowedServer, _cdnAllowed;
    std::vector<QString> _left; // addresses of the server that didn't answer any more
    bool _isConnected = false;
};

// The first of the addresses to answer; empty when none does.
Task<QString> GetBestUrl(std::vector<QString> urls, Seconds timeout);

} // namespace Code
