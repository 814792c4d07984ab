#pragma once

#include <stop_token>
#include <utility>

namespace Code {

// Something of which at most one goes on at a time, and not without its owner: each Restart ends what ran before.
// Declare it after all that its tasks touch.
class Routine
{
public:
    Routine() = default;
    Routine(const Routine&) = delete;
    Routine& operator=(const Routine&) = delete;
    ~Routine() { Stop(); }

    std::stop_token Restart()
    {
        std::exchange(_running, std::stop_source()).request_stop();
        return _running.get_token();
    }
    void Stop() { _running.request_stop(); }
    // Of what runs now, for work that belongs to it.
    std::stop_token Token() const { return _running.get_token(); }

private:
    std::stop_source _running;
};

} // namespace Code
