/*
 * Finds out which of a server's addresses answers fastest by sending HEAD requests to all of them
 * at once, and moves URLs over to the winner. At start FindFirst makes up to three rounds for the
 * backend and, unless a mirror is in use, for the content; if the backend stays silent,
 * FindUntilThere goes on in the background. Later, Change gives a URL the address in use after a
 * search that simultaneous callers share. LookForQuickest notes the addresses given up, so that
 * FollowBackendUrl can correct old URLs without asking the network.
 */
#include "server/Connect.h"

#include "platform/HttpRequest.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "server/AnswerMeaning.h"

namespace Code {

namespace {

constexpr int MAX_CONNECTION_ATTEMPTS = 3; // before the player is told
constexpr Seconds DELAY_BETWEEN_RETRIES = 0.5s;
constexpr Seconds SWITCH_TIMEOUT = 2s;
constexpr Seconds BetweenSearches = 10s; // while nobody is answered
constexpr Seconds MostForTheCdn = 3s;    // most of what the player has seen before lies on the device

Task<HttpAnswer> Ping(QString url, Seconds timeout, std::stop_token stop)
{
    return Send({.Url = url, .Method = "HEAD", .Timeout = timeout}, stop);
}

// Content networks mostly refuse to show a folder, and give the files in it all the same.
bool IsThere(const HttpAnswer& answer, bool isContent)
{
    return answer.IsSuccess() || (isContent && MeaningOf(answer) == AnswerMeaning::Login);
}

// Which of the addresses the URL begins with; empty if none.
QString BaseOf(const QString& url, const std::vector<QString>& known)
{
    // The longest match has to win: with "host/" and "host/files/" known, "host/files/a" must lose
    // the second, or the callers would put "files/a" instead of "a" behind the new address.
    QString longest;
    for (const auto& base : known)
        if (url.startsWith(base) && base.size() > longest.size())
            longest = base;
    return longest;
}

// The first of the addresses to answer; without one `Failures` tells why.
struct Quickest
{
    QString Url{};
    QString Failures{};
};

Task<Quickest> FindQuickest(std::vector<QString> urls, bool areOfContent, Seconds timeout)
{
    std::stop_source race;
    TaskSource<Quickest> first;
    std::vector<Task<HttpAnswer>> pings;
    for (const auto& url : urls)
        pings.push_back(Ping(url, timeout, race.get_token()));
    // Losing pings end after the race is decided and this coroutine has returned, so their
    // callbacks hold copies and share this list instead of pointing into its frame.
    const auto failures = std::make_shared<QStringList>();
    for (size_t i = 0; i < urls.size(); ++i)
        pings[i].WhenDone([=, url = urls[i], ping = pings[i], count = int(urls.size())] {
            // A ping that failed outright becomes an empty answer, so that it is counted below.
            // Otherwise the count would stay short and the race would never end.
            const auto answer = ping.IsFailed() ? HttpAnswer() : ping.Result();
            if (IsThere(answer, areOfContent))
                return void(first.Finish(Quickest{url}));
            *failures << url + (answer.Code >= 400 ? QString(" answers %1").arg(answer.Code) : ": " + answer.Error);
            if (failures->size() == count)
                first.Finish(Quickest{{}, failures->join("; ")});
        });
    // With no addresses no callback would ever finish the race.
    if (urls.empty())
        first.Finish(Quickest());
    const auto winner = co_await first.GetTask();
    race.request_stop();
    co_return winner;
}

} // namespace

void Connect::Construct(const ServerAddresses& addresses)
{
    _addresses = addresses;
    _server.Known = addresses.Backend();
    _cdn.Known = addresses.Cdn;
}

Task<> Connect::Initialize(UrlType urlType, bool isContentAwaited)
{
    // The first request of a run takes longer: none of the addresses that race shall have to be that one.
    Forget(Ping(_addresses.Main, 1s, {}));
    _cdnUrlType = urlType;
    // A mirror's content lies under the main address and isn't searched for. Otherwise the first
    // known address serves until the race is decided, so CdnAllowed has an answer at once.
    _cdn.Allowed = urlType == UrlType::Mirror ? _addresses.Main + "ftp/"
                   : _cdn.Known.empty()       ? QString()
                                              : _cdn.Known.front();
    // Begun before the backend is awaited, so that both searches run side by side.
    const auto cdn = urlType == UrlType::Mirror ? Finished(true) : FindFirst(_cdn);
    _isConnected = co_await FindFirst(_server);
    if (!_isConnected)
        Forget(FindUntilThere());
    else if (isContentAwaited)
        co_await SettledWithin(MostForTheCdn, cdn);
}

Task<bool> Connect::FindFirst(Server& server)
{
    Quickest best;
    for (int attempt = 0; attempt < MAX_CONNECTION_ATTEMPTS; ++attempt) {
        if (attempt > 0)
            co_await Delay(DELAY_BETWEEN_RETRIES, _life.Token());
        // The patience grows by a second with each round. If nobody answers in time, that makes 1
        // + 0.5 + 2 + 0.5 + 3 = 7 seconds before giving up.
        best = co_await Within(FindQuickest(server.Known, server.IsContent, Seconds(attempt + 1)), _life.Token());
        if (!best.Url.isEmpty()) {
            Log::Info(QString("Current %1 is: %2. attempt %3").arg(server.Name, best.Url, QString::number(attempt)));
            server.Allowed = best.Url;
            co_return true;
        }
        Log::Info(QString("None of the %1 addresses are responding!").arg(server.Name));
    }
    Log::Error(QString("Could not determine the best %1! %2").arg(server.Name, best.Failures));
    co_return false;
}

Task<> Connect::FindUntilThere()
{
    constexpr Seconds shortPatience = 5s, longPatience = 10s; // a slow network answers, too
    // The count goes on from the three rounds that FindFirst has already lost; the first search
    // here has 5 seconds, each later one 10.
    for (int failures = MAX_CONNECTION_ATTEMPTS; !_isConnected; ++failures) {
        co_await Turns.Next(FrameLoop::Current().RealTime(), failures, _life.Token());
        const auto patience = failures == MAX_CONNECTION_ATTEMPTS ? shortPatience : longPatience;
        const auto best = co_await Within(FindQuickest(_server.Known, _server.IsContent, patience), _life.Token());
        _isConnected = !best.Url.isEmpty();
        if (_isConnected)
            _server.Allowed = best.Url;
    }
}

QString Connect::FollowBackendUrl(const QString& url) const
{
    // Only addresses that were given up are replaced: once "old/" has given way to "new/",
    // "old/user" becomes "new/user", while other URLs come back unchanged.
    const auto base = BaseOf(url, _server.Left);
    return base.isEmpty() ? url : _server.Allowed + url.mid(base.size());
}

Task<QString> Connect::PingCheckAndChangeCdnLink(QString url)
{
    return _cdnUrlType == UrlType::Mirror ? Finished(std::move(url)) : Change(std::move(url), _cdn);
}

// A URL may still begin with an address that another request has left already.
Task<QString> Connect::Change(QString url, Server& server)
{
    const auto base = BaseOf(url, server.Known);
    if (base.isEmpty())
        co_return url;
    // A finished search holds for ten seconds unless something was answered since it began. After
    // one begun at second 100, a request at 105 reuses its result and one at 110 searches again;
    // with an answer at 103, the one at 105 searches, too.
    const bool isOld = FrameLoop::Current().RealTime() - server.SearchedAt >= BetweenSearches ||
                       Turns.AnsweredAt() >= server.SearchedAt;
    if (!server.Search || (server.Search->IsDone() && isOld))
        server.Search = LookForQuickest(server);
    // A copy, because another caller may put a new search in its place while this one waits.
    const auto search = *server.Search;
    co_await search;
    // Used even if the search found nobody: the URL may still begin with an older address than the
    // one in use.
    co_return server.Allowed.isEmpty() ? url : server.Allowed + url.mid(base.size());
}

Task<> Connect::LookForQuickest(Server& server)
{
    server.SearchedAt = FrameLoop::Current().RealTime();
    const auto [winner, _] =
        co_await Within(FindQuickest(server.Known, server.IsContent, SWITCH_TIMEOUT), _life.Token());
    if (winner.isEmpty() || winner == server.Allowed)
        co_return;
    Log::Info(QString("The %1 has been changed. It is now: %2.").arg(server.Name, winner));
    // If none was chosen yet, the first known address counts as the one given up.
    server.Left.push_back(server.Allowed.isEmpty() ? server.Known.front() : server.Allowed);
    // The winner may have been given up earlier. Going from A to B and back to A leaves only B in
    // the list.
    std::erase(server.Left, winner);
    server.Allowed = winner;
}

bool Connect::IsBackendUrl(const QString& url) const
{
    return !BaseOf(url, _server.Known).isEmpty();
}

QString Connect::GetProxyParam() const
{
    if (!IsBackendAllowed())
        return "false";
    const std::pair<QString, const char*> names[] = {
        {_addresses.Proxy, "website"}, {_addresses.Mirror1, "mirror1"}, {_addresses.Mirror2, "mirror2"}};
    const auto found = std::ranges::find(names, _server.Allowed, &std::pair<QString, const char*>::first);
    // The main address isn't in the table, so it gives "false" just as having no address does.
    return found == std::end(names) ? "false" : found->second;
}

} // namespace Code
