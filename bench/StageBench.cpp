/*
 * Measures what a visible Stage costs when it animates, carries a vignette, changes slides and
 * runs through hundreds of them. ShownStage holds the window, the frame loop and the stage; its
 * Show swaps the background and its Draw renders a fixed number of frames and returns the
 * processor time of one. Each benchmark builds its own ShownStage, after checking for a display,
 * and reports through counters. Two of them divide a busy picture by a calm one from the same run,
 * so the result depends less on the machine.
 */
#include "platform/Container.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/Picture.h"
#include "platform/Templates.h"
#include "platform/ThreadTime.h"
#include "story/stage/Stage.h"

#include <QGuiApplication>
#include <QQmlListReference>
#include <QQuickView>
#include <QThread>

#include <benchmark/benchmark.h>

#include <ctime>

void qml_register_types_Platform();
void qml_register_types_Game();

using namespace Code;

namespace {

BackgroundSprite Load(const QString& name)
{
    return {name, DecodeImage(ReadFile(SOURCE_FOLDER "/devserver/content/media/img/" + name + ".webp"))};
}

// Puts all sprites into one group in the order given, so that they are layers of a single
// background. The list is taken by value because its sprites are moved out.
std::vector<BackLayerGroup> Layers(BackgroundSprites sprites)
{
    BackLayerGroup pictures;
    for (auto& sprite : sprites)
        pictures.Layers.push_back({.Sprite = std::move(sprite)});
    return {pictures};
}

// The stage in a window, drawn frame by frame.
struct ShownStage
{
    // The order of these members matters: templates borrows the engine of view, and stage is
    // created from templates and services.
    FrameLoop loop;
    QQuickView view;
    Templates templates{*view.engine()};
    std::shared_ptr<Container> services = Container::Create();
    Stage& stage;
    Picture person;

