/*
 * Joins the Google login's interface to the shared AccountLogin: Auth goes through the sign-in,
 * while ExpressAuth goes straight to the base class, by hand because that base is private.
 */
#pragma once

#include "server/login/AccountLogin.h"

namespace Code {

class IConnect;
class IGoogleSignIn;

class GoogleAuthService : public IGoogleAuthService, private AccountLogin
{
public:
    // IGoogleAuthService stands first among the bases, so it is already constructed when
    // AccountLogin takes the reference.
    GoogleAuthService() : AccountLogin(*this, "GoogleAuthService") {}
    void Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs, IConnect& connect,
        IGoogleSignIn& signIn);

    void Auth(Callback callback, std::stop_token stop) override;
    void ExpressAuth(Callback callback, std::stop_token stop) override
    {
        AccountLogin::ExpressAuth(std::move(callback), std::move(stop));
    }
    QString StatusKey() const override { return "Account.Google.Link"; }

private:
    Task<> FirstAuth(Callback callback, std::stop_token stop);

    IConnect* _connect = nullptr;
    IGoogleSignIn* _signIn = nullptr;
};

} // namespace Code
