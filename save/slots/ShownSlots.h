#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Progress.h"
#include "save/IPlayerMemory.h"
#include "save/SaveError.h"
#include "save/SlotViewModel.h"

#include <set>

namespace Code {

class ActiveSlots;
class ICatalogueMemory;
class IChapterDataManager;
class ISaverService;
class ISubscriptionsService;
class SaveLanes;
class SaveNotices;
class SlotsProgress;
class StoryModelCache;
enum class SlotsLoadingMode;

// The slots that a player sees of each story, open or at rest, one of them selected. They show what is known of the
// saves: menu and strip wait for none. A story's page asks the server anew, and what this device doesn't know of the
// other stories comes behind everybody. See IShownSlots.
class ShownSlots : public IPlayerMemory, public IInitializable
{
public:
    using Haste = enum Question::Haste;

    void Construct(SlotsProgress& progress, ActiveSlots& active, StoryModelCache& cache, ISaverService& saver,
        IChapterDataManager& chapters, ISubscriptionsService* subscriptions, SaveLanes& lanes, SaveNotices& notices,
        const ICatalogueMemory& catalogueMemory);
    void Initialize() override;
    void BeginPlayer() override;

    Event<> CountOutdated;
    Event<StorySlot> Selected;
    Event<int> Learned;

    Task<> CreateCache(std::map<int, int> chaptersCount, ContextProgress progress);
    Task<> RenewCache(std::map<int, int> chaptersCount);
    Task<> LoadSlotsAsync(int storyId, SlotsLoadingMode mode);
    Task<StorySlot> PrepareSlot(StorySlot slot);
    Task<> SelectSlotModelView(StorySlot slot, bool isNeedUpdateProgressFromServer);
    // By a new list. The player is told when the save rests by now.
    Task<bool> IsStillOpen(StorySlot slot);
    SlotViewModels GetSlotViewModels(int storyId) const;
    // What the player has called a slot, and said of it.
    Task<> SaveNames(std::shared_ptr<SlotViewModel> view);
    // Empty saves for the slots that are open and have none.
    void FillOpenSlots(int storyId);

    // The slot's save and its last chapter's. False when one of them can't be read.
    Task<bool> LoadSlot(StorySlot slot, Haste haste = Haste::Highest);

private:
    Task<> LoadStory(int storyId);
    Task<> BeginStory(int storyId);
    Task<> MoveOldSubscribersSlot(int storyId);
    Task<> LoadInTurn(StorySlot slot, Question question);

    void BeginRest();
    Task<> LoadRest();
    Task<> LearnStory(int storyId);
    bool IsKnown(StorySlot slot) const;
    std::vector<int> LastReadFirst() const;

    void Choose(StorySlot slot);
    void EnterChoices();
    void TellIfOther(StorySlot shown);
    void TellResting(StorySlot slot) const;
    std::shared_ptr<SlotViewModel> MakeView(StorySlot slot, bool isOpen) const;

    SlotsProgress* _progress = nullptr;
    ActiveSlots* _active = nullptr;
    StoryModelCache* _cache = nullptr;
    ISaverService* _saver = nullptr;
    IChapterDataManager* _chapters = nullptr;
    ISubscriptionsService* _subscriptions = nullptr;
    SaveLanes* _lanes = nullptr;
    SaveNotices* _notices = nullptr;
    const ICatalogueMemory* _catalogueMemory = nullptr;
    Subscription _statusChanges, _lists;

    std::map<int, Task<>> _loads; // by story
    std::optional<Task<>> _rest;  // the stories that nobody has opened
    bool _isRestOutdated = false;
    std::map<int, int> _chaptersCount;
};

} // namespace Code
