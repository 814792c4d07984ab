#pragma once

#include "platform/Task.h"

namespace Code {

// A popup on the screen.
class IInfoPopupWidget
{
public:
    virtual ~IInfoPopupWidget() = default;

    virtual bool IsShown() const = 0;
    virtual Task<> Show() = 0;
    // It can be shown again.
    virtual Task<> Hide() = 0;
    // Takes it away with its animation and ends it.
    virtual void Close() = 0;
    // Done in the frame after closing began.
    virtual Task<> WaitForClose() = 0;
};

} // namespace Code
