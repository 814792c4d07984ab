/*
 * Compares this build's version with the least one the server lists for its store, and shows a
 * popup that leads to the store if the build is older. Initialize makes the first check;
 * AfterInitialize waits for it briefly, then shows the popup or starts a loop of further checks.
 * Whether a check that finds the build too old shows the popup itself depends on _isPlayerIn:
 * before that, AfterInitialize does it.
 */
#include "server/GameUpdateService.h"

#include "core/AppSignals.h"
#include "core/Settings.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IAuthService.h"
#include "server/IRequestService.h"
#include "ui/popups/IPopupBuilderService.h"

#include <QCoreApplication>
#include <QDesktopServices>
#include <QUrl>

namespace Code {

namespace {

constexpr auto CHECK_PAUSE = 90s;
constexpr Seconds LongestWait = 3s;

struct ReleaseData
{
    QString store;
    QString version;
};
BOOST_DESCRIBE_STRUCT(ReleaseData, (), (store, version))

using Relation = Code::VersionRelation;
using Version = std::array<int, 3>;

// Takes exactly three whole numbers: "1.12.3" gives {1, 12, 3}, while "1.12" and "1.x.0" give
// nothing. As numbers they compare from left to right, so 1.9.0 is lower than 1.12.0, which as
// text it wouldn't be.
std::optional<Version> SplitAppVersion(const QString& text)
{
    const auto parts = text.split('.');
    if (parts.size() != 3) {
        Log::Error(
            "The length of the array after splitting is not equal to 3. Lenght: " + QString::number(parts.size()));
        return {};
    }
    Version version;
    for (int i = 0; i < 3; ++i) {
        bool isNumber = false;
        version[i] = parts[i].trimmed().toInt(&isNumber);
        if (!isNumber) {
            Log::Error("Parse error: " + text);
            return {};
        }
    }
    return version;
}

std::vector<ReleaseData> ReadList(const QString& text)
{
    try {
        return Json::Read<std::vector<ReleaseData>>(text).value_or(std::vector<ReleaseData>());
    } catch (const JsonError& error) {
        Log::Error(QString("The list of versions is unreadable: ") + error.what());
        // An unreadable list counts as an empty one, so the check ends without a verdict instead
        // of an exception.
        return {};
    }
}

} // namespace

void GameUpdateService::Construct(SignalBus& signalBus, IRequestService& requests, const AppSettingsConfig& settings,
    IAccountService& account, IPopupBuilderService& popups, IAppServerService& server, IAuthService& auth)
{
    _signalBus = &signalBus;
    _requestService = &requests;
    _appSettingsConfig = &settings;
    _accountService = &account;
    _popupBuilder = &popups;
    _appServerService = &server;
    _authService = &auth;
}

Task<> GameUpdateService::Initialize()
{
    // A second call returns at once, without waiting for the first one's check.
    if (std::exchange(_isInitialized, true))
        co_return;
    if (_appSettingsConfig->ReleaseStoreName != StoreName::None)
        co_await CheckForAnUpdate();
    // Also reached without a store or an answer, so that whoever waits for the first check can go
    // on.
    _initialization.Finish();
}

Task<> GameUpdateService::AfterInitialize()
{
    // A build for no store is never too old.
    if (_appSettingsConfig->ReleaseStoreName == StoreName::None)
        co_return;
    co_await SettledWithin(LongestWait, _initialization.GetTask()); // a later answer counts when it comes
    if (IsNeedUpdate())
        co_return co_await CreatePopup();
    // If the first check is still running, it finds the player in when it ends, and shows the
    // popup itself.
    if (!std::exchange(_isPlayerIn, true)) // after a logout, too, one loop goes on
        Forget(CheckAppUpdateLoopAsync());
}

// Too old stays too old, whatever later checks find.
Task<> GameUpdateService::CheckForAnUpdate()
{
    const auto found = co_await AskForRelation();
    // Asked after the wait, because a late first check and the loop's can overlap: the other may
    // have found the build too old meanwhile, and this result must not overwrite that.
    if (IsNeedUpdate())
        co_return;
    _versionRelation = found;
    // Before the player is in, the result is only noted.
    if (!IsNeedUpdate() || !_isPlayerIn)
        co_return;
    co_await CreatePopup();
    // Fired at most once: after this the check above returns early. It comes only after
    // CreatePopup is through.
    _signalBus->Fire(NeedUpdateSignal());
}

Task<Relation> GameUpdateService::AskForRelation()
{
    auto request = RequestData::Get(_appServerService->GetAdminPanelUrl() + "/" +
                                    NameOf(_appServerService->AdminPanelRout()) + "/ReleasePlatforms");
    request.IsResendAfterError = false;
    request.MaxAttempts = 1; // the login waits for it, and it is asked again soon
    // Only the loop's checks may take their time; nobody waits for them.
    request.IsUnhurried = _isPlayerIn;
    const auto list = co_await _requestService->SendRequest(request);
    co_return CheckAppVersion(list, QCoreApplication::applicationVersion());
}

Relation GameUpdateService::CheckAppVersion(const QString& list, const QString& appVersion) const
{
    const auto nothing = [](const QString& why) {
        Log::Error(why);
        return Relation::None;
    };
    // No list means no verdict, which doesn't lock the player out. The same holds for each failure
    // below.
    if (list.isEmpty())
        return Relation::None;
    const auto store = NameOf(_appSettingsConfig->ReleaseStoreName);
    const auto releases = ReadList(list);
    const auto release = std::ranges::find(releases, store, &ReleaseData::store);
    if (release == releases.end())
        return nothing("Unable to find data for the store: " + store);
    if (release->version.isEmpty())
        return nothing("Failed to get minimum version from admin.");
    if (appVersion.isEmpty())
        return nothing("Failed to get app version.");
    const auto least = SplitAppVersion(release->version), own = SplitAppVersion(appVersion);
    if (!least || !own)
        return Relation::None;
    // With 1.4.0 as the least version, 1.3.9 is Lower, 1.4.0 Equal and 1.5.0 Higher. Only Lower
    // asks for an update.
    return *own == *least ? Relation::Equal : *own < *least ? Relation::Lower : Relation::Higher;
}

Task<> GameUpdateService::CheckAppUpdateLoopAsync()
{
    // Without a verdict so far the loop asks at once instead of losing 90 seconds.
    if (_versionRelation != Relation::None) // by the first check, a moment ago
        co_await Delay(CHECK_PAUSE, _life.get_token());
    while (!IsNeedUpdate()) {
        co_await CheckForAnUpdate();
        co_await Delay(CHECK_PAUSE, _life.get_token());
    }
}

Task<> GameUpdateService::CreatePopup()
{
    // Keeps a second popup from opening over the one shown.
    if (_updateWidget)
        co_return;
    auto popup = _popupBuilder->NewAnimatedPopup("CreatePopup");
    popup.WithTitle("GameUpdateWidget.Header").AddContent("GameUpdateWidget.Description");
    // Only somebody logged in has an id to copy.
    if (_authService->GetAuthStatus() != AuthStatus::None) {
        popup.AddSmallContent("GameUpdateWidget.StayFree");
        AddCopyUidButton(popup, *_accountService);
    }
    popup.AddPrimaryButton("GameUpdateWidget.UpdateButton", [this](auto&) { ToStore(); });
    // Lets a later call show the popup again.
    popup.OnClose([this](auto&) { _updateWidget = nullptr; });
    const auto created = co_await popup.Create(_life.get_token());
    if (!created) // another one is waiting to be shown
        co_return;
    _updateWidget = created;
    co_await created->Show();
}

void GameUpdateService::ToStore() const
{
    switch (_appSettingsConfig->ReleaseStoreName) {
    case StoreName::GooglePlay: QDesktopServices::openUrl(Settings::GooglePlayUrl()); break;
    case StoreName::AppStore: QDesktopServices::openUrl(Settings::AppStoreUrl()); break;
    case StoreName::RuStore: QDesktopServices::openUrl(Settings::RuStoreUrl()); break;
    case StoreName::Amazon: Log::Error("Amazon Store Not Found!"); break;
    case StoreName::None: break;
    }
}

} // namespace Code
