#pragma once

#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

// Restarts the story in its active slot. A second restart waits for the first.
class IResetProgressService
{
public:
    virtual ~IResetProgressService() = default;
    virtual Task<> ResetStoryProgress(int storyId) = 0;
    virtual Task<> ResetProgressToChapter(int storyId, Shared<ChapterModel> chapterModel) = 0;
};

} // namespace Code
