/*
 * Downloads files and decides after each failure whether, when and where to ask again. Load is the
 * core of it: it waits while offline, sends the request through DownloadBesideSilence, counts the
 * failures and moves on to the address that the connection service names. What it gives up is
 * remembered by path with its exception, so that later requests fail at once for a while.
 * AskForNewer goes past all this with a single request.
 */
#include "content/AsyncResourceLoaderService.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "server/AnswerMeaning.h"
#include "server/IAppServerService.h"
#include "server/IConnect.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "server/WebRequest.h"

#include <QScopeGuard>
#include <QUrl>

namespace Code {

namespace {

// Whether the same request would fail again: the server refuses the file, or it is too large. A file that is too large
// would come almost whole each time, so after two attempts it isn't asked for any more in this run.
bool IsInVain(const HttpAnswer& answer)
{
    return IsFinal(MeaningOf(answer)) || answer.Outcome == HttpOutcome::DataError;
}

// A request that was sent in a tunnel is never answered. So when nothing comes for a while, the file is asked for again
// on a new connection. The first request goes on, as the server may only be slow. The one whose file begins to come
// first is kept, and the other is called off.
Task<FileAnswer> DownloadBesideSilence(HttpRequest request, qint64 mostBytes, RetryTurns& turns, std::stop_token stop)
{
    enum Which
    {
        None,
        First,
        Second
    };
    // Shared with the callbacks of both requests, which may still be called after this coroutine
    // has ended.
    const auto coming = std::make_shared<Which>(None);
    std::stop_source first, second;
    const auto end = qScopeGuard([&] { first.request_stop(), second.request_stop(); });
    const auto send = [&](Which which, std::stop_token life) {
        // The first request to begin sets the value, and the other one can't change it any more.
        request.Began = [=] { *coming = *coming == None ? which : *coming; };
        return Download(request, mostBytes, std::move(life));
    };
    const auto original = send(First, first.get_token());
    // From here on the settings are meant for the second request; the original has been sent with
    // its own.
    request.ConnectTimeout = LongSilence;
    request.IsSentOnce = true;
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    auto askedAt = now();
    // The original has this long to itself. If it is done or has begun to come by then, no second
    // request is sent.
    co_await SettledWithin(LongSilence, original, stop);
    while (*coming == None && !original.IsDone()) {
        std::stop_source waiting;
        // Calls off the wait for a turn when the round is left, also if the original got ahead of
        // it.
        const auto leave = qScopeGuard([&] { waiting.request_stop(); });
        const auto turn = turns.Next(askedAt, 0, waiting.get_token());
        co_await WaitUntil([&] { return *coming != None || original.IsDone() || turn.IsDone(); }, stop);
        if (!turn.IsDone())
            break;
        askedAt = now();
        const auto again = send(Second, second.get_token());
        const auto pause = DelayRealtime(LongSilence, second.get_token());
        // A refusal such as 404 counts as an answer, since the server was reached. A failure with
        // a code below 400 doesn't, and the race goes on.
        const auto isAnswered = [&] {
            return again.IsDone() && !again.IsFailed() && (again.Result().IsSuccess() || again.Result().Code >= 400);
        };
        // A second request that fails at once still waits out the pause; otherwise the loop would
        // send one after another.
        const auto isOver = [&] { return isAnswered() || (again.IsDone() && pause.IsDone()); };
        co_await WaitUntil([&] { return *coming != None || original.IsDone() || isOver(); }, stop);
        if (*coming == Second || isAnswered()) {
            first.request_stop();
            co_return co_await Within(again, stop);
        }
    }
    // The original has begun or is done, so its result counts, even if it is a failure.
    second.request_stop();
    co_return co_await Within(original, stop);
}

} // namespace

void AsyncResourceLoaderService::Construct(INetworkWarningManager& netWarningManager, INetworkService& networkService,
    IAppServerService& appServerService, IConnect& connect)
{
    _netWarningManager = &netWarningManager;
    _networkService = &networkService;
    _appServerService = &appServerService;
    _connect = &connect;
}

QString AsyncResourceLoaderService::GetUrl(const QString& src) const
{
    if (src.isEmpty()) {
        Log::Error("Invalid URL: " + src);
        return {};
    }
    // "a/b.png" and "/a/b.png" lead to the same address.
    return _appServerService->GetAdminPanelUrl() + (src.startsWith('/') ? "" : "/") + src;
}

Task<LoadedFile> AsyncResourceLoaderService::Load(
    QString url, std::stop_token stop, bool isWait, bool isLoop, qint64 mostBytes, bool isTold)
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    const auto path = QUrl(url).path(); // the same at each mirror
    // Applies just to requests with `isLoop`; a single attempt is made even for a file that was
    // given up. An entry whose time has passed is ignored.
    if (const auto failed = _givenUp.find(path); isLoop && failed != _givenUp.end() && now() < failed->second.Until)
        std::rethrow_exception(failed->second.Why);
    auto outcome = RequestProcessStatus::Cancelled;
    // Runs at each way out, exceptions included. Until an answer has come the outcome stays
    // Cancelled, which is what a stopped request reports.
    const auto end = qScopeGuard([&] {
        if (isTold)
            _netWarningManager->HideWarning(url, outcome);
    });
    for (int failures = 0, failuresForGood = 0;;) {
        const bool isOnline = _networkService->IsOnlineMode();
        if (isTold)
            _netWarningManager->ToggleState(!isOnline);
        // Being offline isn't a failure: a loop looks again each second without using up attempts,
        // and a single try ends with a null result.
        if (!isOnline) {
            co_await Delay(1s, stop);
            if (isLoop)
                continue;
            co_return {};
        }

        Log::Info("REMOTE RESOURCE DOWNLOAD START: " + url);
        const auto askedAt = now();
        // Short at first, so that a lost request holds nobody up for long; longer after each failure, for a very slow
        // network.
        const Seconds longest(REQUEST_TIMEOUT), patience = std::min(longest, FirstTimeout * (failures + 1));
        // With 15 seconds at first, the five attempts wait 15, 30, 45, 60 and 60 seconds to
        // connect, as `longest` caps the last one at 60 instead of 75.
        const auto file = co_await DownloadBesideSilence(
            {.Url = url, .IsDownload = true, .ConnectTimeout = patience, .StallTimeout = longest}, mostBytes,
            _connect->Turns, stop);
        const auto answer = OfServer(file);
        outcome = answer.IsSuccess() ? RequestProcessStatus::Completed : RequestProcessStatus::Error;
        if (answer.IsSuccess()) {
            _connect->Turns.Answered();
            // An empty file must not be null, because null bytes tell the caller that it couldn't
            // be had.
            co_return LoadedFile{answer.Body.isNull() ? QByteArray("") : answer.Body, file.Mark};
        }

        ++failures;
        Log::Error(QString("Failed to download resource. Url: %1 | Error: %2").arg(url, answer.Error));
        if (isTold && isLoop && !IsInVain(answer))
            _netWarningManager->ShowRequestErrorWidget(url, failures, answer.Code);
        failuresForGood += IsInVain(answer);
        // Two answers in vain end it even with other failures between them; without these it ends
        // at the fifth failure.
        if (isLoop && (failuresForGood == MaxRefusals || failures == MaxAttempts)) {
            Log::Error("Sending request stopped!");
            // A lasting failure stays given up until TryAllAgain is called. Otherwise a file in
            // vain rests for a minute, any other for ten seconds.
            const auto until = answer.IsLasting   ? Seconds::max()
                               : IsInVain(answer) ? now() + PauseAfterRefusal
                                                  : now() + PauseAfterGivingUp;
            const auto text = (url + ": " + answer.Error).toStdString();
            // A file that is too large gives a plain DownloadError with IsInVain set;
            // DownloadRefused is kept for a final answer of the server.
            const auto why = IsFinal(MeaningOf(answer))
                                 ? std::make_exception_ptr(DownloadRefused(text))
                                 : std::make_exception_ptr(DownloadError(text, IsInVain(answer)));
            _givenUp[path] = {until, why};
            std::rethrow_exception(why);
        }
        if (isWait)
            co_await _connect->Turns.Next(askedAt, failures, stop);
        if (!isLoop)
            co_return {};
        // The next attempt may go to another host. The path stays the same, so the entry in
        // _givenUp still fits.
        url = co_await Within(_connect->PingAndModifyBackendUrl(url), stop);
    }
}

