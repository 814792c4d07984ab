#pragma once

#include "platform/Task.h"

#include <optional>

namespace Code {

// An advertisement at a chapter's end, for a few donuts more.
class IChapterAds
{
public:
    virtual ~IChapterAds() = default;
    // What it brings; nothing when there is none to watch.
    virtual Task<std::optional<int>> GetBonus() = 0;
    // True when it was watched to its end and the donuts are on the balance; false when none could be shown.
    virtual Task<bool> Watch(int storyId, int slotIndex, int chapterId) = 0;
};

} // namespace Code
