/*
 * Decides when the player hears of trouble with the server, and takes the message back when it is
 * over. A lost connection has two sources, ToggleState and unanswered requests; FollowConnection
 * joins them and runs one TellNoConnection for both. Refused requests go to a popup of their own,
 * which ShowRequestErrorWidget opens and HideWarning closes. Whoever reports a failed address has
 * to report its end as well, or its path stays in the sets here.
 */
#include "server/NetworkWarningManager.h"

#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "core/Settings.h"
#include "platform/FrameLoop.h"
#include "platform/SceneObjects.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "server/AnalyticsEvent.h"
#include "server/AnswerMeaning.h"
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "server/IPagesAhead.h"
#include "server/WebRequest.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/Interruptions.h"

#include <QDesktopServices>
#include <QUrl>

namespace Code {

namespace {

void GoToSupport(IInfoPopupWidget&)
{
    AnalyticsEvent::SupportOpen("RequestErrorWidget");
    QDesktopServices::openUrl(Settings::SupportUrl());
}

PopupBuilder& AddSupportButton(PopupBuilder& popup)
{
    return popup.AddPrimaryButton("CustomLogs.ReportWidget.Support", GoToSupport);
}

} // namespace

void NetworkWarningManager::Construct(IAccountService& account, IPopupBuilderService& popups, AuthUserPrefs& userPrefs,
    IAuthService& auth, IScenes& scenes, Interruptions& interruptions, ILocalizationManager& localization,
    PopupWindowSystem::Factory& toasts, SignalBus& signalBus, const IPagesAhead* pagesAhead)
{
    _localization = &localization;
    _pagesAhead = pagesAhead;
    _toasts = &toasts;
    _menus += signalBus.Subscribe<OpenMainMenuSignal>([this](const auto&) { _hasMenuOpened = true; });
    _menus += signalBus.Subscribe<SceneEndedSignal>([this](const auto&) { _hasMenuOpened = false; });
    _accountService = &account;
    _popupBuilder = &popups;
    _authUserPrefs = &userPrefs;
    _authService = &auth;
    _scenes = &scenes;
    _interruptions = &interruptions;
}

Task<> NetworkWarningManager::Warning::Show(PopupBuilder popup, Interruptions& interruptions)
{
    Close();
    // A stop can't be taken back, so each Show needs a fresh source; Close has just stopped the
    // old one.
    _wanted = std::stop_source();
    _isWaiting = true;
    constexpr bool once = false; // one that was called off may still stand in the queue
    const auto created = co_await interruptions.Create(std::move(popup), _wanted.get_token(), once);
    // If Close has called this one off, _isWaiting is already false or belongs to a later Show, so
    // it is left alone.
    if (!created)
        co_return;
    _isWaiting = false;
    _popup = created;
    co_await created->Show();
}

void NetworkWarningManager::Warning::Close()
{
    _wanted.request_stop();
    _isWaiting = false;
    if (const auto popup = std::exchange(_popup, nullptr))
        popup->Close();
}

// Before the account is read the device remembers whose it is.
QString NetworkWarningManager::KnownUserId() const
{
    const auto userId = _accountService->GetUId();
    return userId.isEmpty() ? _authUserPrefs->GetUserIdFromPrefs() : userId;
}

void NetworkWarningManager::ToggleState(bool isVisible)
{
    _isOffline = isVisible;
    FollowConnection();
}

void NetworkWarningManager::FollowConnection()
{
    const bool isLost = _isOffline || _isUnanswered;
    // Only a change of the joined state acts. If the network goes while requests are already
    // unanswered, isLost stays true and the running message goes on; it ends when both are false.
    if (std::exchange(_isToldOfConnection, isLost) == isLost)
        return;
    // TellNoConnection doesn't reach its own Close when its wait is cancelled, so the popup is
    // closed here.
    _noConnection.Close();
    if (isLost)
        Forget(TellNoConnection(_telling.Restart()));
    else
        _telling.Stop();
}

// Whether the player can go on without a network: in a story, and in the menu once it stands.
bool NetworkWarningManager::IsAnythingToDo() const
{
    const auto scene = _scenes->CurrentPath();
    return !LoadingScreen::IsCreated() &&
           (scene == "Scenes/StoryScene" || (scene == "Scenes/MainMenuScene" && _hasMenuOpened));
}

// While the player can go on, a small notice tells it, which covers nothing. Otherwise a popup does, unless a loading
// screen does so itself.
Task<> NetworkWarningManager::TellNoConnection(std::stop_token back)
{
    while (!IsAnythingToDo()) {
        co_await WaitUntil([] { return !LoadingScreen::CanBeLeft(); }, back);
        // The scene or the menu may have changed during the wait, and then no popup is needed.
        if (IsAnythingToDo())
            break;
        // The cause at this moment picks the text, which isn't changed while the popup stands.
        // Only the popup for unanswered requests is given a close button and the way to support.
        auto popup = _isOffline ? _popupBuilder->NewAnimatedPopup("ToggleState")
                                      .WithErrorTitle("NetworkFailed.Header")
                                      .AddContent("NetworkErrorWidget.Description")
                                : NewErrorPopup("ShowRequestErrorWidget", "RequestErrorWidget");
        AddCopyUidButton(popup, KnownUserId());
        Forget(_noConnection.Show(_isOffline ? popup : AddSupportButton(popup), *_interruptions));
        // Both ways out close the popup. If the menu has opened, the loop ends and the notice
        // follows; if a loading screen can be left, the next round waits until it no longer can.
        co_await WaitUntil([this] { return IsAnythingToDo() || LoadingScreen::CanBeLeft(); }, back);
        _noConnection.Close();
    }
    const bool canReadOn = _pagesAhead && _pagesAhead->HasNextPage();
    const Ref notice = &_toasts->Create(
        _localization->GetLocalizedValueWithoutAsync(canReadOn ? "NetworkFailed.Notice" : "NetworkFailed.Header"));
    notice->Show(true);
    const auto isOver = [=, this] {
        return !notice || !IsAnythingToDo() || (canReadOn && !_pagesAhead->HasNextPage());
    };
    // The cancellation is caught here so that the notice is still hidden when the connection is
    // back.
    co_await IsCancelled(WaitUntil(isOver, back));
    if (notice)
        notice->Hide(true);
}

bool NetworkWarningManager::ShowRequestErrorWidget(const QString& address, int count, int code)
{
    const auto path = QUrl(address).path(); // the same at each mirror
    const auto meaning = MeaningOf(code);
    const bool isRefused = meaning == AnswerMeaning::Later || IsFinal(meaning);
    // Silence is told only if nobody has been answered for a while.
    const bool isAlone = !isRefused && FrameLoop::Current().RealTime() - _answeredAt < LongSilence;
    // Leaves before _told is touched, so the path still counts as new when its count is high
    // enough.
    if (count < MaxRequestsCount || isAlone)
        return false;
    const bool isNew = _told.insert(path).second;
    if (!isRefused) {
        // Has to be read before the next line sets _isUnanswered. A path told before doesn't set
        // it again: if A fails, B is answered and A fails on, A doesn't bring the message back.
        const bool isFirst = isNew && !_isUnanswered;
        _isUnanswered |= isNew;
        FollowConnection();
        return isFirst;
    }
    // Later refusals join the open popup instead of opening another, and it then waits for them
    // too.
    if (_requestError.IsOpen())
        _inTrouble.insert(path);
    // Without a success since the last popup this is still the same outage, even if the player has
    // closed that popup.
    if (!isNew || !_hasAnyoneSucceeded || _requestError.IsOpen())
        return false;
    _hasAnyoneSucceeded = false;
    _inTrouble = {path};
    auto popup = NewErrorPopup("ShowRequestErrorWidget", "RequestRefusedWidget");
    AddSupportButton(AddCopyUidButton(popup, KnownUserId()));
    Forget(_requestError.Show(popup, *_interruptions));
    return true;
}

void NetworkWarningManager::HideWarning(const QString& address, RequestProcessStatus outcome)
{
    const auto path = QUrl(address).path();
    _inTrouble.erase(path);
    // After an error the path stays told, so a sender that tries anew doesn't bring a second
    // message.
    if (outcome != RequestProcessStatus::Error)
        _told.erase(path);
    if (outcome == RequestProcessStatus::Completed) {
        _hasAnyoneSucceeded = true;
        _answeredAt = FrameLoop::Current().RealTime();
        _isUnanswered = false;
        FollowConnection();
    }
    // Someone must have succeeded and no path may be left. With A and B refused, A's success
    // leaves B; when B is cancelled, the set is empty and the popup goes.
    if (_hasAnyoneSucceeded && _inTrouble.empty())
        _requestError.Close();
}

void NetworkWarningManager::ToggleLoginRefused(bool isVisible)
{
    if (!isVisible)
        return _loginRefused.Close();
    // Show would close the standing popup first, so each repeated refusal would replace it.
    if (_loginRefused.IsOpen())
        return;
    auto popup = NewErrorPopup("LoginRefused", "LoginRefusedWidget");
    popup.AddPrimaryButton("LoginRefusedWidget.LogIn", [this](IInfoPopupWidget&) { Forget(GoToLogin()); });
    Forget(_loginRefused.Show(popup, *_interruptions));
}

// The scene goes first: what it was still loading ends with it, and isn't told as a failure.
Task<> NetworkWarningManager::GoToLogin()
{
    _loginRefused.Close();
    const auto login = _scenes->Load("Scenes/LoginScene");
    _authService->LogoutUntilNextStart();
    co_await login;
}

Task<> NetworkWarningManager::CreateErrorPopup()
{
    auto popup = NewErrorPopup("CreateErrorPopup", "RequestErrorWidget");
    return _error.Show(AddSupportButton(popup), *_interruptions);
}

// Can be closed: one outage must not cover the game for good.
PopupBuilder NetworkWarningManager::NewErrorPopup(const QString& uniqueSlag, const QString& texts)
{
    return _popupBuilder->NewAnimatedPopup(uniqueSlag)
        .WithErrorTitle(texts + ".Header")
        .AddContent(texts + ".Description")
        .WithTopCloseButton();
}

Task<> NetworkWarningManager::CreateUserBannedPopup()
{
    // Never set back, so further calls return at once and the popup comes once per object.
    if (std::exchange(_isUserBannedVisible, true))
        co_return;
    const auto userId = _authUserPrefs->GetUserIdFromPrefs();
    auto popup = _popupBuilder->NewAnimatedPopup("CreateUserBannedPopup");
    popup.WithErrorTitle("Resrart.Attention").AddContent("UserBanned.Description1");
    if (!userId.isEmpty()) // who comes in for the first time has none yet
        AddCopyUidButton(popup.AddContent("UserBanned.Description2").AddUidContent(userId), userId);
    co_await AddSupportButton(popup).CreateAndShow();
}

} // namespace Code
