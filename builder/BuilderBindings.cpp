/*
 * Assembles the builder tool from the game's container: it reads and checks the settings, binds
 * the services and adds the tool's screen. Settings come from a built-in file, with the user's
 * "Builder" section laid over it. A misspelt name there only leaves a remark, while a value of the
 * wrong type stops the tool before the settings are bound. RequireKnownDeployments is stricter
 * about the two deployment names, where a misspelling throws as well.
 */
#include "builder/BuilderBindings.h"

#include "builder/BuilderSettings.h"
#include "builder/JobLog.h"
#include "builder/StoryBuilder.h"
#include "builder/catalogues/CataloguePublisher.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "builder/catalogues/PostersAssetsDownloader.h"
#include "builder/checks/BundleVersionChecker.h"
#include "builder/checks/ChangedTables.h"
#include "builder/checks/Proofreader.h"
#include "builder/checks/ShopReview.h"
#include "builder/checks/SlidesReview.h"
#include "builder/checks/StoryReview.h"
#include "builder/checks/TablesReview.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/Explain.h"
#include "builder/common/SilenceWatch.h"
#include "builder/common/Workplace.h"
#include "builder/files/RegularDownloaderService.h"
#include "builder/legacy/LegacyFiles.h"
#include "builder/manifests/BundlesPublisher.h"
#include "builder/manifests/Delivery.h"
#include "builder/manifests/PublishedBundles.h"
#include "builder/manifests/StoryLists.h"
#include "builder/story/JobCompletion.h"
#include "builder/story/StoryChapterFilesDownloaderService.h"
#include "builder/story/StoryCommonFilesDownloaderService.h"
#include "builder/story/StoryLocalizedCommonFilesDownloaderService.h"
#include "builder/story/StoryPacking.h"
#include "builder/story/StoryPublication.h"
#include "builder/story/TitlePictures.h"
#include "builder/story/VideoClipsDownloaderService.h"
#include "builder/story/WorkChecker.h"
#include "builder/ui/BundleDownloaderBootstrapper.h"
#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleDownloads.h"
#include "core/CoreBindings.h"
#include "features/glossary/GlossaryDtoService.h"
#include "platform/Container.h"
#include "platform/Files.h"
#include "platform/JsonReview.h"
#include "server/INetworkWarningManager.h"
#include "server/RequestService.h"
#include "ui/screens/ScreenBinding.h"

#include <QDir>
#include <QStandardPaths>

void qml_register_types_Builder();

