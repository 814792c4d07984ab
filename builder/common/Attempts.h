#pragma once

#include "builder/JobLog.h"
#include "builder/common/Explain.h"
#include "platform/Task.h"

#include <QStringList>

#include <optional>

namespace Code {

// Thrown by a job of which a part has succeeded.
struct NotAll : std::runtime_error
{
    explicit NotAll(const QString& what) : std::runtime_error(what.toStdString()) {}
};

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
            auto result = co_await job;
            _hasSucceeded = true;
            co_return result;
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
            _hasSucceeded = true;
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            Note(what, error);
        }
    }
    // Throws when a job has failed, or something of it: NotAll, unless nothing has succeeded.
    void Finish() const
    {
        QStringList told;
        if (!_failed.isEmpty())
            told += "Не удалось: " + _failed.join(", ");
        if (!_partly.isEmpty())
            told += "Удалось не всё: " + _partly.join(", ");
        if (_hasSucceeded && !told.isEmpty())
            throw NotAll(told.join(". "));
        if (!told.isEmpty())
            throw std::runtime_error(told.join(". ").toStdString());
    }

private:
    void Note(const QString& what, const std::exception& error)
    {
        _log.Fail(Explain(error));
        const bool isPart = dynamic_cast<const NotAll*>(&error);
        _hasSucceeded |= isPart;
        (isPart ? _partly : _failed) += what;
    }

    const JobLog& _log;
    bool _hasSucceeded = false;
    QStringList _failed, _partly;
};

} // namespace Code
