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
// The server won't do it, and asking again doesn't help.
struct SaveRefused : SaveError
{
    using SaveError::SaveError;
};
// The server has a save, but not one that can be understood: nothing may be written over it.
struct UnreadableSave : SaveError
{
    using SaveError::SaveError;
};

// What the server answered, once it has done what was asked; throws SaveError otherwise. Empty or `null` means that it
// has nothing saved.
Task<QByteArray> ConfirmedAnswer(IRequestService& requests, RequestData request);

// What a provider, a hotel or an airport answers in the server's place, with a good status.
inline bool IsForeignPage(const QByteArray& answer)
{
    return answer.trimmed().startsWith('<');
}

// One of several: each has more patience with the server than the last.
struct SaveAttempt
{
    int FailedBefore = 0;
    Seconds Patience{};
    std::stop_token Visit{}; // after a break what was read before counts no more
};

// Sends a change. False when no good answer came: it may have been carried out all the same, so what the server has
// needs to be read before the next attempt. Throws SaveRefused.
Task<bool> IsTaken(IRequestService& requests, RequestData change, SaveAttempt attempt);

} // namespace Code
