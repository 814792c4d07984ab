#pragma once

#include "platform/Event.h"

#include <QString>

#include <source_location>

namespace Code {

enum class LogLevel
{
    Info,
    Warning,
    Error
};

// The log of the whole program, safe from any thread. What the level filter lets through goes to the standard error
// stream and to the listeners, on the thread that wrote it. Qt's own messages come this way too after CaptureQt().
class Log
{
public:
    struct Line
    {
        LogLevel level;
        QString text;
        QString trace; // of errors: how the program came there
    };
    // Writes under the name of the calling file, which is its class: "[SlotsService] No slots for story 7."
    using Where = std::source_location;
    static void Info(const QString& text, Where where = Where::current()) { Write(LogLevel::Info, text, where); }
    static void Warning(const QString& text, Where where = Where::current()) { Write(LogLevel::Warning, text, where); }
    static void Error(const QString& text, Where where = Where::current()) { Write(LogLevel::Error, text, where); }
    static void Write(LogLevel level, const QString& text, const Where& where);
    // Writes the text alone, without a name.
    static void Write(LogLevel level, const QString& text);

    static void SetFilter(LogLevel least);
    // Off for programs and benchmarks that want their output to themselves; listeners still hear everything.
    static void SetPrinting(bool on);
    static Subscription Listen(std::function<void(const Line&)> listener);
    static void CaptureQt();
};

} // namespace Code
