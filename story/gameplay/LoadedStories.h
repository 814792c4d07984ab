#pragma once

#include "content/IAssetBundleService.h"
#include "platform/Container.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "save/IPlayerMemory.h"
#include "server/IPagesAhead.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/StatGroups.h"

namespace Code {

class ICharactersRelatedModelsStorage;
class ILocalStoryProgressService;
class IRelationController;
class ISlotsProgress;

// What was opened: all that is known of it, its bundles, and whatever it still loads, also when it isn't shown any
// more.
class LoadedStory
{
public:
    // It moves when another one is shown. So whoever writes after a wait is given the story, and asks it for this anew.
    OpenStory& Known() { return _shown ? *_shown : _aside; }
    bool IsShown() const { return _shown; }
    void End();

    Routine Loading, Translating;
    std::optional<Task<bool>> OpeningBundles; // the story's own, while its saves are read
    bool IsRead = false;                      // it can be read, and isn't only looked into
    bool IsWhole = false;                     // the rest of a chapter that loads lazily is there

private:
    friend class LoadedStories;
    OpenStory* _shown = nullptr;
    OpenStory _aside;
    std::vector<StatGroupModel> _statGroups;
    std::shared_ptr<OpenBundles> _bundles;
};

// OpenStory shows one of them: the one that was opened last. What was read before lives on beside it until another one
// can be read, or another player comes: where the network is away, it goes on.
class LoadedStories : public IPlayerMemory, public IPagesAhead, public IDisposable
{
public:
    void Construct(OpenStory& open, StatGroupsModelStorage& statGroups, ICharactersRelatedModelsStorage& looks,
        IAssetBundleService& bundles, const ISlotsProgress& slotsService, const ILocalStoryProgressService& progress,
        IRelationController& relations);
    void BeginPlayer() override;
    void Dispose() override { BeginPlayer(); }

    const std::shared_ptr<LoadedStory>& Shown() const { return _shown; }
    // Nothing is known of it yet. Its opening may fail.
    void Begin(Shared<StoryModel> story, StorySlot slot);
    void NoteRead();
    // Unless the slot's reader stands elsewhere by now.
    bool MayGoOn(StorySlot slot) const;
    void GoOn();
    bool HasNextPage() const override;

private:
    // None where the slot's reader stands elsewhere by now.
    std::optional<int> CurrentSlideOf(const OpenStory& story) const;
    void Show(std::shared_ptr<LoadedStory> story);
    void Swap(LoadedStory& story);

    OpenStory* _open = nullptr;
    StatGroupsModelStorage* _statGroups = nullptr;
    ICharactersRelatedModelsStorage* _looks = nullptr;
    IAssetBundleService* _bundles = nullptr;
    const ISlotsProgress* _slotsService = nullptr;
    const ILocalStoryProgressService* _progress = nullptr;
    IRelationController* _relations = nullptr;
    std::shared_ptr<LoadedStory> _shown = std::make_shared<LoadedStory>();
    std::shared_ptr<LoadedStory> _read; // while another one is opened or looked into
};

} // namespace Code
