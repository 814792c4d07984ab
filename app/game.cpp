#include "start/Game.h"
#include "content/FileCacheService.h"
#include "platform/FileLock.h"
#include "platform/Files.h"
#include "platform/FitOnScreen.h"
#include "platform/GiveBackMemory.h"
#include "platform/Log.h"
#include "platform/Mixer.h"
#include "platform/SoundOutput.h"
#include "platform/SystemBrowser.h"

#include <QDir>
#include <QEventLoopLocker>
#include <QGuiApplication>
#include <QSocketNotifier>
#include <QStandardPaths>

#include <csignal>
#include <cstdio>
#include <thread>
#include <unistd.h>

using namespace Code;

namespace {

// Ctrl-C and the end of the session end the game as its window's close button does; a second one ends it at once.
void ListenToSignals(QWindow& window)
{
    static int pipe[2];
    if (::pipe(pipe) != 0)
        return;
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, [](int received) {
            std::signal(received, SIG_DFL);
            [[maybe_unused]] const auto written = write(pipe[1], "", 1);
        });
    auto* heard = new QSocketNotifier(pipe[0], QSocketNotifier::Read, qApp);
    QObject::connect(heard, &QSocketNotifier::activated, &window, [&window] {
        char signal = 0;
        [[maybe_unused]] const auto taken = read(pipe[0], &signal, 1);
        window.isVisible() ? void(window.close()) : QCoreApplication::quit();
    });
}

// Unseen, so that another device goes on where the player has stopped here.
Task<> StayUntilSaved(Game& game)
{
    const QEventLoopLocker stay; // once it has gone, the program ends
    co_await game.FinishSaving();
}

// Names of saves are keys to them. The folder around stays open: the content builder publishes from it.
void CloseOwnFolders()
{
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    folder.mkpath(".");
    KeepPrivate(
        {folder.filePath("saves"), folder.filePath("services"), folder.filePath(FileCacheService::CACHE_FOLDER_NAME)});
}

// Two games at once would each write down only what they know of the player themselves. One whose window was closed
// is waited for.
bool IsOpenAlready()
{
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation));
    static std::unique_ptr<QFile> lock;
    const auto end = std::chrono::steady_clock::now() + Game::LongestFarewell + 2s;
    while (!(lock = TryLock(folder.filePath("open"))) && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(50ms);
    return !lock;
}

} // namespace

int main(int argc, char** argv)
{
    GiveBackMemory();
    QGuiApplication app(argc, argv);
    app.setApplicationName("lamplight");
    CloseOwnFolders();
    if (IsOpenAlready()) {
        std::fputs("The game is open already.\n", stderr);
        return 1;
    }
    Log::CaptureQt();
    FrameLoop loop;
    SystemBrowser browser;
    Game game;
    ListenToSignals(game.Window());
    QObject::connect(&app, &QGuiApplication::lastWindowClosed, &app, [&game] { Forget(StayUntilSaved(game)); });
    game.Application().BindInstance(browser);
    std::optional<SoundOutput> sound;
    const auto openSound = [&] { sound.emplace(game.Application().Get<Mixer>()); };
    // Looking for its device would hold up the first picture.
    QObject::connect(&game.Window(), &QQuickWindow::frameSwapped, &app, openSound, Qt::SingleShotConnection);
    game.Start();
    FitOnScreen(game.Window());
    loop.Run();
    const int code = app.exec();
    loop.Stop(); // a browser may still be waited for
    return code;
}
