/*
 * Follows what a job waits for and how servers answer, and writes to the job's log when the wait
 * drags on. Request events and Await change the list of awaited things, and each change starts the
 * pauses of Listen over. Hear sorts answers into troubles by server, which Tell describes. When
 * they all are lasting, it sets _inVain, which ends UntilInVain.
 */
#include "builder/common/SilenceWatch.h"

#include "builder/JobLog.h"
#include "server/AnswerMeaning.h"
#include "server/IRequestService.h"

#include <QUrl>

namespace Code {

namespace {

constexpr Seconds Moment = 1s; // another address may still answer

// Why the server can't answer; empty when it has answered, or was only silent.
QString Explain(const HttpAnswer& answer, HttpObstacle obstacle)
{
    switch (obstacle) {
    case HttpObstacle::NoSuchHost: return "нет такого адреса";
    case HttpObstacle::ExpiredCertificate: return "срок сертификата истёк";
    case HttpObstacle::UntrustedCertificate: return "сертификату нельзя верить";
    case HttpObstacle::None: break;
    }
    if (answer.Code >= 500)
        return QString("ошибка %1").arg(answer.Code);
    if (answer.IsSuccess() && !OfServer(answer).IsSuccess())
        return "отвечает чужая страница, может быть, в сеть нужно войти";
    // Other failures without a code give an empty reason, which Hear takes for silence.
    const bool isRefused = answer.Outcome == HttpOutcome::ConnectionError && answer.IsBeforeFirstByte;
    return isRefused && answer.Code == 0 ? "соединение не принято" : QString();
}

} // namespace

void SilenceWatch::Initialize()
{
    _begun = _requests->RequestAddedEvent.Subscribe([this](const QString& url) { Begin(url); });
    _ended = _requests->RequestCompletedEvent.Subscribe([this](const QString& url) { End(url); });
    _heard = HttpAnswers().Subscribe(
        [this](const QString& url, const HttpAnswer& answer, HttpObstacle obstacle) { Hear(url, answer, obstacle); });
}

void SilenceWatch::Hear(const QString& url, const HttpAnswer& answer, HttpObstacle obstacle)
{
    // Addresses that differ only in path and query count as one server.
    const auto server = QUrl(url).adjusted(QUrl::RemovePath | QUrl::RemoveQuery).toString();
    const auto why = Explain(answer, obstacle);
    // An error such as 404 counts as an answer, too: the server is there.
    if (why.isEmpty() && answer.Code != 0) {
        _known.insert(server);
        if (answer.Code / 100 == 3 && answer.Code != 304)
            return; // whoever it sends to has yet to answer
        _told = {};
        if (!std::exchange(_troubles, {}).empty())
            ListenAnew();
        return;
    }
    const auto now = FrameLoop::Current().RealTime();
    if (_troubles.empty())
        _troubledSince = now;
    // Must be asked before _troubles changes below.
    const bool wasKnown = !DescribeTroubles().isEmpty();
    // The name of a server that has answered before may not be found for a moment.
    const bool isPassing = obstacle == HttpObstacle::NoSuchHost && _known.contains(server);
    // A server that was only silent also gets an entry. It isn't lasting, so it keeps isInVain
    // false.
    if (!why.isEmpty() || !_troubles.contains(server)) // a silence after that tells nothing new
        _troubles[server] = {why, obstacle != HttpObstacle::None && !isPassing};
    const bool isInVain = std::ranges::all_of(_troubles, [](const auto& one) { return one.second.IsLasting; });
    // Looked at only when another failure comes in: with failures at 0, 6 and 12 seconds and no
    // answer between, the third sets _inVain.
    if (isInVain && now - _troubledSince >= Patience)
        _inVain = DescribeTroubles();
    // Only the first reason starts the pauses over. If each did, repeated failures could put the
    // message off again and again.
    if (!wasKnown && !why.isEmpty())
        ListenAnew();
}

void SilenceWatch::Begin(const QString& what)
{
    _awaited += what;
    ListenAnew();
}

void SilenceWatch::End(const QString& what)
{
    // Removes one entry, so what is awaited twice stays listed until both have ended.
    _awaited.removeOne(what);
    ListenAnew();
}

void SilenceWatch::ListenAnew()
{
    // Restarts even when nothing is awaited, to end the Listen that was running.
    const auto token = _listening.Restart();
    if (!_awaited.isEmpty())
        Forget(Listen(token));
}

// "нет такого адреса (https://a.example), ошибка 503 (https://b.example)"
QString SilenceWatch::DescribeTroubles() const
{
    std::map<QString, QStringList> servers; // by what is wrong with them
    for (const auto& [server, trouble] : _troubles)
        if (!trouble.Why.isEmpty())
            servers[trouble.Why] += server;
    QStringList told;
    for (const auto& [why, all] : servers)
        told += QString("%1 (%2)").arg(why, all.join(", "));
    return told.join(", ");
}

Task<> SilenceWatch::Listen(std::stop_token token)
{
    if (_told.isEmpty() && !DescribeTroubles().isEmpty()) {
        // Counts from the first trouble, not from this start: if listening begins anew 0.4 seconds
        // after it, 0.6 are left.
        co_await DelayRealtime(_troubledSince + Moment - FrameLoop::Current().RealTime(), token);
        Tell();
    }
    // Pauses of 10, 20 and 40 seconds give messages after 10, 30 and 70. Only the token ends this
    // loop.
    for (auto pause = Patience;; pause *= 2) {
        co_await DelayRealtime(pause, token);
        Tell();
    }
}

void SilenceWatch::Tell()
{
    _told = DescribeTroubles();
    // Relies on _awaited not being empty, which ListenAnew sees to before it starts Listen.
    const auto others = _awaited.size() - 1;
    _log->Tell((_told.isEmpty() ? "Сервер молчит" : "Сервер не отвечает: " + _told) + ". Жду: " + _awaited.front() +
               (others ? QString(" и ещё %1").arg(others) : QString()));
}

Task<> SilenceWatch::UntilInVain(Task<> job) const
{
    co_await WaitUntil([&] { return job.IsDone() || !_inVain.isEmpty(); }, {});
    // A job that is done by now counts, even if _inVain is set as well.
    if (!job.IsDone())
        throw std::runtime_error(("Сервер не ответит, пока это не исправить: " + _inVain).toStdString());
    job.Result();
}

} // namespace Code
