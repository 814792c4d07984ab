#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace Code {

// Waits that can be cut short, all at once. That is no error: whoever waits only hears of it, and goes on. After a
// Cancel every wait is cut short until Reset.
class DelayWithSilentCancellation : public IDisposable
{
public:
    DelayWithSilentCancellation() = default;
    DelayWithSilentCancellation(const DelayWithSilentCancellation&) = delete;
    DelayWithSilentCancellation& operator=(const DelayWithSilentCancellation&) = delete;
    ~DelayWithSilentCancellation() override { Dispose(); }

    // In game time. True when it was cancelled.
    Task<bool> WaitForSeconds(float duration) { return IsCancelled(Delay(Seconds(duration), Token())); }
    void Cancel()
    {
        auto source = cts; // a wait that ends may reset it
        if (source.request_stop() && std::exchange(_isFirst, false))
            Log::Info("DelayWithSilentCancellation Canceled");
    }
    void Reset()
    {
        if (!cts.stop_requested())
            return;
        _isFirst = false;
        cts = {};
    }
    // A token that is asked for after Dispose never stops.
    std::stop_token Token() const { return cts.get_token(); }
    void Dispose() override
    {
        Cancel();
        cts = std::stop_source(std::nostopstate);
    }

private:
    std::stop_source cts;
    bool _isFirst = true;
};

} // namespace Code
