#pragma once

#include "platform/Task.h"
#include "story/model/Models.h"

#include <stdexcept>
#include <string>

namespace Code {

// A list that can't be had isn't an empty one.
template <class T>
const T& Required(const Shared<T>& records, const char* what)
{
    if (!records)
        throw std::runtime_error(std::string("Сервер не отдал: ") + what);
    return *records;
}

// For who only looks at it: a list that can't be had is told by the job that needs it.
template <class T>
Task<Shared<T>> IfThere(Task<Shared<T>> records)
{
    co_await Settled(records);
    co_return records.IsFailed() ? nullptr : records.Result();
}

} // namespace Code
