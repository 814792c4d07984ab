// The content builder's window, or what `Help` tells, without one.

#include "builder/BuildAll.h"
#include "builder/BuilderBindings.h"
#include "builder/BuilderSettings.h"
#include "builder/ConsoleLog.h"
#include "builder/StoryBuilder.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/common/Explain.h"
#include "builder/common/SilenceWatch.h"
#include "builder/legacy/LegacyFiles.h"
#include "core/CoreBindings.h"
#include "platform/FitOnScreen.h"
#include "platform/Log.h"
#include "platform/Text.h"
#include "reader/WithoutScreen.h"
#include "start/Game.h"

#include <QGuiApplication>

#include <unistd.h>

#include <cstdio>

using namespace Code;

namespace {

// Runs the content builder in one of two ways: without arguments it opens a window on the
// builder's scene, and with some it does one job in the terminal and exits with 0 or 1. `main`
// answers a request for help first, then reads the settings and picks the way. In a terminal run a
// timer steps the frame loop while Qt's event loop turns, and the job goes on as a coroutine
// meanwhile. Its errors stay in the task until that has ended, and are printed then.
constexpr auto Help = R"(./run builder                          окно сборщика
./run builder check [STORY]            говорит, что в историях исправить, и ничего не публикует
./run builder STORY                    собирает историю с этим id, и скрытое в ней, и публикует её
./run builder all                      то же со всем, что видят игроки; скрытые серии их историй готовы заранее
./run builder legacy FOLDER [stories] [chapters]
                                       файлы меню для старой игры; stories: и скрытые истории, chapters: и
                                       скрытые серии
Код 1: что-то не удалось. Откуда содержимое и куда публикация: AdminPanelDeploy и BundlesDeploy в LAMPLIGHT_SETTINGS.
)";

// Throws at the first word that is not in `known`, with the help after it. Without a list nothing
// is known, so a single word is enough to fail.
void RequireKnown(const QStringList& words, const QStringList& known = {})
{
    for (const auto& word : words)
        if (!known.contains(word))
            throw std::runtime_error(("Не понимаю «" + word + "»\n\n" + Help).toStdString());
}

// The words come by value because the coroutine outlives the temporary list it is called with;
// `app` is a reference and must live until the task has ended. Word 0 is the program, 1 the job or
// a story's id, 2 a folder or the story to check. A missing word reads as empty.
Task<> Build(Container& app, QStringList arguments)
{
    const auto what = arguments.value(1), folder = arguments.value(2);
    if (what == "legacy" && folder.isEmpty())
        throw std::runtime_error(std::string("В какую папку?\n\n") + Help);
    if (what == "legacy")
        RequireKnown(arguments.mid(3), {"stories", "chapters"});
    else // whoever means one story mustn't publish all
        RequireKnown(arguments.mid(what == "check" ? 3 : 2));
    co_await PrepareBuilder(app);
    if (what == "check") {
        // Stays true when no story is named, which means all of them. For `check abc` the
        // conversion clears it, and the call below then throws, so the 0 of a failed conversion
        // never reaches the check.
        bool isNumber = true;
        const auto story = folder.isEmpty() ? std::nullopt : std::optional(folder.toInt(&isNumber));
        if (!isNumber)
            RequireKnown({folder});
        co_return co_await CheckAll(app, story);
    }
    if (what == "all")
        co_return co_await BuildAll(app);
    auto& builder = app.Get<StoryBuilder>();
    const auto stories = co_await builder.Load(true, true, {}); // connects, too
    if (what == "legacy") {
        // `legacy out chapters` leaves only "chapters" here, which gives {false, true}: the order
        // is stories, then chapters.
        const auto hidden = arguments.mid(3);
        co_await app.Get<LegacyFiles>().DownloadMainMenuFiles(
            folder, {hidden.contains("stories"), hidden.contains("chapters")}, {});
        co_return co_await app.Get<LegacyFiles>().DownloadOutfitSetsFiles(folder, {});
    }
    // Ids are compared as text, so a mistyped job such as `al` needs no parsing: it matches no
    // story and ends in the error below.
    const auto isMeant = [&](const auto& story) { return QString::number(story.Story->id) == what; };
    const auto story = std::ranges::find_if(stories, isMeant);
    if (story == stories.end())
        throw std::runtime_error(("Нет такой истории: " + what + "\n\n" + Help).toStdString());
    co_await builder.Build(*story, {});
    const QString help = "./run builder all";
    builder.TellMissingCard(*story->Story, "Меню собирает " + help);
    co_await app.Get<CatalogueBuilder>().TellOld(app.Get<MenuAssetsDownloader>(), help, story->Story->id, {});
}