    // The comma operator makes Register run before Create, so the QML types are known when the
    // stage is built.
    ShownStage() : stage((Register(), templates.Create<Stage>("Stage", *services)))
    {
        view.resize(540, 960);
        stage.setParentItem(view.contentItem());
        stage.setSize({540, 960});
        person.SetImage(Load("look/vera/costume_1").Image);
        person.setSize({448, 797});
        QQmlListReference(&stage, "people").append(&person);
        view.show();
        Show({Load("bg/canal_night")}, false);
        // Ten frames go by unmeasured, which keeps the work of the first picture out of the
        // figures.
        Draw(10);
    }
    // Members are destroyed after this body, so the person leaves the item tree while the stage
    // and the view still exist.
    ~ShownStage() { person.setParentItem(nullptr); }
    static void Register()
    {
        qml_register_types_Platform();
        qml_register_types_Game();
    }
    void Show(BackgroundSprites sprites, bool withAnimation)
    {
        const auto shown = stage.Background().ConfigureLayers(Layers(std::move(sprites)), withAnimation);
        while (!shown.IsDone())
            loop.Step();
    }
    // Milliseconds of the whole program's work for each.
    double Draw(int frames, bool isPersonMoving = false)
    {
        int drawn = 0;
        // With view as the context the counter runs in the view's thread, even if a render thread
        // emits the signal, so drawn needs no lock.
        const auto counting = QObject::connect(&view, &QQuickWindow::frameSwapped, &view, [&] { ++drawn; });
        // This is processor time, not time on the clock. With 0.1 s of it spent on 25 frames the
        // result is 1000 * 0.1 / 25 = 4 ms.
        const auto before = std::clock();
        for (int frame = 0; frame < frames; ++frame) {
            loop.Step();
            if (isPersonMoving)
                person.setX(frame % 50);
            view.update();
            // Frame 0 waits until drawn is 1, frame 1 until it is 2, so no frame is requested
            // before the last one was swapped.
            while (drawn <= frame)
                QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        }
        // The lambda refers to the local drawn, so it must not outlive this call.
        QObject::disconnect(counting);
        return 1000. * double(std::clock() - before) / CLOCKS_PER_SEC / frames;
    }
};

// SkipWithError only marks the run as failed; the caller still has to return by itself.
bool HasDisplay(benchmark::State& state)
{
    if (QGuiApplication::platformName() == "offscreen")
        state.SkipWithError("needs a display: run it with xvfb-run");
    return QGuiApplication::platformName() != "offscreen";
}

// A layer that fades, a zoom and a shake, all at once: at most 2.5 times the still picture.
void AStageInMotion(benchmark::State& state)
{
    if (!HasDisplay(state))
        return;
    ShownStage shown;
    const auto canal = Load("bg/canal_night"), lamps = Load("bg/canal_night_lamps");
    double still = 0, moving = 0;
    for (auto _ : state) {
        still += shown.Draw(25);
        shown.Show({canal, lamps}, true);
        auto effects = EffectsParamsBuilder::WithShake({}, 1, 1, false, 0);
        // Zoom is added to the parameters that already hold the shake, so one SetEffects starts
        // both.
        effects = EffectsParamsBuilder::WithZoom(effects, ZoomPivot::Center, 1, 1.2);
        shown.stage.Background().SetEffects(effects);
        moving += shown.Draw(25);
        // The next still measurement needs the plain picture again; these 150 frames are in
        // neither sum.
        shown.Show({canal}, false);
        shown.Draw(150);
    }
    state.counters["still_ms"] = benchmark::Counter(still, benchmark::Counter::kAvgIterations);
    // Both sums have the same number of terms, so they divide without averaging: 10 and 22 give
    // 2.2.
    state.counters["times"] = moving / still;
}
BENCHMARK(AStageInMotion)->Iterations(5)->Unit(benchmark::kMillisecond);

// Over somebody who moves: at most twice the same without it.
void AVignette(benchmark::State& state)
{
    if (!HasDisplay(state))
        return;
    ShownStage shown;
    double without = 0, with = 0;
    for (auto _ : state) {
        // The person moves in both measurements, which leaves the vignette as their only
        // difference.
        without += shown.Draw(30, true);
        shown.stage.SetVignette(EffectImpactLevel::Medium);
        with += shown.Draw(30, true);
        shown.stage.SetVignette(EffectImpactLevel::None);
        shown.Draw(150);
    }
    state.counters["without_ms"] = benchmark::Counter(without, benchmark::Counter::kAvgIterations);
    state.counters["times"] = with / without;
}
BENCHMARK(AVignette)->Iterations(5)->Unit(benchmark::kMillisecond);

// Another place with a layer over it: it keeps the main thread busy for less than 20 ms.
void ASlideChange(benchmark::State& state)
{
    if (!HasDisplay(state))
        return;
    ShownStage shown;
    // Decoded before the loop, so that reading the files is not counted as part of a change.
    const BackgroundSprites places[] = {{Load("bg/archive_hall"), Load("bg/archive_hall_moonlight")},
        {Load("bg/canal_night"), Load("bg/canal_night_lamps")}};
    double longest = 0;
    size_t place = 0;
    for (auto _ : state) {
        const auto before = ThreadTime();
        const auto change = shown.stage.Background().ConfigureLayers(Layers(places[place++ % 2]), true);
        while (!change.IsDone()) {
            // A pause between the steps keeps this wait from spinning.
            QThread::msleep(1);
            shown.loop.Step();
        }
        shown.Draw(1);
        // Covers one change from the request to its first frame; the 40 frames after it are left
        // out.
        longest = std::max(longest, (ThreadTime() - before) / 1ms);
        shown.Draw(40);
    }
    state.counters["longest_ms"] = longest;
}
BENCHMARK(ASlideChange)->Iterations(20)->Unit(benchmark::kMillisecond);

// Slides over the same ten pictures: after 200 as much memory as after 20.
void ManySlides(benchmark::State& state)
{
    if (!HasDisplay(state))
        return;
    ShownStage shown;
    // The second field of statm is the resident memory in pages, taken here as 4096 bytes each:
    // 50,000 pages are 204.8 MB.
    const auto megabytes = [] { return ReadFile("/proc/self/statm").split(' ').value(1).toLong() * 4096 / 1e6; };
    const QStringList names{"bg/alley_fog", "bg/archive_hall", "bg/ballroom", "bg/canal_night", "bg/rooftop_dawn"};
    for (auto _ : state)
        for (int slide = 1; slide <= 200; ++slide) {
            // A base stays for two slides: 2 and 3 both give index 1, first without the lamps and
            // then with them. Pictures are decoded anew each time, so any that are kept would show
            // in the memory.
            const auto base = Load(names[slide / 2 % names.size()]);
            shown.Show(
                slide % 2 ? BackgroundSprites{base, Load("bg/canal_night_lamps")} : BackgroundSprites{base}, true);
            shown.Draw(2);
            if (slide == 20)
                state.counters["mb_after_20"] = megabytes();
        }
    state.counters["mb_after_200"] = megabytes();
}
BENCHMARK(ManySlides)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
