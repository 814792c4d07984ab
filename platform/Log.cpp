/*
 * Passes log lines from the program and from Qt through one level filter, then prints them and
 * hands them to the listeners. Both happen under one lock, so lines from several threads don't
 * mix. The coroutine helpers at the end turn failures of tasks into such lines, but let
 * cancellation pass.
 */
#include "platform/Log.h"

#include "platform/Guarded.h"
#include "platform/StackTrace.h"
#include "platform/Task.h"
#include "platform/Text.h"

#include <QFileInfo>
#include <QtGlobal>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <mutex>

namespace Code {

namespace {

std::atomic<LogLevel> filter = LogLevel::Info;
std::atomic<bool> printing = true;
// Recursive, because a listener may itself write to the log on the same thread; a plain mutex
// would lock up there.
std::recursive_mutex listening;

Event<const Log::Line&>& Listeners()
{
    static Event<const Log::Line&> listeners;
    return listeners;
}

// Finding out how the program came to an error takes long, and there may be thousands of errors. So only the first ones
// of each second get a trace.
bool HasTrace(LogLevel level)
{
    constexpr int mostInASecond = 50;
    using Clock = std::chrono::steady_clock;
    // These statics need no lock of their own: Write calls this while it holds the listening
    // mutex.
    static Clock::time_point begin;
    static int count = 0;
    if (level != LogLevel::Error)
        return false;
    if (const auto now = Clock::now(); now > begin + std::chrono::seconds(1))
        begin = now, count = 0;
    return ++count <= mostInASecond;
}

void TakeQtMessage(QtMsgType type, const QMessageLogContext&, const QString& text)
{
    const bool harmless = type == QtDebugMsg || type == QtInfoMsg;
    Log::Write(harmless ? LogLevel::Info : type == QtWarningMsg ? LogLevel::Warning : LogLevel::Error, text);
}

} // namespace

void Log::Write(LogLevel level, const QString& text, const Where& where)
{
    // A text "[B] x" from file A becomes "[A][B] x", without a space between. All three arguments
    // are filled in at once, so a "%1" within the text stays as it is.
    Write(
        level, QString("[%1]%2%3").arg(QFileInfo(where.file_name()).baseName(), text.startsWith('[') ? "" : " ", text));
}

void Log::Write(LogLevel level, const QString& text)
{
    if (level < filter)
        return;
    const std::lock_guard lock(listening);
    if (printing)
        std::fprintf(stderr, "%s%s\n",
            level == LogLevel::Error     ? "error: "
            : level == LogLevel::Warning ? "warning: "
                                         : "",
            qUtf8Printable(Printable(text)));
    Listeners()({level, text, HasTrace(level) ? StackTrace(1) : QString()});
}

void Log::SetFilter(LogLevel least)
{
    filter = least;
}
void Log::SetPrinting(bool on)
{
    printing = on;
}

Subscription Log::Listen(std::function<void(const Line&)> listener)
{
    const std::lock_guard lock(listening);
    return Listeners().Subscribe(std::move(listener));
}

void Log::CaptureQt()
{
    qInstallMessageHandler(TakeQtMessage);
}

void LogFailure(const char* who, const std::exception& error)
{
    if (!dynamic_cast<const Cancelled*>(&error))
        Log::Write(LogLevel::Error, QString("[%1] %2").arg(who, error.what()));
}

Task<> OrLogged(Task<> work, std::source_location where)
{
    try {
        co_await work;
    } catch (const Cancelled&) {
        // Whoever awaits this still has to learn of the cancellation, so it isn't logged as a
        // failure.
        throw;
    } catch (const std::exception& error) {
        Log::Error(error.what(), where);
    }
}

void Forget(const Task<>& task, std::source_location where)
{
    // OrLogged takes the task by value, so its coroutine keeps its own copy after the caller's
    // reference is gone.
    std::ignore = OrLogged(task, where);
}

} // namespace Code
