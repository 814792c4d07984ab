#pragma once

#include "platform/Task.h"
#include "save/SaveError.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

// Nothing was begun anew: another device has read on since the player was asked, who decides again.
struct ReadOnElsewhere : NeverSent
{
    using NeverSent::NeverSent;
};

// Nor was it in a save that rests by now. The player has been told so.
struct SaveRests : NeverSent
{
    using NeverSent::NeverSent;
};

// Restarts a story in one of its slots. A second restart there waits for the first.
class IResetProgressService
{
public:
    virtual ~IResetProgressService() = default;
    virtual Task<> ResetStoryProgress(StorySlot slot) = 0;
    // Nothing is begun anew, and it throws NeverSent, unless `mayBegin` turns out to be true.
    virtual Task<> ResetProgressToChapter(
        StorySlot slot, Shared<ChapterModel> chapterModel, Task<bool> mayBegin = Finished(true)) = 0;
    // What will be read first after that; empty when nothing can be begun. Throws when the server doesn't tell.
    virtual Task<Shared<ChapterModel>> FindBeginning(StorySlot slot, Shared<ChapterModel> chapterModel) = 0;
    // Whether a restart is still under way there.
    virtual bool IsRunning(StorySlot slot) const = 0;
};

} // namespace Code
