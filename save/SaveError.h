#pragma once

#include "platform/Task.h"
#include "server/IRequestService.h"

#include <stdexcept>

namespace Code {

// A save or a load that the server didn't confirm. It never means that nothing is saved there.
struct SaveError : std::runtime_error
{
    explicit SaveError(const std::string& what, int code = 0) : std::runtime_error(what), Code(code) {}
    // The server won't take it, however often it is sent. (Who isn't logged in may come again.)
    bool IsRefusal() const { return Code >= 400 && Code < 500 && Code != 401 && Code != 403; }

    int Code; // of the server's answer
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
