/*
 * Gathers logged errors into one text for the clipboard. A line passes from the thread that logged
 * it through the frame loop to Add, which appends it and then raises the event.
 */
#include "core/LogCollector.h"

#include "platform/FrameLoop.h"
#include "platform/Text.h"

#include <QClipboard>
#include <QDateTime>
#include <QGuiApplication>
#include <QLocale>

namespace Code {

LogCollector::LogCollector()
{
    // Lines come from any thread.
    _listening = Log::Listen([this, &loop = FrameLoop::Current(), life = _life.get_token()](const Log::Line& line) {
        if (line.level != LogLevel::Error)
            return;
        // May still run after Dispose; the copied token tells so without touching this object.
        loop.Post([this, life, line] {
            if (!life.stop_requested())
                Add(line);
        });
    });
}

void LogCollector::Dispose()
{
    _listening.End();
    _life.request_stop();
}

void LogCollector::Add(const Log::Line& line)
{
    // The time is that of the frame that adds the line, not of the logging itself.
    _logs += QString("[%1] %2\n")
                 .arg(QLocale().toString(QDateTime::currentDateTime(), QLocale::ShortFormat), Printable(line.text));
    LogAddedEvent(line);
}

void LogCollector::CopyLogsToClipboard(const QString& uid) const
{
    QGuiApplication::clipboard()->setText(QString("UID: %1\nPlatform: %2\nVersion: %3\n\n%4")
            .arg(uid, QSysInfo::productType(), QCoreApplication::applicationVersion(), _logs));
}

} // namespace Code
