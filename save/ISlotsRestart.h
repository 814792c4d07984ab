#pragma once

#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

// Back to the beginning of the story, or of a chapter.
class ISlotsRestart
{
public:
    virtual ~ISlotsRestart() = default;
    virtual Task<> ClearStoryData(StorySlot slot) = 0;
    virtual Task<> ClearToChapterData(StorySlot slot, Shared<ChapterModel> chapterModel) = 0;
};

} // namespace Code
