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
    // What it brings, 0 where the server doesn't say; nothing when there is none to watch, or when this chapter has
    // paid for one.
    virtual Task<std::optional<int>> GetBonus(int chapterId) = 0;
    // Rewarded: the donuts are on the balance.
    virtual Task<AdOutcome> Watch(int storyId, int slotIndex, int chapterId) = 0;
    // Before a chapter that is new to the player. Subscribers, newcomers and first chapters have none; ends at once
    // then, else when it has closed.
    virtual Task<> ShowBeforeChapter(int order) = 0;
};

} // namespace Code
