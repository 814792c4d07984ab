#pragma once

#include "builder/JobLog.h"
#include "platform/FrameLoop.h"
#include "platform/Routine.h"

#include <cstdio>

namespace Code {

// The log at the command line, with how far a job is: on a terminal in one line that keeps itself up to date, elsewhere
// in one every half minute.
class ConsoleLog
{
public:
    // All three may be the same.
    ConsoleLog(JobLog& log, FILE* steps, FILE* failures, FILE* progress);

    // Before anything else is written there.
    void EndProgress();

private:
    void Write(const JobLog::Line& line);
    void TellProgress(int done, int count);
    Task<> TellEveryHalfMinute(std::stop_token token);

    FILE *_steps, *_failures, *_progress;
    bool _isTerminal;
    QString _standing; // such as "3 из 10"; empty while nothing is counted
    Subscriptions _listening;
    Routine _telling;
};

} // namespace Code
