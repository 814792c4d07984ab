#pragma once

#include "platform/Task.h"

namespace Code {

class IPromotionTriggerService
{
public:
    virtual ~IPromotionTriggerService() = default;
    // The player can't pay for something: a moment for an offer. Without one to show, what was given is done.
    virtual Task<> OnInsufficientCurrencyAsync(std::function<void()> whenNoneIsShown) = 0;
    virtual void OnFirstChapterFinished(int storyId) = 0;
};

} // namespace Code
