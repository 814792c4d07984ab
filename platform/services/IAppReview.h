#pragma once

#include "platform/Task.h"

namespace Code {

// The sheet of the phone's store on which players rate the game without leaving it.
class IAppReview
{
public:
    virtual ~IAppReview() = default;
    // False when it couldn't be shown.
    virtual Task<bool> Launch() = 0;
};

// Desktops have none.
class NoAppReview : public IAppReview
{
public:
    Task<bool> Launch() override { return Finished(false); }
};

} // namespace Code
