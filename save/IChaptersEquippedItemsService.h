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

    // Notes in what a chapter begins: in what everybody wears, else in their default clothes. It is saved behind the
    // reader.
    virtual Task<> PrepareForChapter(StorySlot slot, Shared<ChapterModel> chapterModel) = 0;
    // Without needSave it goes out with the next save of the story.
    virtual Task<> OnEquippedItem(
        StorySlot slot, Shared<ChapterModel> chapterModel, EquippedItemType itemType, int itemId, bool needSave) = 0;
    virtual Task<> OnEquippedItemForCharacter(StorySlot slot, Shared<ChapterModel> chapterModel, int characterId,
        EquippedItemType itemType, int itemId, bool needSave) = 0;
};

} // namespace Code
