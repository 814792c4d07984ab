/*
 * Drives everything that happens over time on one thread. A timer calls Tick, which measures the
 * time passed, hands it to Step and arms the timer again; without Run, Step is called by hand.
 * Step moves the clocks first, then runs posted work, behaviours, waiting tasks and destruction in
 * a fixed order. Other threads hand work over through Post, whose queue has a lock; the other
 * lists have none and belong to the loop's thread.
 */
#include "platform/FrameLoop.h"

#include "platform/Behaviour.h"
#include "platform/IsEnding.h"

#include <QCoreApplication>
#include <QScopeGuard>
#include <QThreadPool>

namespace Code {

namespace {

// One loop for each thread, whereas isEnding is shared by all threads and so is atomic.
thread_local FrameLoop* current = nullptr;
std::atomic<bool> isEnding = false;

// Posts itself again in each step until the time has come. With a delay of 0.04 s from real time
// 1.0 and steps of 1/60 s, the result arrives in the third step, at 1.05.
void BringAt(FrameLoop& loop, Seconds time, const std::function<void()>& result)
{
    if (loop.WorkersTake && loop.RealTime() < time)
        loop.Post([&loop, time, result] { BringAt(loop, time, result); });
    else
        result();
}

} // namespace

FrameLoop::FrameLoop()
{
    Q_ASSERT(!current);
    current = this;
    _timer.setTimerType(Qt::PreciseTimer);
    _timer.setSingleShot(true);
    connect(&_timer, &QTimer::timeout, this, &FrameLoop::Tick);
    if (auto* program = QCoreApplication::instance())
        program->installEventFilter(this);
}

FrameLoop::~FrameLoop()
{
    // Before current is cleared, since what is called off may still ask for Current().
    EndWaits();
    current = nullptr;
}

// Lists and Loaders of a template delete by themselves what they have made. Its behaviours are told here, while it is
// still whole.
bool FrameLoop::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::DeferredDelete)
        if (auto* item = qobject_cast<QQuickItem*>(watched))
            Behaviour::TellDestroyed(*item);
    return false;
}

void FrameLoop::EndWaits()
{
    // Otherwise held results would post themselves again for ever, as real time stands still here,
    // and the loop below would not end.
    WorkersTake = nullptr;
    isEnding = true;
    const auto ended = qScopeGuard([] { isEnding = false; });
    // What is called off may begin something else on its way out, so this goes on until nothing waits any more.
    while (true) {
        QThreadPool::globalInstance()->waitForDone();
        if (_posted.empty() && _nextFrame.empty() && _gameClock.waiting.empty() && _realClock.waiting.empty())
            return;
        RunPosted();
        // Each container is emptied before its old contents are destroyed, so waits that begin
        // during that land in the new one and are met in the next round.
        std::exchange(_nextFrame, {});
        std::exchange(_gameClock.waiting, {});
        std::exchange(_realClock.waiting, {});
    }
}

FrameLoop& FrameLoop::Current()
{
    if (!current)
        throw std::logic_error("this thread has no frame loop");
    return *current;
}

bool FrameLoop::Exists()
{
    return current;
}

QDateTime FrameLoop::Now() const
{
    // After Step(2s) by hand this is two seconds past _created, however long the step really took.
    const auto now = _isRunByHand ? _created.addMSecs(_realTime / 1ms) : QDateTime::currentDateTimeUtc();
    return now.addMSecs(_clockMoved / 1ms);
}

void FrameLoop::Run()
{
    _isRunByHand = false;
    _last = _next = std::chrono::steady_clock::now();
    _timer.start(0);
}

void FrameLoop::Stop()
{
    _timer.stop();
}

void FrameLoop::Tick()
{
    const auto now = std::chrono::steady_clock::now();
    // Counted from the planned time and not from now, so that small delays of the timer don't add
    // up.
    _next += std::chrono::duration_cast<std::chrono::nanoseconds>(Frame);
    if (_next < now)
        _next = now; // late: no catching up
    Step(now - std::exchange(_last, now));
    Arm();
}

void FrameLoop::Arm()
{
    constexpr std::chrono::milliseconds leastRest(6); // Qt draws 5 ms after something has changed
    // If a step ends 4 ms into its 16.67 ms, the timer rests 13 ms; if it ends after 14 ms, it
    // still rests 6.
    const auto rest = std::chrono::round<std::chrono::milliseconds>(_next - std::chrono::steady_clock::now());
    _timer.start(std::max(leastRest, rest));
}

