#pragma once

#include "builder/JobLog.h"
#include "builder/common/Explain.h"
#include "platform/Task.h"

#include <QStringList>

#include <optional>

namespace Code {

// Jobs of which each is done, whatever became of those before it.
class Attempts
{
public:
    explicit Attempts(const JobLog& log) : _log(log) {}

    // Nothing when it fails, which is told at once.
    template <class T>
    Task<std::optional<T>> Try(QString what, Task<T> job)
    {
        try {
            co_return co_await job;
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            Note(what, error);
        }
        co_return std::nullopt;
    }
    Task<> Try(QString what, Task<> job)
    {
        try {
            co_await job;
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            Note(what, error);
        }
    }
    // Throws when any has failed.
    void Finish() const
    {
        if (!_failed.isEmpty())
            throw std::runtime_error(("Не удалось: " + _failed.join(", ")).toStdString());
    }

private:
    void Note(const QString& what, const std::exception& error)
    {
        _log.Fail(Explain(error));
        _failed += what;
    }

    const JobLog& _log;
    QStringList _failed;
};

} // namespace Code