namespace Code {

namespace {

// Those of the game are for players. Here the log tells for what a job waits (SilenceWatch).
struct NoPopups : INetworkWarningManager
{
    void ToggleState(bool) override {}
    bool ShowRequestErrorWidget(const QString&, int, int) override { return false; }
    // Finished at once, so a caller that awaits a popup goes straight on.
    Task<> CreateErrorPopup() override { return Finished(); }
    Task<> CreateUserBannedPopup() override { return Finished(); }
};

struct Deployments
{
    // The type is written with Code:: because the member has the same name and would hide it.
    Code::AdminPanelDeploy AdminPanelDeploy{};
    Code::BundlesDeploy BundlesDeploy{};
};
// Lets Json::Read find the members by name, so a new deployment has to be listed here as well.
BOOST_DESCRIBE_STRUCT(Deployments, (), (AdminPanelDeploy, BundlesDeploy))

// Returns a remark for each misspelt setting. A value of the wrong type throws: with the default in its place the tool
// might publish to another folder.
QStringList TellMisspelt(const Json::Value& settings)
{
    const auto place = [](const std::string& field) { return "BuilderSettings, " + QString::fromStdString(field); };
    // Has to exist before the read below, as it collects what that read could not place.
    const JsonReview review;
    // Only the review is of interest here; the settings that were read are dropped.
    Json::Read<BuilderSettings>(Json::Write(settings));
    // The first misfit ends the job, so misspellings are reported only if all values have the
    // right type.
    for (const auto& [field, what] : review.Misfits)
        throw std::runtime_error((place(field) + ": " + ExplainMisfit(what)).toStdString());
    QStringList told;
    for (const auto& [field, meant] : review.Misspellings)
        told += place(field) + ": такого поля там нет." + TellMeant(field, meant);
    return told;
}

} // namespace

void RequireKnownDeployments()
{
    const auto path = qEnvironmentVariable("LAMPLIGHT_SETTINGS");
    // Without a settings file there are no names to check.
    if (path.isEmpty())
        return;
    const auto fail = [](const std::string& field, const QString& what) {
        throw std::runtime_error("LAMPLIGHT_SETTINGS, " + field + ": " + what.toStdString());
    };
    const JsonReview review;
    // Text that can't be read as Deployments gives the defaults, and the checks below then work on
    // those and on what the review has gathered.
    const auto named = Json::Read<Deployments>(ReadFile(path)).value_or(Deployments());
    for (const auto& [field, meant] : review.Misspellings)
        fail(field, "такого поля там нет." + TellMeant(field, meant));
    for (const auto& [field, what] : review.Misfits)
        fail(field, "подходят Prod и Test");
    // Catches a value that was read without complaint but matches none of the named deployments.
    if (NameOf(named.AdminPanelDeploy).isEmpty() || NameOf(named.BundlesDeploy).isEmpty())
        fail("AdminPanelDeploy, BundlesDeploy", "подходят Prod и Test");
}

BuilderSettings ReadBuilderSettings()
{
    // The built-in file is required: value() throws if it can't be read as JSON.
    auto all = Json::Read<Json::Value>(ReadFile(":/Builder/BuilderSettings.json")).value();
    const auto own = ReadSettings()["Builder"];
    // Each source is checked by itself before they are merged, so an own value can't hide a
    // mistake in the built-in file.
    const auto remarks = TellMisspelt(all) + TellMisspelt(own);
    // Own values win, field by field at the top level: {A: 1, B: 2} with an own {B: 5} becomes {A:
    // 1, B: 5}. Fields that only the built-in file has stay.
    for (const auto& [name, value] : own.Members())
        all.Set(name, value);
    auto settings = Json::Read<BuilderSettings>(Json::Write(all)).value();
    // Set after the final read, which creates a new object and would know nothing of the remarks.
    settings.Remarks = remarks;
    // Relative folders are resolved against the user's data location, not the working directory,
    // so the tool finds them wherever it is started. An absolute path stays as it is.
    const QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    for (auto* folder : {&settings.OutputFolder, &settings.PublishFolder})
        *folder = data.absoluteFilePath(*folder);
    return settings;
}

void BindBuilder(Container& app)
{
    // Takes the place of the game's popups, as there is no player to answer them while a job runs.
    app.Bind<NoPopups>().As<INetworkWarningManager>();
    app.Get<RequestService>().GiveUp();
    // Reading throws on a wrong value, and then none of the bindings below are made.
    app.BindValue(ReadBuilderSettings());
    app.Bind<BundleAddresses>();
    app.Bind<AssetBundlesManifestDownloader>();
    app.Bind<AssetBundleDownloader>();
    app.Bind<BundleCache>();
    app.Bind<BundleDownloads>();
    // A glossary service that is already bound is kept, so whoever prepares the container can
    // supply another one beforehand.
    if (!app.Find<IGlossaryDtoService>())
        app.Bind<GlossaryDtoService>().As<IGlossaryDtoService>();

    // From here on these are the tool's own services, bound by type; a new one has to be added
    // here before Get can find it.
    app.Bind<JobLog>();
    app.Bind<SilenceWatch>();
    app.Bind<Workplace>();
    app.Bind<BuildOrder>();
    app.Bind<Proofreader>();
    app.Bind<ShopReview>();
    app.Bind<SlidesReview>();
    app.Bind<StoryReview>();
    app.Bind<TablesReview>();
    app.Bind<ChangedTables>();
    app.Bind<PublishedBundles>();
    app.Bind<Deliveries>();
    app.Bind<BundlesPublisher>();
    app.Bind<CataloguePublisher>();
    app.Bind<RegularDownloaderService>();
    app.Bind<VideoClipsDownloaderService>();
    app.Bind<TitlePictures>();
    app.Bind<WorkChecker>();
    app.Bind<StoryPacking>();
    app.Bind<StoryChapterFilesDownloaderService>();
    app.Bind<StoryCommonFilesDownloaderService>();
    app.Bind<StoryLocalizedCommonFilesDownloaderService>();
    app.Bind<ServedStories>();
    app.Bind<StoryLists>();
    app.Bind<JobCompletion>();
    app.Bind<StoryPublication>();
    app.Bind<StoryBuilder>();
    app.Bind<TranslationChecks>();
    app.Bind<BundleVersionChecker>();
    app.Bind<LegacyFiles>();
    app.Bind<CatalogueBuilder>();
    app.Bind<MenuAssetsDownloader>();
    app.Bind<OutfitsAssetsDownloader>();
    app.Bind<PostersAssetsDownloader>();
}

void BindBuilderScene(Container& scene)
{
    // The QML types are registered before the screen that is described in QML gets bound.
    qml_register_types_Builder();
    BindScreen<DownloaderController>(scene, "qrc:/Builder/DownloaderController.qml");
    scene.Bind<BundleDownloaderBootstrapper>().Eager();
}

} // namespace Code
