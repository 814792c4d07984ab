#pragma once

#include "platform/Container.h"
#include "platform/Log.h"

#include <stop_token>

namespace Code {

// Keeps the errors of this run, from the first one on, so that a player can paste them into a report.
class LogCollector : public IDisposable
{
public:
    LogCollector();
    void Dispose() override;

    // After each error, on the main thread, in the next frame: so what was logged before anybody could listen comes,
    // too.
    Event<const Log::Line&> LogAddedEvent;
    // With a header that names the player, the system and the version.
    void CopyLogsToClipboard(const QString& uid) const;

private:
    void Add(const Log::Line& line);

    QString _logs;
    Subscription _listening;
    std::stop_source _life;
};

} // namespace Code
