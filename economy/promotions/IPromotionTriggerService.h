#pragma once

#include "platform/Task.h"

namespace Code {

class IPromotionTriggerService
{
public:
    virtual ~IPromotionTriggerService() = default;
    // The player can't pay for something, which is a moment for an offer. If there is none to show, `whenNoneIsShown`
    // is called.
    virtual Task<> OnInsufficientCurrencyAsync(std::function<void()> whenNoneIsShown) = 0;
    virtual void OnFirstChapterFinished(int storyId) = 0;
};

} // namespace Code
