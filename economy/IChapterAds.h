#pragma once

#include "economy/ads/AdOutcome.h"
#include "platform/Task.h"

#include <optional>

namespace Code {

// Advertisements around a chapter's end: one that pays a few donuts more, and one between two chapters.
class IChapterAds
{
public:
    virtual ~IChapterAds() = default;
    // What watching it brings, 0 if the server doesn't say. Nothing when there is none to watch, or when its reward for
    // this chapter was earned already.
    virtual Task<std::optional<int>> GetBonus(int chapterId) = 0;
    // Rewarded: the donuts are on the balance.
    virtual Task<AdOutcome> Watch(int storyId, int slotIndex, int chapterId) = 0;
    // Before a chapter that is new to the player. Subscribers, newcomers and first chapters have none; ends at once
    // then, else when it has closed.
    virtual Task<> ShowBeforeChapter(int order) = 0;
};

} // namespace Code
