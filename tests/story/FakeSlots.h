/*
 * Keeps a reader's saves in plain members, which a test fills before it runs the code and reads
 * afterwards. Questions about progress are answered from chapters, done, numbers and following;
 * saving writes into saves, savedSlide, savedStats and the wardrobe records. Tasks that a test may
 * want to hold back or fail are members too, and by default they are finished. What has no answer
 * here throws with the name of the method. BindSlots puts one such object behind the interfaces
 * that classes ask for.
 */
#pragma once

#include "save/INewChapters.h"
#include "save/ISlotsRestart.h"
#include "save/ISlotsService.h"
#include "story/gameplay/IRelationController.h"

#include <set>

namespace Code::inline StoryTests {

// One save slot, without a server.
struct FakeSlots : ISlotsService, ISlotsRestart, INewChapters
{
    // The slot GetActiveSlot names. IsChapterDone finds nothing done in another one, while
    // GetStoryProgress doesn't look at the slot's index.
    int activeSlot = 1;
    // Mutable because the const getters use operator[], which adds an empty list for a story that
    // isn't there yet.
    mutable std::map<int, std::vector<int>> chapters; // story → saved chapters, the last one played last
    // In numbers a chapter's id leads to its number, in following to the id of the chapter after
    // it.
    std::map<int, int> numbers, following;            // by the saved chapter
    // Ids of chapters read to the end, without their story. A chapter also has to be in chapters
    // to show up in the progress or to be counted.
    std::set<int> done;
    std::optional<CostumesSaveData> costumes, friendsCostumes;
    std::optional<HairStylesSaveData> hairStyles, friendsHairStyles;
    std::optional<AppearancesSaveData> appearances, friendsAppearances;
    std::optional<AccessoriesSaveData> accessories, friendsAccessories;
    std::optional<MakeupSaveData> makeup, friendsMakeup;
    // While it is empty, loading the game data gives an empty Optional. It must be filled before
    // SaveStatsDataForStoryAsync, which writes into it.
    StorySave save;
    int savedStats = 0;
    int savedSlide = -1;
    // Must be set before a relation operation is applied, for that is passed on to it.
    IRelationController* relations = nullptr;
    // Takes the story's id, the new chapter and the one before. While it is empty, a new chapter
    // is Taken at once.
    std::function<Task<ChapterSaveResult>(int, Shared<ChapterModel>, Shared<ChapterModel>)> onNewChapter;
    // A test puts the task of its own TaskSource here to keep the caller waiting until it finishes
    // it.
    Task<> registered = Finished();
    // What AddRelationProgressAsync returns; a failed task here lets the points fail to load.
    Task<> relationsLoaded = Finished();
    bool areRelationsRead = false;
    std::vector<std::pair<int, bool>> saves; // of the chapter: the slide, and whether it was the end
    // The answer to saving the current or the last chapter. SaveNewChapterAsync doesn't use it;
    // that one is ruled by onNewChapter.
    ChapterSaveResult result = ChapterSaveResult::Taken;

