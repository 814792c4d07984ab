/*
 * Measures the real time between StartTimer and StopTimer and writes the seconds into a label. The
 * first stopwatch to awake is the one that Instance gives out.
 */
#include "features/in_gallery_only/AssetBundlesDebugger.h"

#include "platform/FrameLoop.h"
#include "platform/Ref.h"

namespace Code {

namespace {
Ref<AssetBundlesDebugger> firstStopwatch;
}

AssetBundlesDebugger* AssetBundlesDebugger::Instance()
{
    return firstStopwatch.Get();
}

void AssetBundlesDebugger::Awake()
{
    // A later stopwatch takes the place only when the first is gone.
    if (!firstStopwatch)
        firstStopwatch = this;
}

void AssetBundlesDebugger::StartTimer()
{
    _startTime = FrameLoop::Current().RealTime();
    SetRunning(true);
}

void AssetBundlesDebugger::StopTimer()
{
    const Seconds passed = FrameLoop::Current().RealTime() - _startTime;
    _timerTMP->SetText(QString::number(passed.count()) + " sec");
    SetRunning(false);
}

void AssetBundlesDebugger::SetRunning(bool isRunning)
{
    _isRunning = isRunning;
    emit runningChanged();
}

} // namespace Code
