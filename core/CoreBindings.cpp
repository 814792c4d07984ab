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
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"
#include "ui/ScreenBinding.h"

namespace Code {

namespace {

Json::Value ReadSettings(const QString& path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        throw std::runtime_error((path + ": " + file.errorString()).toStdString());
    return Json::Read<Json::Value>(file.readAll()).value_or(Json::Value());
}

} // namespace

AppSettingsConfig ReadAppSettings()
{
    auto settings = ReadSettings(":/Game/AppSettings.json");
    if (const auto own = qEnvironmentVariable("LAMPLIGHT_SETTINGS"); !own.isEmpty())
        for (const auto& [name, value] : ReadSettings(own).Members())
            settings.Set(name, value);
    return Json::Read<AppSettingsConfig>(Json::Write(settings)).value_or(AppSettingsConfig());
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
