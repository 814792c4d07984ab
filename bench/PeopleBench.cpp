/*
 * Measures how long it takes until a person of twelve pictures can be shown, and how much of that
 * the main thread works. ActorSpritesStorage asks SpritesFromFiles for the pictures, which reads
 * and decodes them on workers and keeps them. The benchmark steps the frame loop itself until the
 * person is done.
 */
#include "characters/actors/ActorSpritesStorage.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"
#include "platform/ThreadTime.h"
#include "tests/ui/FakeSprites.h"

#include <benchmark/benchmark.h>

using namespace Code;

namespace {

// Files of the device, each decoded once.
struct SpritesFromFiles : FakeSprites
{
    // Belongs to one sprites object, and each round makes a new one, so nothing decoded in an
    // earlier round is found here.
    std::map<QString, QImage> known;

    Task<QImage> CreateSpriteFromPath(QString path, AssetsGroups, std::stop_token, QSize) override
    {
        if (!known.contains(path))
            known[path] = co_await OnWorker([path] { return DecodeImage(ReadFile(path)); });
        co_return known[path];
    }
};

// Two pictures each for body, costume, emotion and hair, and four accessories. The face alone
// depends on the argument, so two looks share the other eleven.
PersonLayers TwelveLayers(const QString& face)
{
    PersonLayers look;
    const auto add = [](std::vector<OrderedImagePath>& kind, const QString& name, int order) {
        kind.push_back({SOURCE_FOLDER "/devserver/content/media/img/look/vera/" + name + ".webp", order});
    };
    add(look.Body, "body_1", 100);
    add(look.Body, "soot", 420);
    add(look.Costume, "costume_1", 300);
    add(look.Costume, "costume_5", 310);
    add(look.Emotion, face, 400);
    add(look.Emotion, "makeup_1_happy", 410);
    add(look.HairStyle, "hair_1_back", 50);
    add(look.HairStyle, "hair_1", 600);
    for (const int accessory : {1, 2, 4, 6})
        add(look.Accessory, QString("accessory_%1").arg(accessory), 700 + accessory);
    return look;
}

// Under 80 ms with all to be decoded, half of that with only the face; less than 10 ms of it on the main thread.
void APersonOfTwelveLayers(benchmark::State& state)
{
    const bool isOnlyFaceNew = state.range(0);
    FrameLoop loop;
    Seconds onMainThread{};
    for (auto _ : state) {
        state.PauseTiming();
        SpritesFromFiles sprites;
        ActorSpritesStorage people;
        people.Construct(sprites);
        const auto show = [&](const QString& face) {
            const auto person = people.GetPerson(TwelveLayers(face));
            while (!person.IsDone()) {
                // Sleeping between the steps keeps the waiting itself from counting as work of the
                // main thread.
                QThread::usleep(100);
                loop.Step();
            }
            return person.Result();
        };
        // Shown before the clock goes on: this leaves just face_sad to be decoded in the measured
        // part.
        if (isOnlyFaceNew)
            show("face_happy");
        state.ResumeTiming();
        const auto before = ThreadTime();
        benchmark::DoNotOptimize(show("face_sad"));
        onMainThread += ThreadTime() - before;
    }
    // Seconds become milliseconds and are divided by the rounds: 0.05 s over 10 rounds gives 5.
    state.counters["main_thread_ms"] =
        benchmark::Counter(onMainThread.count() * 1000, benchmark::Counter::kAvgIterations);
}
// Real time, because the decoding happens on other threads while this one sleeps.
BENCHMARK(APersonOfTwelveLayers)->ArgName("only_face")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
