#include "server/Connect.h"

#include "platform/HttpRequest.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"

namespace Code {

namespace {

constexpr int MAX_CONNECTION_ATTEMPTS = 5;
constexpr Seconds MAX_REQUEST_TIMEOUT = 5s;
constexpr Seconds DELAY_BETWEEN_RETRIES = 0.5s;
constexpr Seconds SWITCH_TIMEOUT = 2s;
constexpr Seconds MostForTheCdn = 3s; // most of what the player has seen before lies on the device

Task<bool> Ping(QString url, Seconds timeout, std::stop_token stop)
{
    co_return (co_await Send({.Url = url, .Method = "HEAD", .Timeout = timeout}, stop)).IsSuccess();
}

// Which of the addresses the URL begins with; empty if none.
QString BaseOf(const QString& url, const std::vector<QString>& known)
{
    QString longest;
    for (const auto& base : known)
        if (url.startsWith(base) && base.size() > longest.size())
            longest = base;
    return longest;
}

} // namespace

Task<QString> GetBestUrl(std::vector<QString> urls, Seconds timeout)
{
    std::stop_source race;
    TaskSource<QString> first;
    std::vector<Task<bool>> pings;
    auto left = std::make_shared<size_t>(urls.size());
    for (const auto& url : urls)
        pings.push_back(Ping(url, timeout, race.get_token()));
    for (size_t i = 0; i < urls.size(); ++i)
        pings[i].WhenDone([=, url = urls[i], ping = pings[i]] {
            if (!ping.IsFailed() && ping.Result())
                first.Finish(url);
            else if (--*left == 0)
                first.Finish(QString());
        });
    if (urls.empty())
        first.Finish(QString());
    const auto winner = co_await first.GetTask();
    race.request_stop();
    co_return winner;
}

Task<QString> Connect::ResolveUrl(std::vector<QString> urls, QString label)
{
    Seconds timeout = 1s;
    for (int attempt = 0; attempt < MAX_CONNECTION_ATTEMPTS; ++attempt) {
        if (attempt > 0)
            co_await Delay(DELAY_BETWEEN_RETRIES);
        const auto best = co_await GetBestUrl(urls, timeout);
        if (!best.isEmpty()) {
            Log::Info(QString("Current %1 is: %2. attempt %3").arg(label, best).arg(attempt));
            co_return best;
        }
        Log::Info(QString("None of the %1 are responding! Retry in 500 ms.").arg(label));
        timeout = std::min(timeout + 1s, MAX_REQUEST_TIMEOUT);
    }
    Log::Error("Could not determine the best " + label + "!");
    co_return QString();
}

Task<> Connect::Initialize(UrlType urlType)
{
    Forget(Ping(_addresses.Main, 1s, {})); // the first request of a run leaves later, the race shall be fair
    _cdnUrlType = urlType;
    const auto server = ResolveUrl(_addresses.Backend(), "server");
    const auto cdn =
        urlType == UrlType::Mirror ? Finished(_addresses.Main + "ftp/") : ResolveUrl(_addresses.Cdn, "CDN");
    _backendAllowedServer = co_await server;
    co_await SettledWithin(MostForTheCdn, cdn);
    const auto first = _addresses.Cdn.empty() ? QString() : _addresses.Cdn.front();
    _cdnAllowed = cdn.IsDone() && !cdn.Result().isEmpty() ? cdn.Result() : first;
    _isConnected = IsBackendAllowed();
}

Task<QString> Connect::PingAndModifyBackendUrl(QString url)
{
    const auto before = _backendAllowedServer;
    const auto moved = co_await Change(std::move(url), _addresses.Backend(), _backendAllowedServer, "server link");
    if (before != _backendAllowedServer)
        _left.push_back(before.isEmpty() ? _addresses.Main : before);
    std::erase(_left, _backendAllowedServer);
    co_return moved;
}

QString Connect::FollowBackendUrl(const QString& url) const
{
    const auto base = BaseOf(url, _left);
    return base.isEmpty() ? url : _backendAllowedServer + url.mid(base.size());
}

Task<QString> Connect::PingCheckAndChangeCdnLink(QString url)
{
    if (_cdnUrlType == UrlType::Mirror)
        return Finished(std::move(url));
    return Change(std::move(url), _addresses.Cdn, _cdnAllowed, "cdn link");
}

// A URL may still begin with an address that another request has left already.
Task<QString> Connect::Change(QString url, std::vector<QString> known, QString& allowed, QString label)
{
    const auto base = BaseOf(url, known);
    const auto winner = base.isEmpty() ? QString() : co_await GetBestUrl(known, SWITCH_TIMEOUT);
    if (winner.isEmpty())
        co_return url;
    if (std::exchange(allowed, winner) != winner)
        Log::Info(QString("The %1 has been changed. New %1 is: %2.").arg(label, winner));
    co_return winner + url.mid(base.size());
}

bool Connect::IsBackendUrl(const QString& url) const
{
    return !BaseOf(url, _addresses.Backend()).isEmpty();
}

QString Connect::GetProxyParam() const
{
    if (!IsBackendAllowed())
        return "false";
    const std::pair<QString, const char*> names[] = {
        {_addresses.Proxy, "website"}, {_addresses.Mirror1, "mirror1"}, {_addresses.Mirror2, "mirror2"}};
    const auto found = std::ranges::find(names, _backendAllowedServer, &std::pair<QString, const char*>::first);
    return found == std::end(names) ? "false" : found->second;
}

} // namespace Code