void FrameLoop::Step(Seconds passed)
{
    ++_frames;
    _realDelta = passed;
    _gameDelta = passed * _timeScale;
    _realTime += _realDelta;
    _gameTime += _gameDelta;

    RunPosted();
    StartBehaviours();
    ForEachActive(&Behaviour::Update);
    Updating.TellAll("Update");
    // Taken out first: a task that waits for the next frame again goes into the new queue and not
    // into this round.
    for (const auto waiting = std::exchange(_nextFrame, {}); const auto& one : waiting)
        one.source.Finish();
    _gameClock.Wake(_gameTime);
    _realClock.Wake(_realTime);
    Tweening.TellAll("Tweens");
    ForEachActive(&Behaviour::LateUpdate);
    LateUpdating.TellAll("LateUpdate");
    DestroyMarked();
}

void FrameLoop::Post(std::function<void()> work)
{
    const std::lock_guard lock(_postedLock);
    _posted.push_back(std::move(work));
}

void FrameLoop::Bring(std::function<void()> result)
{
    // WorkersTake is asked inside the posted work, so on the loop's thread, and the delay counts
    // from the step that picks the result up.
    Post([this, result = std::move(result)] {
        if (WorkersTake)
            BringAt(*this, _realTime + WorkersTake(), result);
        else
            result();
    });
}

void FrameLoop::RunPosted()
{
    std::vector<std::function<void()>> posted;
    {
        // The lock covers the swap only. Work may call Post itself, which would deadlock on a held
        // mutex; what it posts runs in the next step.
        const std::lock_guard lock(_postedLock);
        posted.swap(_posted);
    }
    for (const auto& work : posted)
        Guarded("FrameLoop", work);
}

void FrameLoop::StartBehaviours()
{
    std::erase(_behaviours, nullptr);
    // By index, because growth of the vector would invalidate iterators. What Start adds is
    // started in this same pass.
    for (size_t i = 0; i < _behaviours.size(); ++i) // Start may add more
        if (auto* one = _behaviours[i]; one && one->_enabled && !one->_started) {
            one->_started = true;
            Guarded(one->metaObject()->className(), [one] { one->Start(); });
        }
}

void FrameLoop::ForEachActive(void (Behaviour::*phase)())
{
    // The count is fixed beforehand, so behaviours added during the phase are left out; they
    // haven't had their Start yet.
    for (size_t i = 0, count = _behaviours.size(); i < count; ++i)
        if (auto* one = _behaviours[i]; one && one->_enabled && one->_started)
            Guarded(one->metaObject()->className(), [one, phase] { (one->*phase)(); });
}

void FrameLoop::DestroyMarked()
{
    for (size_t i = 0; i < _marked.size(); ++i) // OnDestroy may destroy more
        if (auto* one = _marked[i]) {
            Behaviour::TellDestroyed(*one);
            delete one;
        }
    _marked.clear();
}

Task<> FrameLoop::Clock::Wait(Seconds until, const std::stop_token& stop)
{
    // On the heap because a Waiting can't be moved: its stop callback refers to its own source.
    // The pointer lets Wake take it out of the map.
    return waiting.emplace(until, std::make_unique<Waiting>(stop))->second->source.GetTask();
}

void FrameLoop::Clock::Wake(Seconds now)
{
    const auto due = waiting.upper_bound(now + 1us); // for rounding: sixty frames must make a whole second
    // Moved out and erased before any is finished, since a finished task may wait again and so
    // change the map.
    std::vector<std::unique_ptr<Waiting>> woken;
    for (auto one = waiting.begin(); one != due; ++one)
        woken.push_back(std::move(one->second));
    waiting.erase(waiting.begin(), due);
    for (const auto& one : woken)
        one->source.Finish();
}

Task<> FrameLoop::WaitForFrame(const std::stop_token& stop)
{
    // A deque grows without moving its elements, which Waiting doesn't allow.
    return _nextFrame.emplace_back(stop).source.GetTask();
}

Task<> FrameLoop::WaitForTime(Seconds duration, const std::stop_token& stop)
{
    // Counts from the time of the current step: a wait of 1 s begun at 2.0 ends in the first step
    // that reaches 3.0. With a time scale of 0 it stays pending.
    return _gameClock.Wait(_gameTime + duration, stop);
}

Task<> FrameLoop::WaitForRealTime(Seconds duration, const std::stop_token& stop)
{
    return _realClock.Wait(_realTime + duration, stop);
}

Task<> WaitUntil(std::function<bool()> isSo, std::stop_token stop)
{
    // Condition and token are taken by value, as the coroutine may outlive the call that began it.
    while (!isSo())
        co_await NextFrame(stop);
}

bool IsEnding()
{
    return isEnding;
}

void RunOnWorker(std::function<void()> work)
{
    // The same pool that EndWaits waits for, so jobs begun here have brought their results before
    // the loop goes.
    QThreadPool::globalInstance()->start(std::move(work));
}

} // namespace Code
