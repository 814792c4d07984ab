/*
 * Gives three networks one login, told apart only by a small constant record. PageAuthService
 * implements the interface of its network and passes Auth, Resume and ExpressAuth on to the
 * PageLogin inside it, which is given that service in turn and hands it to AccountLogin. Construct
 * has to come before any of them, because until then the PageLogin has neither browser factory nor
 * connection.
 */
#pragma once

#include "server/browser/WebBrowserScreen.h"
#include "server/login/AccountLogin.h"

namespace Code {

class IConnect;

// The server runs the network's login page, the player's browser shows it, and the game asks the server once a second
// who has completed it.
class PageLogin : public AccountLogin
{
public:
    struct Network
    {
        const char* Service;
        const char* Path; // of its page, and of its login
        const char* StatusKey;
        bool IsPageHiddenFirst; // before the callback
    };

    PageLogin(ICustomAuthService& service, const Network& network)
        : AccountLogin(service, network.Service), _network(network)
    {
    }
    void Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs, IConnect& connect,
        WebBrowserScreen::Factory* browsers);

    void Auth(ICustomAuthService::Callback callback, std::stop_token stop);
    bool Resume(ICustomAuthService::Callback callback, std::stop_token stop);

private:
    Task<> AskForOpenPage(QString state, ICustomAuthService::Callback callback, std::stop_token stop);
    Json::Value Question(const QString& state) const;
    Task<> FirstAuth(ICustomAuthService::Callback callback, std::stop_token stop);
    Task<std::optional<AuthDto>> FirstAuthLoop(QString state, std::stop_token closed, std::stop_token stop);
    WebBrowserScreen* OpenPage(const QString& state);

    // Kept by reference, so the record has to outlive the login; the static ones below do.
    const Network& _network;
    IConnect* _connect = nullptr;
    WebBrowserScreen::Factory* _webBrowserFactory = nullptr;
};

template <class Interface>
class PageAuthService : public Interface
{
public:
    // Has no value here: a further network needs its own specialization, like those at the end, or
    // the build fails.
    static const PageLogin::Network Network;

    void Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs, IConnect& connect,
        WebBrowserScreen::Factory* browsers)
    {
        _login.Construct(server, requests, userPrefs, connect, browsers);
    }
    void Auth(ICustomAuthService::Callback callback, std::stop_token stop) override
    {
        _login.Auth(std::move(callback), std::move(stop));
    }
    bool Resume(ICustomAuthService::Callback callback, std::stop_token stop) override
    {
        return _login.Resume(std::move(callback), std::move(stop));
    }
    void ExpressAuth(ICustomAuthService::Callback callback, std::stop_token stop) override
    {
        _login.ExpressAuth(std::move(callback), std::move(stop));
    }
    QString StatusKey() const override { return Network.StatusKey; }

private:
    // Made while the service around it is still being built, so its constructor must not call the
    // methods of the service that lead back here.
    PageLogin _login{*this, Network};
};

using VKAuthService = PageAuthService<IVKAuthService>;
using TGAuthService = PageAuthService<ITGAuthService>;
using AppleAuthService = PageAuthService<IAppleAuthService>;

// Values go by position: here the path is "vk" and the status key "Account.VK.Link". With inline,
// all sources that include this header share one object.
template <>
inline constexpr PageLogin::Network VKAuthService::Network{"VKAuthService", "vk", "Account.VK.Link", false};
template <>
inline constexpr PageLogin::Network TGAuthService::Network{"TGAuthService", "tg", "Account.TG.Link", false};
template <>
inline constexpr PageLogin::Network AppleAuthService::Network{"AppleAuthService", "apple", "Account.Apple.Link", true};

} // namespace Code
