#pragma once

#include <QString>

#include <algorithm>
#include <functional>

namespace Code {

// Where a piece of work tells how far it is, from 0 to 1. May be empty: nobody is listening.
using Progress = std::function<void(float)>;

inline void Report(const Progress& progress, float value)
{
    if (progress)
        progress(value);
}

// Lets a part of the work fill [from, to] of the whole.
inline Progress ScaledProgress(Progress whole, float from, float to)
{
    return
        [whole = std::move(whole), from, to](float value) { Report(whole, std::min(to, from + (to - from) * value)); };
}

// What loading screens are told: how far, and a line on what is being done (null for none).
struct ProgressContext
{
    float Value = 0;
    QString Info;

    ProgressContext(float value = 0, QString info = {}) : Value(value), Info(std::move(info)) {}
    operator float() const { return Value; }
};

using ContextProgress = std::function<void(const ProgressContext&)>;

inline void Report(const ContextProgress& progress, float value, const QString& info)
{
    if (progress)
        progress(ProgressContext(value, info));
}

} // namespace Code
