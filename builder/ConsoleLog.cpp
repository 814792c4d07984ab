/*
 * Prints a job's log and its progress to three streams, fed by two subscriptions that the
 * constructor makes. `_standing` holds the count between them: TellProgress sets it, the
 * half-minute routine repeats it, and EndProgress clears it before a step or failure is printed.
 */
#include "builder/ConsoleLog.h"

#include <unistd.h>

namespace Code {

namespace {

// At once, also into a file.
void Put(const QString& text, FILE* file)
{
    std::fputs(qUtf8Printable(text), file);
    std::fflush(file);
}

QString WithTime(const QTime& time, const QString& text)
{
    return time.toString("HH:mm:ss  ") + Printable(text, 10);
}

} // namespace

ConsoleLog::ConsoleLog(JobLog& log, FILE* steps, FILE* failures, FILE* progress)
    : _steps(steps), _failures(failures), _progress(progress), _isTerminal(isatty(fileno(progress)))
{
    _listening += log.Written.Subscribe([this](const JobLog::Line& line) { Write(line); });
    _listening += log.Progressed.Subscribe([this](int done, int count) { TellProgress(done, count); });
    // On a terminal TellProgress redraws the line itself, so the routine runs only elsewhere.
    if (!_isTerminal)
        Forget(TellEveryHalfMinute(_telling.Token()));
}

void ConsoleLog::Write(const JobLog::Line& line)
{
    if (line.LineKind == JobLog::Kind::Detail)
        return; // what is to be corrected would be lost among them
    EndProgress();
    Put(WithTime(line.Time, line.Text) + '\n', line.LineKind == JobLog::Kind::Failure ? _failures : _steps);
}

void ConsoleLog::TellProgress(int done, int count)
{
    // At 10 of 10 the count is taken away rather than shown.
    if (done == count)
        return EndProgress();
    _standing = QString("%1 из %2").arg(done).arg(count);
    if (_isTerminal)
        Put('\r' + WithTime(QTime::currentTime(), _standing) + "\033[K", _progress);
}

Task<> ConsoleLog::TellEveryHalfMinute(std::stop_token token)
{
    while (true) {
        co_await DelayRealtime(30s, token);
        if (!_standing.isEmpty())
            Put(WithTime(QTime::currentTime(), _standing) + '\n', _progress);
    }
}

void ConsoleLog::EndProgress()
{
    // Emptying `_standing` also silences the half-minute routine until the next count comes; only
    // a terminal has a line to erase.
    if (!std::exchange(_standing, {}).isEmpty() && _isTerminal)
        Put("\r\033[K", _progress);
}

} // namespace Code
