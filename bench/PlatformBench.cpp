/*
 * Measures the basics that the rest stands on: finding a service in the container, and a step of
 * the frame loop, first with nothing to do and then with many waiting tasks and running tweens.
 */
#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "platform/Tween.h"

#include <benchmark/benchmark.h>

using namespace Code;

namespace {

struct IService
{
    virtual ~IService() = default;
};
struct Service : IService
{
};

// Under 5 ms.
void AHundredThousandResolutions(benchmark::State& state)
{
    // The service is bound in the parent and looked for from the child, so each search has to go
    // beyond the scene's own bindings. 5 ms for all of them is 50 ns for one.
    auto app = Container::Create(), scene = Container::Create(app);
    app->Bind<Service>().As<IService>();
    for (auto _ : state)
        for (int i = 0; i < 100'000; ++i)
            benchmark::DoNotOptimize(scene->Find<IService>());
}
BENCHMARK(AHundredThousandResolutions)->Unit(benchmark::kMillisecond);

// The floor for the next one.
void EmptyFrame(benchmark::State& state)
{
    FrameLoop loop;
    for (auto _ : state)
        loop.Step();
}
BENCHMARK(EmptyFrame)->Unit(benchmark::kMicrosecond);

Task<> WaitForEachFrame(std::stop_token stop)
{
    while (true)
        co_await NextFrame(stop);
}

// Under 150 µs.
void FrameWithAThousandTasksAndAHundredTweens(benchmark::State& state)
{
    FrameLoop loop;
    std::stop_source end;
    double sum = 0;
    for (int i = 0; i < 1000; ++i)
        Forget(WaitForEachFrame(end.get_token()));
    // A thousand hours, so that no tween finishes while it is measured.
    for (int i = 0; i < 100; ++i)
        Tween(0, 1, 1000h, [&](double value) { sum += value; }).Start(end.get_token());
    for (auto _ : state)
        loop.Step();
    benchmark::DoNotOptimize(sum);
    // The tweens refer to sum, which is destroyed before the loop, so they are stopped while it
    // still exists.
    end.request_stop();
}
BENCHMARK(FrameWithAThousandTasksAndAHundredTweens)->Unit(benchmark::kMicrosecond);

} // namespace
