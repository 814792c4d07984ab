#pragma once

#include "core/ServerAddresses.h"
#include "platform/services/IGoogleSignIn.h"

namespace Code {

// Stands in where there are no Google services: everybody is one account, which only the local server knows.
class PracticeGoogleSignIn : public IGoogleSignIn
{
public:
    void Construct(const ServerAddresses& addresses) { _isServerHere = addresses.IsThisMachine(); }
    Task<SignInStatus> ManuallyAuthenticate() override
    {
        return Finished(_isServerHere ? SignInStatus::Success : SignInStatus::InternalError);
    }
    Task<QString> RequestServerSideAccess() override { return Finished(QString("Practice")); }

private:
    bool _isServerHere = false;
};

} // namespace Code
