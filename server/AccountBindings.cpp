/*
 * Registers the services around the player's account in the container; which class stands behind
 * an interface such as IAppMetrica or IGoogleSignIn is decided here. BindAnalytics registers the
 * receiver of events and its activator, BindAccount the logins, the browser screen, the update
 * check and the notifications. BindAccount also reads AppSettingsConfig at once, so that must be
 * obtainable before the call. Three reports to the server are hung on the loading of the stories
 * as optional steps.
 */
#include "server/AccountBindings.h"

#include "core/OptionalStep.h"
#include "platform/services/RecordedAppMetrica.h"
#include "platform/services/RecordedPushMessaging.h"
#include "server/AccountService.h"
#include "server/AnalyticsService.h"
#include "server/AppMetricaActivator.h"
#include "server/AuthService.h"
#include "server/AuthUserPrefs.h"
#include "server/CrashService.h"
#include "server/CustomDebugger.h"
#include "server/DeviceReports.h"
#include "server/GameUpdateService.h"
#include "server/GuestAuthService.h"
#include "server/LocalizationSenderServer.h"
#include "server/LoginMark.h"
#include "server/PushNotification.h"
#include "server/TransferringProgressService.h"
#include "server/browser/UnopenedLinks.h"
#include "server/login/GoogleAuthService.h"
#include "server/login/PageLogin.h"
#include "server/login/PracticeGoogleSignIn.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

void BindAnalytics(Container& app)
{
    app.Bind<RecordedAppMetrica>().As<IAppMetrica>();
    app.Bind<AppMetricaActivator>().Eager();
}

void BindAccount(Container& app)
{
    app.Bind<AnalyticsService>().As<IAnalyticsService>();
    app.Bind<CrashService>().Eager();
    // Looked up once, while binding: turning the setting on afterwards doesn't bring the console.
    if (app.Get<AppSettingsConfig>().EnableDebugConsole)
        app.Bind<CustomDebugger>().Eager();
    app.Bind<LocalizationSenderServer>().As<ILocalizationSenderServer>().Eager();

    app.Bind<AccountService>().As<IAccountService>();
    app.Bind<AuthUserPrefs>();
    app.Bind<GuestAuthService>().As<IGuestAuthService>();
    BindScreen<WebBrowserScreen>(app);
    BindResourceFactory<WebBrowserScreen::OverlayFactory>(app, TemplateName<WebBrowserScreen>());
    app.Bind<UnopenedLinks>().Eager();
    app.Bind<VKAuthService>().As<IVKAuthService>();
    app.Bind<TGAuthService>().As<ITGAuthService>();
    app.Bind<AppleAuthService>().As<IAppleAuthService>();
    app.Bind<PracticeGoogleSignIn>().As<IGoogleSignIn>();
    app.Bind<GoogleAuthService>().As<IGoogleAuthService>();
    app.Bind<LoginMark>();
    app.Bind<AuthService>().As<IAuthService>().Eager();
    // One binding serves both interfaces, so a change of class here concerns the users of either.
    app.Bind<TransferringProgressService>().As<ITransferringProgress, ITransferArrival>();

    app.Bind<DeviceReports>();
    // The step calls a method of the concrete class, which is why DeviceReports is bound as itself
    // and not behind an interface.
    BindOptionalStep<DeviceReports>(
        app, LoadingPlace::Stories, "the report of the game's version", &DeviceReports::CheckAppVersion);
    BindOptionalStep<DeviceReports>(
        app, LoadingPlace::Stories, "the report of the device", &DeviceReports::CheckAppMetricaDeviceId);

    app.Bind<GameUpdateService>().As<IGameUpdateService>();
    app.Bind<RecordedPushMessaging>().As<IPushMessaging>();
    app.Bind<PushNotification>();
    BindOptionalStep<PushNotification>(
        app, LoadingPlace::Stories, "the address for notifications", &PushNotification::SendTokenAsync);
}

} // namespace Code
