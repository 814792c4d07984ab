/*
 * Reads the game's settings and registers the core services in the container. Each typed reader
 * calls ReadSettings, takes its own part of the merged JSON and falls back to a default record
 * when that part is absent. BindCore then binds those records next to the services that live as
 * long as the application.
 */
#include "core/CoreBindings.h"

#include "core/AppActivityController.h"
#include "core/ApplicationPauseRule.h"
#include "core/LanguageProvider.h"
#include "core/LocalizationManager.h"
#include "core/LocalizationSelector.h"
#include "core/LogCollector.h"
#include "core/RegionService.h"
#include "core/StringTables.h"
#include "platform/Files.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"

namespace Code {

Json::Value ReadSettings()
{
    // A blank file counts as an empty value. A malformed one fails with its path in the message,
    // since two files may be read.
    const auto read = [](const QString& path) {
        try {
            return Json::Read<Json::Value>(ReadFile(path)).value_or(Json::Value());
        } catch (const JsonError& error) {
            throw std::runtime_error(path.toStdString() + ", " + error.what());
        }
    };
    auto settings = read(":/Game/AppSettings.json");
    if (const auto path = qEnvironmentVariable("LAMPLIGHT_SETTINGS"); !path.isEmpty()) {
        // Replaces whole top-level members: an own "Server" with one address discards all that the
        // shipped "Server" names.
        const auto own = read(path);
        for (const auto& [name, value] : own.Members())
            settings.Set(name, value);
    }
    return settings;
}

namespace {

// Starts with all addresses empty, where a plain ServerAddresses starts with the local server's.
// So an empty list after reading means that the settings don't name it.
struct NamedAddresses : ServerAddresses
{
    NamedAddresses() : ServerAddresses{{}, {}, {}, {}, {}} {}
};
BOOST_DESCRIBE_STRUCT(NamedAddresses, (ServerAddresses), ())

} // namespace

AppSettingsConfig ReadAppSettings()
{
    return Json::Read<AppSettingsConfig>(Json::Write(ReadSettings())).value_or(AppSettingsConfig());
}

// Without a backend the result is the local server, with just the Cdn taken from the settings if
// they name one. With a backend but no Cdn, "ftp/" is appended to the first backend address, which
// therefore has to end in a slash.
ServerAddresses ReadServerAddresses()
{
    ServerAddresses named =
        Json::Read<NamedAddresses>(Json::Write(ReadSettings()["Server"])).value_or(NamedAddresses());
    const auto backend = named.Backend();
    if (backend.empty()) {
        ServerAddresses local;
        if (!named.Cdn.empty())
            local.Cdn = named.Cdn;
        return local;
    }
    // What such settings don't name is none: on this machine any program could answer in the server's place.
    if (named.Cdn.empty())
        named.Cdn = {backend.front() + "ftp/"};
    return named;
}

SubtitlesSettings ReadSubtitlesSettings()
{
    return Json::Read<SubtitlesSettings>(Json::Write(ReadSettings()["Subtitles"])).value_or(SubtitlesSettings());
}

CutsceneSettings ReadCutsceneSettings()
{
    return Json::Read<CutsceneSettings>(Json::Write(ReadSettings()["Cutscenes"])).value_or(CutsceneSettings());
}

void BindCore(Container& app, const AppSettingsConfig& settings)
{
    app.Bind<LogCollector>().Eager(); // first: it hears what goes wrong with the others
    app.BindValue(settings);
    // Read from the files again, unlike `settings`, so what a caller changed in that record has no
    // effect on these two.
    app.BindValue(ReadSubtitlesSettings());
    app.BindValue(ReadCutsceneSettings());
    app.Bind<SignalBus>();
    app.Bind<AppLife>();
    app.Bind<Preferences>().Eager();
    app.Bind<AppActivityController>().Eager();
    app.Bind<ApplicationPauseRule>().Eager();
    app.Bind<RegionService>();

    app.BindInstance(StringTables::Shared());
    app.Bind<LanguageProvider>();
    app.Bind<LocalizationManager>().As<ILocalizationManager>().Eager();
    Behaviour::Link<LocalizationSelector>();
}

} // namespace Code
