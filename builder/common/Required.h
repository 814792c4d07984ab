#pragma once

#include "platform/Task.h"
#include "story/model/Models.h"

#include <QString>

#include <stdexcept>

namespace Code {

// Throws when the server hasn't given the list, which mustn't be taken for an empty one.
template <class T>
const T& Required(const Shared<T>& records, const QString& what)
{
    if (!records)
        throw std::runtime_error(("Сервер не отдал: " + what).toStdString());
    return *records;
}

// Null, and no exception, when a list can't be had. For checks that only look at it: the job that needs the list tells
// the writer.
template <class T>
Task<Shared<T>> IfThere(Task<Shared<T>> records)
{
    co_await Settled(records);
    co_return records.IsFailed() ? nullptr : records.Result();
}

} // namespace Code