    Task<> CreateCache(std::map<int, int>, ContextProgress) override { NotFaked(); }
    Task<> RenewCache(std::map<int, int>) override { NotFaked(); }
    Task<> LoadSlotsAsync(int, SlotsLoadingMode) override { NotFaked(); }
    Task<StorySlot> PrepareSlot(StorySlot) override { NotFaked(); }
    void LoadForNewChapter(StorySlot) override {}
    Task<> UntilRegistered() override { return registered; }
    Task<> SelectSlotModelView(StorySlot, bool) override { NotFaked(); }
    Task<SlotPurchaseResult> BuySlotAsync(int, int) override { NotFaked(); }
    void OpenShop() override { NotFaked(); }
    void DeleteStoryDataLocalSaved() override { NotFaked(); }
    StorySlot GetActiveSlot(int storyId) const override { return {storyId, activeSlot}; }
    bool IsOpen(StorySlot) const override { NotFaked(); }
    // Built anew from chapters and done at each call, and never empty, so GetStoryProgressModels
    // may call value() on it. With chapters {51, 52} and done {51} it holds both, and only 51 as
    // done.
    std::optional<StoryProgressModel> GetStoryProgress(StorySlot slot) const override
    {
        StoryProgressModel progress;
        progress.StoryId = slot.StoryId;
        for (const int id : chapters[slot.StoryId])
            progress.Chapters[id] = {id, {}, done.contains(id)};
        return progress;
    }
    OrderedMap<int, StoryProgressModel> GetStoryProgressModels(int storyId) const override
    {
        return {{activeSlot, GetStoryProgress({storyId, activeSlot}).value()}};
    }
    std::optional<int> GetNextSlot(int) const override { NotFaked(); }
    int GetOpenSlotsCount(int) const override { NotFaked(); }
    int GetPurchasedSlotsCount(int) const override { NotFaked(); }
    std::optional<int> GetSlotPrice(int) const override { NotFaked(); }
    SlotViewModels GetSlotViewModels(int) const override { NotFaked(); }
    bool IsChapterDone(StorySlot slot, int chapterId) const override
    {
        return slot.Index == activeSlot && done.contains(chapterId);
    }
    int GetLastChapter(StorySlot slot) const override
    {
        // 0 stands for no saved chapter, so a list that holds just 0 looks the same as an empty
        // one.
        return chapters[slot.StoryId].empty() ? 0 : chapters[slot.StoryId].back();
    }
    int GetChapterNumber(StorySlot, int chapterId) const override
    {
        // Looked up with find because the method is const and numbers isn't mutable; an unknown
        // chapter has the number 0.
        const auto number = numbers.find(chapterId);
        return number == numbers.end() ? 0 : number->second;
    }
    ChapterPlace GetChapterPlace(StorySlot, int chapterId) const override
    {
        // Without an entry in following the place stays as it is by default.
        ChapterPlace place;
        if (const auto next = following.find(chapterId); next != following.end())
            place.NextChapterId = next->second;
        return place;
    }
    bool HasRegisteredChapter(StorySlot slot, int chapterId) const override
    {
        return std::ranges::find(chapters[slot.StoryId], chapterId) != chapters[slot.StoryId].end();
    }
    int GetNumberOfChaptersCompletedOverTime(int storyId) const override
    {
        // Counts only saved chapters: with chapters {51, 52} and done {51, 53} the answer is 1.
        return int(std::ranges::count_if(chapters[storyId], [this](int id) { return done.contains(id); }));
    }
    bool HasWardrobeSaveData(int) const override { NotFaked(); }
    // Puts the item on at once, without asking or saving anything.
    void Choose(StorySlot, int itemId, const std::function<void(int)>& wear) override { wear(itemId); }
    std::optional<std::vector<int>> GetWardrobeCharactersOrder(StorySlot) override { NotFaked(); }
    std::optional<ChaptersEquippedItemsData> GetChaptersEquippedItemsData(StorySlot) override { NotFaked(); }
    void SetChaptersEquippedItemsData(StorySlot, ChaptersEquippedItemsData) override { NotFaked(); }
    // One slide for all slots and chapters: the last one saved is what GetLastSavedSlide gives for
    // any of them, and -1 before that.
    void SaveSlide(StorySlot, int, int slideId, std::optional<int>) override { savedSlide = slideId; }
    int GetLastSavedSlide(StorySlot, int) const override { return savedSlide; }
    std::optional<int> GetLastSlideWithZoom(StorySlot, int) const override { NotFaked(); }
    Task<Optional<StorySave>> LoadUserStoryGameDataAsync(StorySlot) override
    {
        return Finished(save ? Optional<StorySave>(save) : Optional<StorySave>());
    }
    Task<> SaveStoryAndGameData(StorySlot) override { return Finished(); }
    Task<> SaveStoryData(std::shared_ptr<SlotViewModel>) override { NotFaked(); }
    QString GetHeroName(StorySlot) override { NotFaked(); }
    Task<> SaveHeroNameAsync(StorySlot, QString) override { NotFaked(); }
    Task<> SaveStatsDataForStoryAsync(StorySlot, StatsCostumesDataChapters statsCostumeData) override
    {
        // The save gives its model out as const, so the cast is needed to change it in place. A
        // later load then sees the new stats, as it is given the same save.
        const_cast<SaverSystem::StoryModel&>(*save).GameData->statsCostumes = statsCostumeData;
        ++savedStats;
        return Finished();
    }
    Task<> SaveWardrobeCharactersOrder(StorySlot, std::vector<int>) override { NotFaked(); }
    Task<> SaveChaptersEquippedItemsData(StorySlot, ChaptersEquippedItemsData) override { NotFaked(); }
    Task<ChapterSaveResult> SaveNewChapterAsync(
        StorySlot slot, Shared<ChapterModel> currentChapter, Shared<ChapterModel> previousChapter, int) override
    {
        // Isn't noted in saves, which holds only what the two methods below were asked to save.
        return onNewChapter ? onNewChapter(slot.StoryId, currentChapter, previousChapter)
                            : Finished(ChapterSaveResult::Taken);
    }
    Task<ChapterSaveResult> SaveCurrentChapterAsync(StorySlot, Shared<ChapterModel>, int slideId) override
    {
        saves.push_back({slideId, false});
        return Finished(result);
    }
    Task<ChapterSaveResult> SaveLastChapterAsync(StorySlot, Shared<ChapterModel>, int slideId) override
    {
        saves.push_back({slideId, true});
        return Finished(result);
    }
    void NoteInSave(StorySlot, int, const std::function<void(ChapterPlace&)>&) override {}
    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot, int) override { NotFaked(); }
    Task<> ApplyRelationOperationToCharacterAsync(StorySlot slot, Shared<ChapterModel> chapter, int slideId,
        int characterId, QString name, int points, RelationOperation operation, bool needSave,
        IChangeStatPopup* popup) override
    {
        // The points are worked out by the controller a test has set, not here.
        return relations->ApplyRelationOperationToCharacter(
            slot, chapter, slideId, characterId, name, points, operation, needSave, popup);
    }
    Task<> AddRelationProgressAsync(std::vector<StorySlot>, Progress) override
    {
        // Set when the points are asked for, not when they have come, so it tells whether the
        // caller got this far even if relationsLoaded never finishes.
        areRelationsRead = true;
        return relationsLoaded;
    }
    Task<> ClearStoryData(StorySlot) override { NotFaked(); }
    Task<> ClearToChapterData(StorySlot, Shared<ChapterModel>) override { NotFaked(); }

private:
    // Finds the member by its type: std::get on a tuple of references needs each type to be there
    // exactly once. A second member of the same type in a tuple wouldn't compile. Character 0 is
    // the hero, and all others share the friends' records.
    template <class Record>
    Record& ClothesOf(int characterId)
    {
        auto hero = std::tie(costumes, hairStyles, appearances, accessories, makeup);
        auto others =
            std::tie(friendsCostumes, friendsHairStyles, friendsAppearances, friendsAccessories, friendsMakeup);
        return std::get<Record&>(characterId == 0 ? hero : others);
    }
    // Of kind only the alternative it holds matters; its contents are replaced. If it holds a
    // makeup record and characterId is 3, friendsMakeup comes back.
    WardrobeRecord GetRecord(StorySlot, int characterId, WardrobeRecord kind, bool) override
    {
        std::visit([&]<class Record>(Record& record) { record = ClothesOf<Record>(characterId); }, kind);
        return kind;
    }
    // The record's alternative picks the member, as in GetRecord. An empty record empties that
    // member.
    void SetRecord(StorySlot, int characterId, WardrobeRecord record) override
    {
        std::visit([&]<class Record>(Record& one) { ClothesOf<Record>(characterId) = one; }, record);
    }
    // As it never returns, the methods above need no return statement, whatever they should give
    // back.
    [[noreturn]] static void NotFaked(const char* what = __builtin_FUNCTION())
    {
        throw std::logic_error(std::string("not faked: ") + what);
    }
};

// As whatever a class needs of them.
template <class T>
void BindSlots(Container& container, T& slotsService)
{
    // The same object goes behind every one of these, so what is saved through one interface is
    // seen through the others.
    container.BindInstance<T, ISlotsService, ISlotChapters, ISlotsProgress, WardrobeSaves, IStorySaves, IShownSlots,
        ISlotsCache, ISlotsRestart>(slotsService);
}

} // namespace Code::inline StoryTests