// Nobody sees its frames, so what the network and workers bring needn't wait for the next one.
void RunQuickly(QTimer& steps, FrameLoop& loop)
{
    using Clock = std::chrono::steady_clock;
    // `last` lives in the lambda from one tick to the next, so each step gets the time that has
    // really passed: ticks at 10 ms and 13 ms give a step of 3 ms, however late the timer is.
    QObject::connect(&steps, &QTimer::timeout, &loop, [&loop, last = Clock::now()]() mutable {
        const auto now = Clock::now();
        loop.Step(now - std::exchange(last, now));
    });
    steps.start(1ms);
}

// Starts the job, turns the event loop until it is done, then turns its outcome into the exit
// code.
int BuildWithoutWindow(QGuiApplication& app, FrameLoop& loop, const AppSettingsConfig& settings)
{
    Log::SetPrinting(false); // the job tells what matters
    const auto services = Container::Create();
    ComposeWithoutScreen(*services, settings, ReadServerAddresses());
    BindBuilder(*services);
    auto* const mistakes = app.arguments().value(1) == "check" ? stdout : stderr; // a check is asked for them
    auto* const progress = isatty(STDERR_FILENO) ? stderr : stdout;               // a terminal, if one of them is
    ConsoleLog console(services->Get<JobLog>(), stdout, mistakes, progress);
    QTimer steps;
    RunQuickly(steps, loop);
    const auto built = services->Get<SilenceWatch>().UntilInVain(Build(*services, app.arguments()));
    // A quit before `exec` has no effect in Qt, so a job that fails at once must not call it
    // directly; it is posted to the loop instead.
    built.WhenDone([&] { loop.Post([&] { app.quit(); }); });
    app.exec();
    steps.stop();
    console.EndProgress();
    int code = 0;
    try {
        // Rethrows what the job threw, wrong arguments included. The catch sets a code rather than
        // returning, so the services are disposed of after a failure as well.
        built.Result();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", qUtf8Printable(Printable(Explain(error))));
        code = 1;
    }
    services->Dispose();
    return code;
}

int OpenWindow(QGuiApplication& app, FrameLoop& loop, const AppSettingsConfig& settings)
{
    Game game(ReadServerAddresses(), settings);
    BindBuilder(game.Application());
    // The scene must be known under this name before `Start` asks for it.
    game.Application().Get<Scenes>().Add("Scenes/BundleDownloaderScene", BindBuilderScene);
    game.Start("Scenes/BundleDownloaderScene");
    game.Window().setTitle("Lamplight: сборка историй");
    game.Window().resize(1600, 900);
    FitOnScreen(game.Window());
    loop.Run();
    return app.exec();
}

} // namespace

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    app.setApplicationName("lamplight-builder");
    Log::CaptureQt();
    FrameLoop loop;
    // Comes before the settings are read, so that help is there even when they are broken.
    if (QStringList{"help", "-h", "--help"}.contains(app.arguments().value(1))) {
        std::fputs(Help, stdout);
        return 0;
    }
    try {
        RequireKnownDeployments();
        auto settings = ReadAppSettings();
        // Replaces whatever the settings say, for the window and the terminal alike.
        settings.ContentDelivery = ContentDelivery::Server;
        if (app.arguments().size() > 1)
            return BuildWithoutWindow(app, loop, settings);
        return OpenWindow(app, loop, settings);
    } catch (const std::exception& error) { // of the settings
        std::fprintf(stderr, "%s\n", qUtf8Printable(Printable(Explain(error))));
        return 1;
    }
}
