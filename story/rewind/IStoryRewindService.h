#pragma once

#include "platform/Event.h"
#include "platform/FrameLoop.h"

namespace Code {

// Auto-advance, for all that has to go faster on a slide because of it.
class IStoryRewindService
{
public:
    virtual ~IStoryRewindService() = default;
    Event<bool> OnRewindSetActive;
    virtual bool IsRewindActive() const = 0;
    // At the faster speeds nothing fades and no sound is played.
    virtual bool IsSkippingAnimationInRewind() const = 0;
    // How long a line of so many letters stays on show once it is written, until the next slide. None: it has been
    // read.
    virtual Seconds GetPause(std::optional<qsizetype> letters) const = 0;
};

} // namespace Code
