#include "core/Game.h"
#include "platform/Log.h"
#include "platform/Mixer.h"
#include "platform/SoundOutput.h"

#include <QGuiApplication>
#include <QSocketNotifier>

#include <csignal>
#include <unistd.h>

using namespace Code;

namespace {

// Ctrl-C and the end of the session end the game as its window's close button does; a second one ends it at once.
void ListenToSignals()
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
    QObject::connect(heard, &QSocketNotifier::activated, qApp, &QCoreApplication::quit);
}

} // namespace

int main(int argc, char** argv)
{
    QGuiApplication app(argc, argv);
    app.setApplicationName("lamplight");
    ListenToSignals();
    Log::CaptureQt();
    FrameLoop loop;
    Game game;
    const SoundOutput sound(game.Application().Get<Mixer>());
    game.Start();
    loop.Run();
    return app.exec();
}
