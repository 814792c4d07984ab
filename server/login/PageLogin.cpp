/*
 * Logs in through a web page that the player completes in the browser. FirstAuth makes a state,
 * notes it on the device, opens the page with it, and FirstAuthLoop asks the server about that
 * state until a login comes, the page is closed or the polls run out. Resume asks about a state
 * that is still noted, without opening a page. The note is forgotten once the outcome is known or
 * the page is closed.
 */
#include "server/login/PageLogin.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "server/AuthUserPrefs.h"
#include "server/IAppServerService.h"
#include "server/IConnect.h"

#include <QCryptographicHash>

namespace Code {

void PageLogin::Construct(IAppServerService& server, IRequestService& requests, AuthUserPrefs& userPrefs,
    IConnect& connect, WebBrowserScreen::Factory* browsers)
{
    AccountLogin::Construct(server, requests, userPrefs);
    _connect = &connect;
    _webBrowserFactory = browsers;
}

void PageLogin::Auth(ICustomAuthService::Callback callback, std::stop_token stop)
{
    _service.OnFirstAuthStart();
    Forget(FirstAuth(std::move(callback), std::move(stop)));
}

// The note may belong to another service's page, which is then left alone. False tells the caller
// that the callback won't be called.
bool PageLogin::Resume(ICustomAuthService::Callback callback, std::stop_token stop)
{
    const auto page = _authUserPrefs->GetOpenPage();
    const bool isOwn = page && page->Service == _network.Service;
    if (isOwn)
        Forget(AskForOpenPage(page->State, std::move(callback), std::move(stop)));
    return isOwn;
}

Task<> PageLogin::AskForOpenPage(QString state, ICustomAuthService::Callback callback, std::stop_token stop)
{
    const auto answer = co_await Ask(QString("auth/login/") + _network.Path, Question(state), stop);
    ThrowIfStopped(stop);
    // Only after an answer: a stop throws before this, and the note stays for a later Resume.
    _authUserPrefs->ForgetOpenPage();
    const auto login = LoginIn(answer, IfRefused::IsNotYet);
    if (login)
        _authUserPrefs->SaveUserIdInPrefs(login->userId);
    callback(login);
}

Task<> PageLogin::FirstAuth(ICustomAuthService::Callback callback, std::stop_token stop)
{
    // New for each page; who reads it learns nothing of the device.
    const auto device = QCryptographicHash::hash(_authUserPrefs->GetDeviceId().toUtf8(), QCryptographicHash::Sha256);
    const auto state = QString::number(QDateTime::currentMSecsSinceEpoch()) + device.toHex();
    // Noted before the page opens, so that Resume finds it if the game ends while the player is in
    // the browser.
    _authUserPrefs->SaveOpenPage({_network.Service, state});

    std::stop_source closing;
    // Copies of a stop_source share one state, so a stop and a closed page both end the loop's
    // pause. The loop tells them apart by looking at `stop` itself.
    const std::stop_callback stopped(stop, [closing]() mutable { closing.request_stop(); });
    const Ref<WebBrowserScreen> page = OpenPage(state);
    Subscription closed;
    if (page)
        closed = page->HideWebBrowser.Subscribe([this, closing]() mutable {
            closing.request_stop();
            _authUserPrefs->ForgetOpenPage();
            _service.OnFirstAuthInterrupted();
        });
    const auto hide = [&] {
        // The subscription ends first, or hiding the page would count as an interruption by the
        // player. A second call does no harm, as a closed screen ignores Hide.
        closed.End();
        if (page)
            page->Hide();
    };
    const auto atTheEnd = qScopeGuard(hide);

    const auto login = co_await FirstAuthLoop(state, closing.get_token(), stop);
    // A stop throws past this line, so the note outlives it.
    _authUserPrefs->ForgetOpenPage();
    if (login)
        _authUserPrefs->SaveUserIdInPrefs(login->userId);
    login ? _service.OnFirstAuthSuccess() : _service.OnFirstAuthFailed();
    if (_network.IsPageHiddenFirst)
        hide();
    callback(login);
}

// Nothing when nobody has completed the page after the last poll. Whoever closes it may have completed it a moment ago:
// that is asked once more, unless another login has begun.
Task<std::optional<AuthDto>> PageLogin::FirstAuthLoop(QString state, std::stop_token closed, std::stop_token stop)
{
    Log::Info(QString("[%1] FirstAuthLoop").arg(_network.Service)); // whoever knew the state could log in with it
    // With a pause of 1 s before each of the 120 polls, the player has about two minutes, plus the
    // time the requests take.
    for (int polls = 0; polls < 120; ++polls) {
        co_await Settled(DelayRealtime(1s, closed));
        // Read before the question is sent. If the page closes during the request, this is still
        // false, and the next round asks once more before it gives up.
        const bool isClosed = closed.stop_requested();
        ThrowIfStopped(stop);
        const auto answer = co_await AskOnce(QString("auth/login/") + _network.Path, Question(state), stop);
        ThrowIfStopped(stop);
        if (const auto login = LoginIn(answer, IfRefused::IsNotYet))
            co_return login;
        // Closing the page has already raised OnFirstAuthInterrupted; the exception keeps
        // OnFirstAuthFailed and the callback from following it.
        if (isClosed)
            throw Cancelled();
    }
    co_return {};
}

Json::Value PageLogin::Question(const QString& state) const
{
    return Json::Value::Object({{"state", state}, {"DeviceID", _authUserPrefs->GetDeviceId()}});
}

// Returns null when there is no factory; FirstAuth then has no page to listen to or hide.
WebBrowserScreen* PageLogin::OpenPage(const QString& state)
{
    if (!_webBrowserFactory) {
        Log::Error(QString("[%1] Web browser not created!").arg(_network.Service));
        return nullptr;
    }
    auto& page = _webBrowserFactory->Create();
    page.SetWords("WebBrowser.Login", "WebBrowser.NotNow");
    page.Show(QString("%1authorization/%2/auth?state=%3&proxy=%4")
            .arg(_appServerService->GetBackendURL(), _network.Path, state, _connect->GetProxyParam()));
    return &page;
}

} // namespace Code