Task<QByteArray> AsyncResourceLoaderService::LoadResourceAsync(
    QString url, std::stop_token stop, bool isWait, bool isLoop, qint64 mostBytes, bool isTold)
{
    co_return (co_await Load(url, stop, isWait, isLoop, mostBytes, isTold)).Bytes;
}

Task<QByteArray> AsyncResourceLoaderService::LoadResourceFromAdminPanelUrlAsync(
    QString src, std::stop_token stop, bool isWait, bool isLoop, qint64 mostBytes, bool isTold)
{
    const auto url = GetUrl(src);
    if (url.isEmpty())
        co_return {};
    co_return co_await LoadResourceAsync(url, stop, isWait, isLoop, mostBytes, isTold);
}

Task<LoadedFile> AsyncResourceLoaderService::LoadFileAsync(
    QString src, std::stop_token stop, bool isWait, qint64 mostBytes, bool isTold)
{
    const auto url = GetUrl(src);
    // With an empty `src` the task is finished at once and its bytes are null; nothing is sent.
    return url.isEmpty() ? Finished(LoadedFile()) : Load(url, stop, isWait, true, mostBytes, isTold);
}

Task<FileAnswer> AsyncResourceLoaderService::AskForNewer(
    QString src, QByteArray mark, qint64 mostBytes, std::stop_token stop)
{
    HttpRequest request{.Url = GetUrl(src),
        .IsDownload = true,
        .ConnectTimeout = FirstTimeout,
        .StallTimeout = Seconds(REQUEST_TIMEOUT)};
    // With the mark the server can answer 304 without a body if its version is the same. Without
    // one the whole file comes.
    if (!mark.isEmpty())
        request.Headers["If-None-Match"] = mark;
    return Download(std::move(request), mostBytes, std::move(stop));
}

} // namespace Code
