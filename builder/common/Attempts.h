#pragma once

#include "builder/JobLog.h"
#include "builder/common/Explain.h"
#include "platform/Task.h"

#include <QStringList>

#include <optional>

namespace Code {

// Runs several jobs. One that fails is logged, and the others are done all the same.
class Attempts
{
public:
    explicit Attempts(const JobLog& log) : _log(log) {}

    // Returns nothing when the job has failed.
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
    // Throws when a job has failed.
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
