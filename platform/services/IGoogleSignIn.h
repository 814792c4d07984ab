#pragma once

#include "platform/Task.h"

#include <QString>

#include <boost/describe.hpp>

namespace Code {

BOOST_DEFINE_ENUM_CLASS(SignInStatus, Success, InternalError, Canceled)

// The sign-in of Google Play Games, as far as the game uses it.
class IGoogleSignIn
{
public:
    virtual ~IGoogleSignIn() = default;
    // Shows the player its dialog.
    virtual Task<SignInStatus> ManuallyAuthenticate() = 0;
    // The code with which the game's server learns who signed in.
    virtual Task<QString> RequestServerSideAccess() = 0;
};

} // namespace Code
