/*
 * Declares the service that notes the clothes of each chapter and applies them to the wardrobe
 * saves. Construct has to run before anything else, since the public methods use its pointers
 * unchecked. None of the collaborators is owned, so they must outlive the service and its running
 * tasks.
 */
#pragma once

#include "save/IChaptersEquippedItemsService.h"

namespace Code {

class IMainCharacterModelsService;
class INonMainCharactersModelsService;
class ISlotsProgress;
class StoriesModelsStorage;
class WardrobeSaves;

class ChaptersEquippedItemsService : public IChaptersEquippedItemsService
{
public:
    void Construct(StoriesModelsStorage& stories, WardrobeSaves& saves, const ISlotsProgress& progress,
        IMainCharacterModelsService* mainCharacter, INonMainCharactersModelsService* otherCharacters);

    Task<> PrepareForChapter(StorySlot slot, Shared<ChapterModel> chapterModel) override;
    Task<> OnEquippedItem(StorySlot slot, Shared<ChapterModel> chapterModel, EquippedItemType itemType, int itemId,
        bool needSave) override;
    Task<> OnEquippedItemForCharacter(StorySlot slot, Shared<ChapterModel> chapterModel, int characterId,
        EquippedItemType itemType, int itemId, bool needSave) override;

private:
    int NumberOf(StorySlot slot, const ChapterModel& chapter) const;
    ChapterEquippedItems DefaultItems(int storyId) const;
    ChapterEquippedItems CurrentItems(StorySlot slot) const;
    void PutOn(StorySlot slot, const ChapterEquippedItems& items);
    void PutOnCharacter(StorySlot slot, int characterId, const ChapterEquippedItems& items);
    std::vector<int> DressedCharacters() const;

    StoriesModelsStorage* _stories = nullptr;
    WardrobeSaves* _saves = nullptr;
    const ISlotsProgress* _progress = nullptr;
    // This and the next one may be null: then the hero's defaults are all 0, or no other
    // characters are dressed.
    IMainCharacterModelsService* _mainCharacter = nullptr;
    INonMainCharactersModelsService* _otherCharacters = nullptr;
};

} // namespace Code
