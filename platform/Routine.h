#pragma once

#include <stop_token>
#include <utility>

namespace Code {

// For a task of which at most one may run, and none after its owner has gone. Give it the token from Restart, which
// ends the one before. Declare the Routine after all members that the task uses.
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
    // The token of the task that runs now, for further work that belongs to it.
    std::stop_token Token() const { return _running.get_token(); }

private:
    std::stop_source _running;
};

} // namespace Code
