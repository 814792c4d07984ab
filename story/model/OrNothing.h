#pragma once

#include "platform/Log.h"
#include "platform/Task.h"

namespace Code {

// For what a story can be read without: empty when it can't be had, which is logged.
template <class T>
Task<T> OrNothing(Task<T> work)
{
    try {
        co_return co_await work;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("It goes on without: ") + error.what());
    }
    co_return T();
}

} // namespace Code
