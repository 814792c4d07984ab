#pragma once

#include "platform/Container.h"
#include "platform/Log.h"

#include <stop_token>

namespace Code {

// Keeps the errors of this run, so that a player can paste them into a report.
class LogCollector : public IInitializable, public IDisposable
{
public:
    void Initialize() override;
    void Dispose() override;

    // After each error, on the main thread.
    Event<> LogAddedEvent;
    // With a header that names the player, the system and the version.
    void CopyLogsToClipboard(const QString& uid) const;

private:
    void Add(const QString& text);

    QString _logs;
    Subscription _listening;
    std::stop_source _life;
};

} // namespace Code
