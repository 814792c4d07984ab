#pragma once

#include "platform/Task.h"
#include "story/model/Models.h"

#include <stdexcept>
#include <string>
#include <vector>

namespace Code {

// A list that can't be had isn't an empty one.
template <class T>
const T& Required(const Shared<T>& records, const char* what)
{
    if (!records)
        throw std::runtime_error(std::string("Сервер не отдал: ") + what);
    return *records;
}

// Of what the game doesn't ask for in such a story the server may know nothing.
template <class T>
std::vector<T> RequiredIf(bool isAsked, const Shared<std::vector<T>>& records, const char* what)
{
    return isAsked || records ? Required(records, what) : std::vector<T>();
}

// For who only looks at it: a list that can't be had is told by the job that needs it.
template <class T>
Task<Shared<T>> IfThere(Task<Shared<T>> records)
{
    co_await Settled(records);
    co_return records.IsFailed() ? nullptr : records.Result();
}

} // namespace Code
