/*
 * Sends a request until a good answer comes or another attempt is pointless. SendWithRetry builds
 * each attempt anew and sends it plainly or through SendBesideSilence, which puts a second request
 * beside a silent first one; a good answer then goes through TakeIn to be read. Failures are
 * counted by kind. BeforeNext is awaited between attempts and before a question beside a silent
 * one, so it must be set wherever either can happen.
 */
#include "server/WebRequest.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "server/AnswerMeaning.h"
#include "server/KnownAnswer.h"

#include <QScopeGuard>

namespace Code {

namespace {

constexpr int MostUnreadable = 4; // after so many answers that say nothing, another won't say more

// The values index names and failures in SendWithRetry, so their order must match the texts there.
enum FailureKind
{
    Connect,
    Stall,
    Transport
};

// The first byte is looked at before the outcome: a stall before it counts as Connect, not as
// Stall.
FailureKind KindOf(const HttpAnswer& answer)
{
    if (answer.IsBeforeFirstByte)
        return Connect;
    return answer.Outcome == HttpOutcome::Stalled ? Stall : Transport;
}

bool IsIdempotent(const QByteArray& method)
{
    return method == "GET" || method == "HEAD" || method == "PUT" || method == "DELETE";
}

// A Connect failure is repeated even for a POST. IsLasting rules out a repeat of either sort.
bool CanRetry(const HttpAnswer& answer, bool isRepeatable)
{
    return !answer.IsLasting && (KindOf(answer) == Connect || (isRepeatable && !IsFinal(MeaningOf(answer))));
}

// What was asked in a moment of silence is never answered, though the server may be well again soon. So it is asked
// again on a new connection, while a slow server may still answer the first one. What has begun to come is let come.
Task<HttpAnswer> SendBesideSilence(
    HttpRequest request, std::function<HttpRequest()> build, WebOptions options, std::stop_token stop)
{
    struct Progress
    {
        bool isFirstOver = false, comesToFirst = false, comesToSecond = false;
    };
    const TaskSource<HttpAnswer> answer;
    // The callbacks hold copies of this pointer, so they can still write to it after the coroutine
    // has ended.
    const auto progress = std::make_shared<Progress>();
    std::stop_source first, second;
    // Stops whatever is still out, whether the coroutine ends by an answer or by an exception.
    const auto end = qScopeGuard([&] { first.request_stop(), second.request_stop(); });
    const auto send = [&](HttpRequest one, std::stop_token life, bool Progress::* comes) {
        one.Began = [=] { (*progress).*comes = true; };
        const auto sending = KnownAnswer::Ask(options.Known, std::move(one), std::move(life));
        sending.WhenDone([=] {
            (*progress).*comes = false;
            if (sending.IsFailed())
                return;
            // A success or a code of 400 or more from either request ends the wait at once. Other
            // failures count only when nothing else is to be hoped for: if the first fails while
            // bytes come to the second, isLast is false and the second's own end decides. If only
            // the second fails, the first is still waited for.
            progress->isFirstOver |= comes == &Progress::comesToFirst;
            const bool isLast = progress->isFirstOver && !progress->comesToSecond;
            if (isLast || sending.Result().IsSuccess() || sending.Result().Code >= 400)
                answer.Finish(sending.Result());
        });
    };
    const auto result = answer.GetTask();
    const auto isHeardOf = [&] { return result.IsDone() || progress->comesToFirst || progress->comesToSecond; };
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    const auto begun = now();
    auto askedAt = begun;
    send(std::move(request), first.get_token(), &Progress::comesToFirst);
    while (true) {
        co_await SettledWithin(options.AskAgainAfter, result, stop);
        if (!isHeardOf()) {
            std::stop_source waiting;
            const auto leave = qScopeGuard([&] { waiting.request_stop(); });
            // Silence runs from the first question, AskedAt from the latest one. With
            // AskAgainAfter at 4 s and a BeforeNext that returns at once, the second turn gets a
            // Silence of about 8 s and an AskedAt of about 4 s after the start.
            const auto turn = options.BeforeNext({askedAt, now() - begun}, waiting.get_token());
            // Bytes for either request cut this wait short, and the guard above then stops
            // BeforeNext.
            co_await WaitUntil([&] { return isHeardOf() || turn.IsDone(); }, stop);
        }
        if (result.IsDone())
            co_return result.Result();
        // An answer has begun to come, so no further question is sent and the loop waits on for
        // its end.
        if (isHeardOf())
            continue;
        // Only the second request is ever replaced. The first stays out for as long as its own
        // timeouts let it.
        std::exchange(second, std::stop_source()).request_stop();
        auto next = build();
        next.ConnectTimeout = options.ConnectTimeout;
        next.StallTimeout = options.StallTimeout;
        next.IsSentOnce = true;
        askedAt = now();
        send(std::move(next), second.get_token(), &Progress::comesToSecond);
    }
}

} // namespace

// A body of more than 50,000 bytes is read on a worker, a smaller one in place, so `read` must be
// able to run on either thread. Only a JsonError becomes a failed answer; other exceptions go on
// to the caller.
Task<HttpAnswer> TakeIn(HttpAnswer answer, std::function<void(const QByteArray&)> read, std::stop_token stop)
{
    constexpr int large = 50'000;
    try {
        if (read && answer.Body.size() > large)
            co_await OnWorker([=] { read(answer.Body); }, stop);
        else if (read)
            read(answer.Body);
    } catch (const JsonError& error) {
        answer.Outcome = HttpOutcome::DataError;
        answer.Error = QString("the answer can't be read: ") + error.what();
        // CanRetry refuses a lasting error at once, while another unreadable answer may be asked
        // for again until MostUnreadable is reached.
        answer.IsLasting = dynamic_cast<const LastingError*>(&error);
    }
    co_return answer;
}

Task<HttpAnswer> SendWithRetry(std::function<HttpRequest()> build, WebOptions options, std::stop_token stop)
{
    constexpr const char* names[] = {"Connect", "Stall", "Transport"};
    int failures[] = {0, 0, 0}, unreadable = 0;
    for (int total = 1;; ++total) {
        auto request = build();
        request.ConnectTimeout = options.ConnectTimeout;
        request.StallTimeout = options.StallTimeout;
        const auto url = request.Url;
        const auto askedAt = FrameLoop::Current().RealTime();
        const bool isRepeatable = options.RetryNonIdempotent || IsIdempotent(request.Method);

        // A second question makes sense only if the first may stay silent that long: with a
        // ConnectTimeout of 10 s, an AskAgainAfter of 4 s qualifies and one of 12 s does not.
        const bool isAskedAgain =
            options.AskAgainAfter > 0s && !request.IsSentOnce && options.ConnectTimeout > options.AskAgainAfter;
        auto answer = co_await (isAskedAgain ? SendBesideSilence(std::move(request), build, options, stop)
                                             : KnownAnswer::Ask(options.Known, std::move(request), stop));
        const bool isSentElsewhere = answer.Code / 100 == 3;
        answer = OfServer(std::move(answer));
        if (answer.IsSuccess())
            answer = co_await TakeIn(std::move(answer), options.Read, stop);
        // Comes after TakeIn, so an answer that `read` has rejected is not kept.
        if (answer.IsSuccess() && options.Known)
            options.Known->Keep(answer);
        if (answer.IsSuccess())
            co_return answer;

        const auto kind = KindOf(answer);
        // Takes effect with the next attempt: by default 10 s, then 11 s, then 12 s.
        if (kind == Connect)
            options.ConnectTimeout += options.ConnectTimeoutStep;
        unreadable += answer.Outcome == HttpOutcome::DataError;
        // Each kind has its own limit. With MaxAttempts at 3, two failures of each of the three
        // kinds still go on, and the seventh failure ends it at the latest.
        const bool isEnough = ++failures[kind] >= options.MaxAttempts || unreadable == MostUnreadable;
        if (isEnough || !CanRetry(answer, isRepeatable)) {
            answer.Error =
                QString("[WebRequest] request %1 failed after %2 attempts (connect %3, stall %4, transport %5)\n%6")
                    .arg(url, QString::number(total), QString::number(failures[Connect]),
                        QString::number(failures[Stall]), QString::number(failures[Transport]), answer.Error);
            if (answer.Outcome == HttpOutcome::ProtocolError) // a part of a good answer could tell a token
                answer.Error += ' ' + QString::fromUtf8(answer.Body.left(500));
            co_return answer;
        }
        // A server that is named by an old address sends on from there each time, and nobody would hear why.
        Log::Write(isSentElsewhere && total == 1 ? LogLevel::Error : LogLevel::Warning,
            QString("%1 %2 %3/%4 (total %5, connectTimeout %6): %7")
                .arg(url, names[kind], QString::number(failures[kind]), QString::number(options.MaxAttempts),
                    QString::number(total), QString::number(options.ConnectTimeout.count()), answer.Error),
            Log::Where::current());
        co_await options.BeforeNext({.AskedAt = askedAt, .Code = answer.Code}, stop);
    }
}

} // namespace Code
