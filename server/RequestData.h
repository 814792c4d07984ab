#pragma once

#include "platform/Json.h"
#include "server/AnswerMeaning.h"

#include <array>
#include <functional>
#include <optional>
#include <stop_token>

namespace Code {

enum class RequestType
{
    Get = 0,
    Post = 1
};
enum class RequestResponseDataType
{
    Text = 0,
    Bytes = 1
};
enum class RequestProcessStatus
{
    Created = 0,
    Running = 1,
    Completed = 2,
    Cancelled = 3,
    Error = 4,
    Unsent = 5 // nothing has left the device, so nothing has happened. Only for requests with FailedBefore
};

// One call to the server. By default it is repeated until it succeeds: what must happen once only (a purchase, a
// debit) clears IsResendAfterError.
//
//     auto debit = RequestData::Post(url, DebitDto{5});
//     debit.IsResendAfterError = false;
struct RequestData
{
    static constexpr int DEFAULT_TIMEOUT = 15;

    Code::RequestType RequestType = Code::RequestType::Get;
    QString Url{};
    Code::RequestResponseDataType RequestResponseDataType = Code::RequestResponseDataType::Text;
    QByteArray RawData{};          // the JSON body of a POST
    int Timeout = DEFAULT_TIMEOUT; // in seconds, for repeated passes and whoever has FailedBefore
    bool IsOutOfTurn = false;      // starts at once, also when three others run
    bool IsPatient = false;        // leaves when there is a place for which nobody waits
    bool IsUnhurried = false;      // nobody waits for it: it leaves when all others have been answered
    bool IsResendAfterError = true;
    bool IsEndedByRefusal = false; // other failures still have it repeated
    // For what somebody waits for: it leaves within seconds, unless it IsPatient, or not at all, and once. Only when
    // the server has refused nothing but the token, and a new one comes within seconds, it leaves again. Its sender
    // says how often it has failed already.
    std::optional<int> FailedBefore{};
    bool IsBuiltOnAnswer = false; // on what the server had a moment ago, so that is asked anew before each attempt
    bool IsChange = false;        // a GET that changes something: within one pass it is sent once
    bool IsKept = false;          // a GET whose answer is large and seldom changes: the same one needn't come again
    int MaxAttempts = 10;         // within one pass
    bool IsNeedShowError = true;  // the failures are logged
    bool IsNeedPingServer = true; // when the server fails, look for another mirror
    std::function<void(float)> Progress{};            // 0 to 1, for each attempt
    std::function<void(const QString&)> AnsweredIn{}; // told the language of an answer that names it
    // Takes a good answer in, a large one on a worker. If it throws, the attempt has failed. See IRequestService::Ask.
    std::function<void(const QByteArray&)> Read{};
    std::stop_token Source{}; // calls the request off; without it the request ends with the service

    // Until it succeeds; else its sender learns what came of it.
    bool IsRepeated() const { return IsResendAfterError && !FailedBefore; }

    static RequestData Get(QString url) { return {.Url = std::move(url)}; }
    static RequestData Post(QString url, QByteArray body = {})
    {
        return {.RequestType = Code::RequestType::Post, .Url = std::move(url), .RawData = std::move(body)};
    }
    template <class Record>
        requires(!std::convertible_to<Record, QByteArray>)
    static RequestData Post(QString url, const Record& body)
    {
        return Post(std::move(url), Json::Write(body));
    }
};

// What came of a call. A server's refusal keeps its code and body; without any answer the code is 0 and both are empty.
struct RequestResponse
{
    QString Response{};
    QByteArray ResponseData{}; // instead of the text, when bytes were asked for
    int ResponseCode = 0;
    RequestProcessStatus Status = RequestProcessStatus::Error;
    Seconds AskedAt{}; // when the question left that was answered: what the answer says is no older

    bool IsCompleted() const { return Status == RequestProcessStatus::Completed; }
    // The server won't do it, and asking again doesn't help.
    bool IsRefused() const { return IsRefusal(MeaningOf(ResponseCode)); }
};

// The same with what the answer says; without a record it isn't completed.
template <class T>
struct ServerAnswer : RequestResponse
{
    std::optional<T> Record{};
};

} // namespace Code
