#pragma once

#include "platform/FrameLoop.h"
#include "server/IRequestService.h"

#include <stdexcept>

namespace Code {

// A save or a load that the server didn't confirm. It never means that nothing is saved there.
struct SaveError : std::runtime_error
{
    using runtime_error::runtime_error;
};
// The server won't do it, or hasn't answered for long: asking again at once doesn't help.
struct SaveRefused : SaveError
{
    using SaveError::SaveError;
};

// Nothing has left the device, so nothing has happened. Of single requests only those with FailedBefore tell it.
struct NeverSent : SaveError
{
    using SaveError::SaveError;
};

// Throws SaveError unless the server has done what was asked.
Task<> Confirm(IRequestService& requests, RequestData request);
void ThrowUnlessDone(const QString& url, const RequestResponse& response);

// What the server had saved when it was asked.
template <class T>
struct SavedAnswer
{
    T Saved{};
    Seconds AskedAt{};
};

// A question about what is saved.
struct Question
{
    enum class Haste
    {
        Usual,
        Highest, // a player has tapped on a story
        Little,  // what the player has tapped on goes before it
        None     // nobody waits for the answer
    };
    Question(std::stop_token stop = {}, Haste haste = Haste::Usual) : Stop(std::move(stop)), Haste(haste) {}
    std::stop_token Stop;
    enum Haste Haste;
};

// What the server has saved there. Only `null` or nothing, said twice, means that it has nothing; an answer that can't
// be understood is asked for again. If none can, it throws SaveError, and nothing may be written over what is there.
template <class T>
Task<SavedAnswer<T>> LoadSaved(IRequestService& requests, QString url, Question question,
    std::function<T(const QByteArray&)> read = Json::ReadAnswer<T>)
{
    auto request = RequestData::Get(url);
    request.IsEndedByRefusal = true;
    request.Source = question.Stop;
    request.IsOutOfTurn = question.Haste == Question::Haste::Highest;
    request.IsPatient = question.Haste == Question::Haste::Little;
    request.IsUnhurried = question.Haste == Question::Haste::None;
    auto answer = co_await requests.Ask<T>(std::move(request), std::move(read));
    ThrowUnlessDone(url, answer);
    co_return SavedAnswer<T>{std::move(*answer.Record), answer.AskedAt};
}

// One attempt to send a save. Each has more patience with the server than the one before.
struct SaveAttempt
{
    int FailedBefore = 0;
    Seconds Patience{};
    std::stop_token Stop{}; // it is waited for no longer: somebody else is in a hurry, or what it builds on is too old
};

// Sends a change. False when no good answer came: it may have been carried out all the same, so the server has
// to be asked what it has before the next attempt. Throws SaveRefused.
Task<bool> SendChange(IRequestService& requests, RequestData change, SaveAttempt attempt);

} // namespace Code
