#include "core/CoreBindings.h"

#include "core/AppActivityController.h"
#include "core/AppStartup.h"
#include "core/ApplicationPauseRule.h"
#include "core/CustomDebugger.h"
#include "core/LanguageProvider.h"
#include "core/LocalizationManager.h"
#include "core/LocalizationSelector.h"
#include "core/LocalizationSenderServer.h"
#include "core/LogCollector.h"
#include "core/MissingLocalizationWidget.h"
#include "core/RegionService.h"
#include "core/SpecialCharReplaceService.h"
#include "core/StringTables.h"
#include "platform/Files.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"
#include "ui/ScreenBinding.h"

namespace Code {

namespace {

Json::Value ReadSettings()
{
    const auto read = [](const QString& path) {
        return Json::Read<Json::Value>(ReadFile(path)).value_or(Json::Value());
    };
    auto settings = read(":/Game/AppSettings.json");
    if (const auto path = qEnvironmentVariable("LAMPLIGHT_SETTINGS"); !path.isEmpty()) {
        const auto own = read(path);
        for (const auto& [name, value] : own.Members())
            settings.Set(name, value);
    }
    return settings;
}

} // namespace

AppSettingsConfig ReadAppSettings()
{
    return Json::Read<AppSettingsConfig>(Json::Write(ReadSettings())).value_or(AppSettingsConfig());
}

ServerAddresses ReadServerAddresses()
{
    return Json::Read<ServerAddresses>(Json::Write(ReadSettings()["Server"])).value_or(ServerAddresses());
}

void BindCore(Container& app)
{
    const auto settings = ReadAppSettings();
    app.BindValue(settings);
    app.Bind<SignalBus>();
    app.Bind<AppLife>();
    app.Bind<Preferences>().Eager();
    app.Bind<LogCollector>().Eager();
    if (settings.EnableDebugConsole)
        app.Bind<CustomDebugger>().Eager();
    app.Bind<AppActivityController>().Eager();
    app.Bind<ApplicationPauseRule>().Eager();
    app.Bind<RegionService>();

    app.BindInstance(StringTables::Shared());
    app.Bind<LanguageProvider>();
    app.Bind<LocalizationSenderServer>().As<ILocalizationSenderServer>().Eager();
    app.Bind<LocalizationManager>().As<ILocalizationManager>().Eager();
    app.Bind<SpecialCharReplaceService>();
    Behaviour::Link<LocalizationSelector>();
    BindScreen<MissingLocalizationWidget>(app);
}

void BindEntryScene(Container& scene)
{
    BindScreen<EntryScreen>(scene);
    scene.Bind<AppStartup>().Eager();
}

} // namespace Code
