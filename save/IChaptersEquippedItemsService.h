#pragma once

#include "platform/Task.h"
#include "save/EquippedItems.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"

namespace Code {

// What everybody wears in each chapter of a slot.
class IChaptersEquippedItemsService
{
public:
    virtual ~IChaptersEquippedItemsService() = default;

    // A chapter begins in what was worn last; after a restart in what was worn at the end of the chapter before it.
    // That is saved behind the reader.
    virtual Task<> PrepareForChapter(StorySlot slot, Shared<ChapterModel> chapterModel) = 0;
    // Without needSave it goes out with the next save of the story.
    virtual Task<> OnEquippedItem(
        StorySlot slot, Shared<ChapterModel> chapterModel, EquippedItemType itemType, int itemId, bool needSave) = 0;
    virtual Task<> OnEquippedItemForCharacter(StorySlot slot, Shared<ChapterModel> chapterModel, int characterId,
        EquippedItemType itemType, int itemId, bool needSave) = 0;
};

class IResetChaptersEquippedItemsService
{
public:
    virtual ~IResetChaptersEquippedItemsService() = default;

    // The slot's next chapter start is a restart.
    virtual bool IsReset(StorySlot slot) const = 0;
    virtual void SetReset(StorySlot slot, bool isReset) = 0;
    // Forgets what was worn from that chapter on.
    virtual Task<> ResetToChapter(StorySlot slot, int chapterOrder) = 0;
};

} // namespace Code
