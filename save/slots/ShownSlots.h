#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Progress.h"
#include "save/IPlayerMemory.h"
#include "save/ISlotsRenewal.h"
#include "save/SlotViewModel.h"

#include <set>

namespace Code {

class IChapterDataManager;
class ISaverService;
class ISubscriptionsService;
class SaveLanes;
class SlotsProgress;
class StoryModelCache;
enum class SlotsLoadingMode;

// The slots that a player sees of each story: built from its saves, open or at rest, one of them selected. See
// IShownSlots.
class ShownSlots : public ISlotsRenewal, public IPlayerMemory, public IInitializable
{
public:
    void Construct(SlotsProgress& progress, StoryModelCache& cache, ISaverService& saver, IChapterDataManager& chapters,
        ISubscriptionsService* subscriptions, SaveLanes& lanes);
    void Initialize() override;
    void BeginPlayer() override;

    Event<> Cleared;
    Event<StorySlot> Selected;

    Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress);
    Task<> RenewCache(std::map<int, int> chaptersCount) override;
    Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode);
    Task<> PrepareSlot(StorySlot slot);
    Task<> SelectSlotModelView(StorySlot slot, bool isNeedUpdateProgressFromServer);
    SlotViewModels GetSlotViewModels(int storyId) const;
    // Opens and closes the story's slots again after their number has changed.
    void Recount(int storyId);
    // All slots are built anew when somebody asks for them next.
    void Outdate();

    // The slot's save alone, which is a new one where the server has none.
    Task<> LoadSave(StorySlot slot);

private:
    void Clear();
    bool IsBeingBuilt(int storyId) const;
    Task<> UntilBuilt(int storyId);
    Task<> BuildAll(ContextProgress progress);
    Task<> BuildAnew(int storyId);
    Task<> Build(int storyId, bool isNeedUpdateProgressFromServer);
    Task<> CreateSlotViewModelsForStoryAsync(int storyId, bool isNeedUpdateProgressFromServer);
    Task<> LoadReadableSlots(int storyId, SlotsLoadingMode mode);
    Task<> OpenWhenLoaded(int storyId, std::vector<Task<>> loads);
    bool IsWhole(int storyId) const;
    Task<> LoadNewest(StorySlot slot);
    Task<> LoadOldNotes(StorySlot slot);
    Task<> BeginStory(int storyId);
    Task<> MoveOldSubscribersSlot(int storyId);
    std::set<int> SavedSlots(int storyId) const;
    std::optional<qint64> PlayedAt(StorySlot slot) const;
    std::vector<int> NewestFirst(int storyId) const;
    void OpenAsManyAsCounted(int storyId);
    StorySlot FindOpenSlot(int storyId) const;
    Task<StorySave> LoadStoryModelAsync(StorySlot slot);
    Task<> LoadSlotViewModelAsync(StorySlot slot);
    void CreateNewSlotViewModel(StorySlot slot, int activeSlot);
    void AddView(StorySlot slot, SlotViewModel view);

    SlotsProgress* _progress = nullptr;
    StoryModelCache* _cache = nullptr;
    ISaverService* _saver = nullptr;
    IChapterDataManager* _chapters = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    SaveLanes* _lanes = nullptr;
    Subscription _statusChanges;

    std::map<int, SlotViewModels> _viewModels;
    std::map<int, Task<>> _builds;    // by story
    std::map<int, Task<>> _lateSlots; // by story
    std::map<int, int> _chaptersCount;
};

} // namespace Code
