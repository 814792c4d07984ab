#pragma once

#include <exception>

namespace Code {

// Logs what went wrong under the given name; work that was called off isn't told.
void LogFailure(const char* who, const std::exception& error);

// For work whose caller can't take an error, such as Qt and the frame loop.
template <class Work>
void Guarded(const char* who, const Work& work)
{
    try {
        work();
    } catch (const std::exception& error) {
        LogFailure(who, error);
    }
}

} // namespace Code
