#pragma once

#include "platform/HttpRequest.h"
#include "platform/JsonValue.h"

namespace Code {

// Thrown by whoever reads an answer that would be the same each time.
struct LastingError : JsonError
{
    explicit LastingError(const JsonError& error) : JsonError(error) {}
};

// After so long a silence the player may hear of it, and another mirror is looked for.
constexpr Seconds LongSilence = 10s;

class KnownAnswer;

// Why a request is sent again.
struct WebFailure
{
    Seconds AskedAt;
    Seconds Silence{}; // so far, of a server that may still answer; none when the attempt has ended
    int Code = 0;
};

// How long an attempt may take, and how often which failure is tried again.
struct WebOptions
{
    Seconds ConnectTimeout = 10s; // until the first byte; grows by a step with each attempt that got none
    Seconds ConnectTimeoutStep = 1s;
    Seconds StallTimeout = 10s;
    int MaxAttempts = 3;             // for each kind of failure
    bool RetryNonIdempotent = false; // also repeat what may have taken effect
    // After so long a silence a question is asked again beside the first one, and again after as much more. 0: never.
    Seconds AskAgainAfter{};
    std::function<void(const QByteArray&)> Read{}; // throws for an answer that says nothing
    // Awaited before each further attempt.
    std::function<Task<>(WebFailure last, std::stop_token stop)> BeforeNext{};
    std::shared_ptr<KnownAnswer> Known{}; // of a question whose answer is large, and seldom changes
};

// Hands a good answer to `read`, which may run on a worker. If that throws, the answer has failed.
Task<HttpAnswer> TakeIn(HttpAnswer answer, std::function<void(const QByteArray&)> read, std::stop_token stop);

// Sends the request that `build` makes anew for each attempt. An attempt that didn't reach the server is always
// repeated; one that may have taken effect only if its method or the options allow it; a final answer never, nor one
// that would only come again. The answer is the last one; when it failed, its Error tells the whole story.
Task<HttpAnswer> SendWithRetry(std::function<HttpRequest()> build, WebOptions options, std::stop_token stop);

} // namespace Code
