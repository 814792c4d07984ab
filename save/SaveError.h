#pragma once

#include "platform/Task.h"
#include "server/IRequestService.h"

#include <stdexcept>

namespace Code {

// A save or a load that the server didn't confirm. It never means that nothing is saved there.
struct SaveError : std::runtime_error
{
    using runtime_error::runtime_error;
};
// The server has a save, but not one that can be understood: nothing may be written over it.
struct UnreadableSave : SaveError
{
    using SaveError::SaveError;
};

// What the server answered, once it has done what was asked; throws SaveError otherwise. Empty or `null` means that it
// has nothing saved.
Task<QByteArray> ConfirmedAnswer(IRequestService& requests, RequestData request);

} // namespace Code
