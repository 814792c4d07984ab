#pragma once

#include "platform/Event.h"

#include <QString>

namespace Code {

enum class LogLevel { Info, Warning, Error };

// The log of the whole program, safe from any thread. What the level filter lets through goes to the standard error
// stream and to the listeners, on the thread that wrote it. Qt's own messages come this way too after CaptureQt().
class Log
{
public:
    struct Line
    {
        LogLevel level;
        QString text;
        QString trace;
    };
    static void Info(const QString& text) { Write(LogLevel::Info, text); }
    static void Warning(const QString& text) { Write(LogLevel::Warning, text); }
    static void Error(const QString& text) { Write(LogLevel::Error, text); }
    static void Write(LogLevel level, const QString& text);

    static void SetFilter(LogLevel least);
    static LogLevel Filter();
    // Off for programs and benchmarks that want their output to themselves; listeners still hear everything.
    static void SetPrinting(bool on);
    static Subscription Listen(std::function<void(const Line&)> listener);
    static void CaptureQt();
};

} // namespace Code
