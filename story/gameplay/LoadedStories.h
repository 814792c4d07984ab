#pragma once

#include "content/IAssetBundleService.h"
#include "platform/Container.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "save/IPlayerMemory.h"
#include "server/IPagesAhead.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

class FileCacheService;
class ICharactersRelatedModelsStorage;
class ILocalSaveLoad;
class ILocalStoryProgressService;
class IRelationController;
class ISlotsProgress;

// A story that was opened: all that is known of it, its bundles, and whatever it still loads, also when it isn't shown
// any more.
class LoadedStory
{
public:
    // What is known of the story. This object moves when another story is shown, so nobody keeps the reference over a
    // wait: whoever writes after one keeps the LoadedStory and asks anew.
    OpenStory& Known() { return _shown ? *_shown : _aside; }
    bool IsShown() const { return _shown; }
    void End();

    Routine Loading, Translating;
    std::optional<Task<bool>> OpeningBundles; // the bundles that all its chapters share, while they load
    bool IsRead = false;                      // a chapter is open for reading, not only the wardrobe

private:
    friend class LoadedStories;
    OpenStory* _shown = nullptr;
    OpenStory _aside;
    std::shared_ptr<OpenBundles> _bundles;
};

// Keeps the story that was opened last, which is the one in OpenStory, and beside it the one that was read before. That
// one stays until the new one can be read, or another player comes: where the new one can't be loaded without a
// network, the player goes on with the old one. None stays when the downloads are cleared away: its pictures are gone.
class LoadedStories : public IPlayerMemory, public IPagesAhead, public IDisposable
{
public:
    void Construct(OpenStory& open, ICharactersRelatedModelsStorage& looks, IAssetBundleService& bundles,
        const ISlotsProgress& slotsService, const ILocalStoryProgressService& progress, IRelationController& relations,
        FileCacheService* files, const ILocalSaveLoad* device);
    void BeginPlayer() override;
    void Dispose() override { BeginPlayer(); }

    const std::shared_ptr<LoadedStory>& Shown() const { return _shown; }
    // Shows a story of which nothing is loaded yet. As its opening may fail, the one that was read is kept beside it.
    void Begin(Shared<StoryModel> story, StorySlot slot);
    void NoteRead();
    // Whether the story that was read before can be gone on with in this slot. False when the reader stands elsewhere
    // by now, because they have read on on another device.
    bool MayGoOn(StorySlot slot) const;
    void GoOn();
    bool HasNextPage() const override;

private:
    // None where the slot's reader stands elsewhere by now.
    std::optional<int> CurrentSlideOf(const OpenStory& story) const;
    void Show(std::shared_ptr<LoadedStory> story);
    void LetGo();

    OpenStory* _open = nullptr;
    ICharactersRelatedModelsStorage* _looks = nullptr;
    IAssetBundleService* _bundles = nullptr;
    const ISlotsProgress* _slotsService = nullptr;
    const ILocalStoryProgressService* _progress = nullptr;
    IRelationController* _relations = nullptr;
    const ILocalSaveLoad* _device = nullptr;
    std::shared_ptr<LoadedStory> _shown = std::make_shared<LoadedStory>();
    std::shared_ptr<LoadedStory> _read; // while another one is opened or looked into
    Subscription _cleared;
};

} // namespace Code
