#include "reader/WithoutScreen.h"

#include "characters/CharactersBindings.h"
#include "content/ContentBindings.h"
#include "core/AppActivityController.h"
#include "core/LanguageProvider.h"
#include "core/LocalizationManager.h"
#include "core/StringTables.h"
#include "economy/EconomyBindings.h"
#include "outfits/OutfitsBindings.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"
#include "platform/services/RecordedAppMetrica.h"
#include "save/SaveBindings.h"
#include "server/AccountService.h"
#include "server/AppServerService.h"
#include "server/AuthService.h"
#include "server/AuthUserPrefs.h"
#include "server/Connect.h"
#include "server/DeviceReports.h"
#include "server/GuestAuthService.h"
#include "server/INetworkWarningManager.h"
#include "server/LocalizationSenderServer.h"
#include "server/NetworkService.h"
#include "server/RequestService.h"
#include "server/ServerClock.h"
#include "server/TransferringProgressService.h"
#include "story/StoryBindings.h"
#include "story/widgets/StoryWidgetsBindings.h"

namespace Code {

namespace {

// The log tells.
struct NoPopups : INetworkWarningManager
{
    void ToggleState(bool isVisible) override
    {
        if (isVisible)
            Log::Warning("There is no network.");
    }
    bool ShowRequestErrorWidget(const QString&, int, int) override { return false; }
    Task<> CreateErrorPopup() override { return Finished(); }
    Task<> CreateUserBannedPopup() override { return Finished(); }
};

} // namespace

void ComposeWithoutScreen(
    Container& app, const AppSettingsConfig& settings, const ServerAddresses& addresses, const QString& preferences)
{
    app.BindValue(settings);
    app.BindValue(addresses);
    app.Bind<NoPopups>().As<INetworkWarningManager>();
    app.Bind<SignalBus>();
    app.Bind<AppLife>();
    app.Bind<Preferences>().From([path = preferences](Container&) { return std::make_shared<Preferences>(path); });
    app.Bind<AppActivityController>().Eager();
    app.BindInstance(StringTables::Shared());
    app.Bind<LanguageProvider>();
    app.Bind<LocalizationSenderServer>().As<ILocalizationSenderServer>();
    app.Bind<LocalizationManager>().As<ILocalizationManager>();
    app.Bind<Connect>().As<IConnect>();
    app.Bind<AppServerService>().As<IAppServerService>();
    app.Bind<NetworkService>().As<INetworkService>().Eager();
    app.Bind<ServerClock>();
    app.Bind<RequestService>().As<IRequestService>().Eager();
    app.Bind<RecordedAppMetrica>().As<IAppMetrica>();
    app.Bind<AccountService>().As<IAccountService>();
    app.Bind<DeviceReports>();
    app.Bind<AuthUserPrefs>();
    app.Bind<GuestAuthService>().As<IGuestAuthService>();
    app.Bind<AuthService>().As<IAuthService>().Eager();
    app.Bind<TransferringProgressService>().As<ITransferringProgress, ITransferArrival>();
    BindEconomy(app);
    BindSaves(app);
    BindContent(app);
    BindCharacters(app);
    BindOutfitLists(app);
    BindStoryWidgets(app);
    BindStories(app);
}

} // namespace Code
