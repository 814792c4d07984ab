#pragma once

#include "platform/FrameLoop.h"

#include <list>

namespace Code {

// When whoever wasn't answered asks again. As long as the server answers somebody, each does after a pause of their
// own. If it answers nobody, only one at a time does, for all, until it is well again: then they all go. The pauses
// grow to ten seconds and are never quite the same, so that a server that is getting up isn't met by everybody at once.
class RetryTurns
{
public:
    static Seconds PauseAfter(int failures);
    // Ends when a question may be asked again that has failed so often, and was last asked at that time.
    Task<> Next(Seconds askedAt, int failures, std::stop_token stop);
    // A request has been answered well.
    void Answered();
    Seconds AnsweredAt() const { return _answeredAt; }
    // The device has a network again: all ask at once.
    void NetworkReturned();

private:
    std::list<char> _waiting;
    Seconds _answeredAt{-1}, _returnedAt{-1};
    Seconds _next{}; // when one may go while nobody is answered
    int _inVain = 0; // so many have gone since the last answer
};

} // namespace Code
