#pragma once

namespace Code {

struct ProgressContext;

// What a text of a loading screen says while it waits. The screen starts it, hands it every report, and stops it when
// another takes its place or the screen goes.
class IProgressUpdateStrategy
{
public:
    virtual ~IProgressUpdateStrategy() = default;
    virtual void Start() = 0;
    virtual void UpdateProgress(const ProgressContext& progress) = 0;
    virtual void Stop() = 0;
};

} // namespace Code
