#pragma once

#include "platform/Event.h"
#include "platform/Task.h"

#include <QDateTime>
#include <QObject>
#include <QTimer>

#include <chrono>
#include <deque>
#include <map>
#include <mutex>

namespace Code {

class Behaviour;

using Seconds = std::chrono::duration<double>;
using namespace std::chrono_literals;

// The heartbeat of the program: 60 steps a second, whether or not anything is drawn. Within a step: what worker threads
// and the network brought; Start of new behaviours; Update; waiting tasks; tweens; LateUpdate; destruction. Between two
// steps the window is drawn, also after a long one: whoever changes something and waits for the next frame can be sure
// that it was shown.
// Tests don't run it but call Step, and so jump over any wait.
class FrameLoop : public QObject
{
    Q_OBJECT
public:
    static constexpr Seconds Frame = 1s / 60.0;

    FrameLoop();
    ~FrameLoop() override;
    // The one loop of this thread. There must be one.
    static FrameLoop& Current();
    static bool Exists();

    void Run();
    void Stop();
    // One step by hand; both clocks move by `passed`.
    void Step(Seconds passed = Frame);

    // Game time can be scaled or stopped, real time can't.
    Seconds Time() const { return _gameTime; }
    Seconds RealTime() const { return _realTime; }
    double DeltaTime() const { return _gameDelta.count(); }
    double RealDeltaTime() const { return _realDelta.count(); }
    void SetTimeScale(double scale) { _timeScale = scale; }
    long FrameCount() const { return _frames; }
    // The date and time that days are counted with, in UTC: the system's, or with Step the time that was stepped.
    QDateTime Now() const;
    // For tests and the local game server: moves the date and time that Now tells, and nothing else.
    void MoveClock(Seconds by) { _clockMoved += by; }
    // For tests: how long each result of a worker is held back, in real time. Asked anew for each result.
    std::function<Seconds()> WorkersTake;

    // At the end of the program: calls off everything that still waits, so that it lets go of what it holds.
    void EndWaits();

    // From any thread: runs at the beginning of the next step.
    void Post(std::function<void()> work);
    // The same for a worker's result, which tests can hold back (WorkersTake).
    void Bring(std::function<void()> result);

    // For services; what lives on the screen overrides the functions of Behaviour.
    Event<> Updating;
    Event<> Tweening;
    Event<> LateUpdating;

    Task<> WaitForFrame(const std::stop_token& stop);
    Task<> WaitForTime(Seconds duration, const std::stop_token& stop);
    Task<> WaitForRealTime(Seconds duration, const std::stop_token& stop);

private:
    friend class Behaviour;
    struct Waiting
    {
        explicit Waiting(const std::stop_token& stop) : callOff(stop, CallOff{source}) {}
        struct CallOff
        {
            const TaskSource<>& source;
            void operator()() const { source.Cancel(); }
        };
        TaskSource<> source;
        std::stop_callback<CallOff> callOff;
    };
    struct Clock
    {
        std::multimap<Seconds, std::unique_ptr<Waiting>> waiting;
        Task<> Wait(Seconds until, const std::stop_token& stop);
        void Wake(Seconds now);
    };

    bool eventFilter(QObject* watched, QEvent* event) override;
    void Tick();
    void Arm();
    void RunPosted();
    void StartBehaviours();
    void ForEachActive(void (Behaviour::*phase)());
    void DestroyMarked();

    QTimer _timer;
    std::chrono::steady_clock::time_point _next, _last;
    Seconds _gameTime{}, _realTime{}, _gameDelta{}, _realDelta{};
    const QDateTime _created = QDateTime::currentDateTimeUtc();
    Seconds _clockMoved{};
    bool _isRunByHand = true;
    double _timeScale = 1;
    long _frames = 0;

    std::mutex _postedLock;
    std::vector<std::function<void()>> _posted;
    std::deque<Waiting> _nextFrame;
    Clock _gameClock, _realClock;
    std::vector<Behaviour*> _behaviours; // gone ones are null until the next step
    std::vector<Behaviour*> _marked;
};

inline Task<> NextFrame(const std::stop_token& stop = {})
{
    return FrameLoop::Current().WaitForFrame(stop);
}
// In game time. A wait ends with a frame, and the next one counts from that frame. So a countdown that waits again and
// again takes all its steps, even when a long frame has taken the time of several.
inline Task<> Delay(Seconds duration, const std::stop_token& stop = {})
{
    return FrameLoop::Current().WaitForTime(duration, stop);
}
inline Task<> DelayRealtime(Seconds duration, const std::stop_token& stop = {})
{
    return FrameLoop::Current().WaitForRealTime(duration, stop);
}
// Checks the condition once a frame; returns at once when it is true already. The token must stop before anything is
// destroyed that the condition looks at; behaviours have a WaitUntil of their own, which sees to that.
Task<> WaitUntil(std::function<bool()> isSo, std::stop_token stop);

void RunOnWorker(std::function<void()> work);

// Runs a function on a worker thread; its result comes back at the beginning of a step. A function that has started
// runs to its end; with the token stopped its result is dropped.
template <class Function>
auto OnWorker(Function function, std::stop_token stop = {}) -> Task<std::invoke_result_t<Function>>
{
    using Result = std::invoke_result_t<Function>;
    struct Job
    {
        Function function;
        TaskSource<Result> source;
        std::optional<Details::Stored<Result>> result;
        std::exception_ptr error;

        void Run(const std::stop_token& stop)
        {
            try {
                ThrowIfStopped(stop);
                if constexpr (std::is_void_v<Result>)
                    function(), result.emplace();
                else
                    result.emplace(function());
            } catch (...) {
                error = std::current_exception();
            }
        }
        void HandBack(const std::stop_token& stop)
        {
            if (stop.stop_requested())
                source.Cancel();
            else if (error)
                source.Fail(error);
            else
                source.Finish(std::move(*result));
        }
    };
    auto job = std::make_shared<Job>(Job{std::move(function), {}, {}, {}});
    const auto task = job->source.GetTask();
    RunOnWorker([job = std::move(job), stop, &loop = FrameLoop::Current()]() mutable {
        job->Run(stop);
        loop.Bring([job = std::move(job), stop] { job->HandBack(stop); });
    });
    return task;
}

} // namespace Code
