#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace {

// From the start of a program to its first picture. Qt tells of each; the game's log lets that through when it is told
// to.
void StartOf(benchmark::State& state, const char* program)
{
    if (!qEnvironmentVariableIsSet("DISPLAY"))
        return state.SkipWithError("needs a display: run it with xvfb-run");
    const QTemporaryDir device;
    const auto settings = device.filePath("settings.json");
    if (QFile file(settings); !file.open(QFile::WriteOnly) || file.write(R"({"EnableLogMessages": true})") < 0)
        return state.SkipWithError("can't write to the temporary folder");
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.remove("QT_QPA_PLATFORM");
    environment.insert("XDG_DATA_HOME", device.path());
    environment.insert("LAMPLIGHT_SETTINGS", settings);
    environment.insert("QT_LOGGING_RULES", "qt.scenegraph.time.renderloop=true");

    for (auto _ : state) {
        QProcess process;
        process.setProcessEnvironment(environment);
        process.setProcessChannelMode(QProcess::MergedChannels);
        const auto start = std::chrono::steady_clock::now();
        process.start(QCoreApplication::applicationDirPath() + '/' + program, QStringList());
        QByteArray told;
        const auto isPicture = [&] { return told.count("frame rendered") >= 2; }; // the first is always empty
        while (!isPicture() && process.waitForReadyRead(20'000))
            told += process.readAll();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        process.kill();
        process.waitForFinished();
        if (!isPicture())
            return state.SkipWithError("there was no picture");
    }
}

// The floor for the next one.
BENCHMARK_CAPTURE(StartOf, ABareWindow, "bare_window")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(10);
// At most twice the bare window.
BENCHMARK_CAPTURE(StartOf, TheGame, "lamplight-game")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(10);

} // namespace
