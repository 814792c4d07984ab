#pragma once

#include "platform/Event.h"

namespace Code {

// Auto-advance, as those see it whom it hurries.
class IStoryRewindService
{
public:
    virtual ~IStoryRewindService() = default;
    Event<bool> OnRewindSetActive;
    virtual bool IsRewindActive() const = 0;
    // At the faster speeds nothing fades and no sound is played.
    virtual bool IsSkippingAnimationInRewind() const = 0;
};

} // namespace Code
