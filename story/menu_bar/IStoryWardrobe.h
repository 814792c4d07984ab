#pragma once

#include "platform/Task.h"

namespace Code {

// The wardrobe over a running story. The story rests until the task has ended.
class IStoryWardrobe
{
public:
    virtual ~IStoryWardrobe() = default;
    virtual Task<> Open() = 0;
};

} // namespace Code
