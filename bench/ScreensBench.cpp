#include "platform/ThreadTime.h"
#include "tests/support/PlayedGame.h"

#include <QEventLoop>
#include <QGuiApplication>
#include <QProcess>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <ctime>

using namespace Code;

namespace {

// The game in a phone's window, with a server of its own, as a player sees it.
struct Visit
{
    FrameLoop loop;
    PlayedGame game;

    Visit()
    {
        game.Journey().SetPatience(1min);
        game.Open();
        loop.Run();
        Play("size 540 960\nsee guest\ngone LoadingScreen\nwait 1");
    }
    ~Visit() { loop.Stop(); }
    void Play(const QString& steps)
    {
        const auto played = game.Journey().Play(steps);
        QEventLoop waiting;
        played.WhenDone([&] { loop.Post([&] { waiting.quit(); }); });
        waiting.exec();
        played.Result();
    }
    // From a tap until that can be seen. Notes the longest that the main thread worked without drawing.
    Seconds Time(const QString& tap, const QString& seen)
    {
        Play(tap);
        auto worked = ThreadTime();
        const auto frames = loop.LateUpdating.Subscribe([&] {
            const auto now = ThreadTime();
            longestFrame = std::max(longestFrame, now - std::exchange(worked, now));
        });
        const auto start = std::chrono::steady_clock::now();
        Play(seen);
        return std::chrono::steady_clock::now() - start;
    }

    Seconds longestFrame{};
};

bool CanBePlayed(benchmark::State& state)
{
    if (QGuiApplication::platformName() == "offscreen")
        state.SkipWithError("needs a display: run it with xvfb-run");
    return QGuiApplication::platformName() != "offscreen";
}

constexpr auto Menu = "enter\n";
constexpr auto Story = "enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n";

// Nobody touches anything: how much of a core it takes, and how many frames it draws a second.
void AtRest(benchmark::State& state, const char* place, const char* further)
{
    if (!CanBePlayed(state))
        return;
    Visit visit;
    visit.Play(QString(place) + further + "\nwait 40"); // what invites has done so
    int frames = 0;
    const auto counting =
        QObject::connect(&visit.game.Running().Window(), &QQuickWindow::frameSwapped, &visit.loop, [&] { ++frames; });
    double processor = 0, seconds = 0;
    for (auto _ : state) {
        const auto begin = std::clock();
        const auto start = std::chrono::steady_clock::now();
        visit.Play("wait 10");
        processor += double(std::clock() - begin) / CLOCKS_PER_SEC;
        seconds += Seconds(std::chrono::steady_clock::now() - start).count();
    }
    QObject::disconnect(counting);
    state.counters["percent_of_a_core"] = 100 * processor / seconds;
    state.counters["frames_a_second"] = frames / seconds;
}
// The floor for the others.
BENCHMARK_CAPTURE(AtRest, AStillSlide, Story, "slide 101039\nsee Сорок два")->Iterations(1)->Unit(benchmark::kSecond);
// Under 5 percent, as is whatever lies over it.
BENCHMARK_CAPTURE(AtRest, TheMenu, Menu, "")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(AtRest, TheSettings, Menu, "tap settings")->Iterations(1)->Unit(benchmark::kSecond);
// At most thirty frames a second.
BENCHMARK_CAPTURE(AtRest, ASlideWithSparks, Story, "")->Iterations(1)->Unit(benchmark::kSecond);

// How long it takes, and the longest that the main thread worked without drawing.
void FromTapTo(benchmark::State& state, const char* before, const char* tap, const char* seen)
{
    if (!CanBePlayed(state))
        return;
    Seconds longest{};
    for (auto _ : state) {
        Visit visit;
        visit.Play(before);
        state.SetIterationTime(visit.Time(tap, seen).count());
        longest = std::max(longest, visit.longestFrame);
    }
    state.counters["longest_frame_ms"] = longest / 1ms;
}
// Under 800 ms, no frame over 50.
BENCHMARK_CAPTURE(FromTapTo, TheMenu, "", "tap guest", "see tileOutfits\ngone LoadingScreen")
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
// Under 700 ms.
BENCHMARK_CAPTURE(FromTapTo, TheTitleCard,
    "enter\ntap Все истории\ntap Фонарщица\ntap play\nsee beginChapter\nrestart\nenter\ntap Все истории\ntap "
    "Фонарщица\nwait 2",
    "tap play", "see beginChapter")
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

// For somebody with so many saves, in a catalogue of a hundred and fifty stories: how long it takes from a start to the
// menu, from there to a story's page, and from "Read" to the story.
void WithSaves(benchmark::State& state)
{
    if (!CanBePlayed(state))
        return;
    const QTemporaryDir folder;
    const auto content = folder.filePath("content");
    if (QProcess::execute(SOURCE_FOLDER "/devserver/content/many", {"150", content}) != 0)
        return state.SkipWithError("can't make the stories");
    qputenv("LAMPLIGHT_CONTENT", content.toUtf8());
    Visit visit;
    qunsetenv("LAMPLIGHT_CONTENT");
    visit.Play("enter\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nrestart\nmenu\n");
    visit.Play(QString("server begun %1\nrestart\nmenu\nwait 20").arg(state.range(0)));
    for (auto _ : state) {
        visit.longestFrame = {};
        state.SetIterationTime(visit.Time("restart", "see MainMenuScreen\ngone LoadingScreen").count());
        visit.Play("menu\nwait 3");
        state.counters["page_ms"] = visit.Time("tap Фонарщица", "see play") / 1ms;
        state.counters["read_ms"] = visit.Time("tap play", "see beginChapter") / 1ms;
        state.counters["longest_frame_ms"] = visit.longestFrame / 1ms;
    }
}
// The first is the floor: none of the others takes half a second more.
BENCHMARK(WithSaves)->Arg(0)->Arg(10)->Arg(100)->Arg(1000)->Iterations(1)->UseManualTime()->Unit(
    benchmark::kMillisecond);

} // namespace
