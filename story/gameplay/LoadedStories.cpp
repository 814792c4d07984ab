/*
 * Switches the one shared OpenStory between the story shown and one kept aside, by swapping their
 * contents. Begin shows a new story and keeps the one that was read; then either NoteRead drops
 * the old one or GoOn brings it back. Only the shown LoadedStory points to OpenStory; one that
 * isn't shown has its data in its own _aside.
 */
#include "story/gameplay/LoadedStories.h"

#include "characters/ICharactersRelatedModelsStorage.h"
#include "content/FileCacheService.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISlotsProgress.h"
#include "save/SaveLoad.h"
#include "story/gameplay/IRelationController.h"

namespace Code {

void LoadedStory::End()
{
    Loading.Stop();
    Translating.Stop();
    if (_bundles)
        _bundles->Stop();
}

void LoadedStories::Construct(OpenStory& open, ICharactersRelatedModelsStorage& looks, IAssetBundleService& bundles,
    const ISlotsProgress& slotsService, const ILocalStoryProgressService& progress, IRelationController& relations,
    FileCacheService* files, const ILocalSaveLoad* device)
{
    _device = device;
    _open = &open;
    _looks = &looks;
    _bundles = &bundles;
    _slotsService = &slotsService;
    _progress = &progress;
    _relations = &relations;
    // The blank first story counts as shown from the start, so Show has something to swap out.
    _shown->_shown = &open;
    if (files)
        _cleared = files->Cleared.Subscribe([this] { LetGo(); });
}

void LoadedStories::BeginPlayer()
{
    if (_read)
        _read->End();
    _read.reset();
    _shown->End();
    // OpenStory keeps its contents, but as an unread story it won't be kept aside by the next
    // Begin.
    _shown->IsRead = false;
}

// Only the menu clears the downloads: there nobody sees the story.
void LoadedStories::LetGo()
{
    BeginPlayer();
    Show(std::make_shared<LoadedStory>());
}

void LoadedStories::Begin(Shared<StoryModel> story, StorySlot slot)
{
    // With A read and B failing to open, beginning C ends B and leaves A in _read.
    if (_shown->IsRead)
        _read = _shown;
    else
        _shown->End();
    const auto next = std::make_shared<LoadedStory>();
    next->_aside.currentStoryModel = std::move(story);
    next->_aside.SlotIndex = slot.Index;
    next->_bundles = _bundles->BeginAnother();
    Show(next);
}

void LoadedStories::NoteRead()
{
    _shown->IsRead = true;
    if (_read)
        _read->End();
    _read.reset();
}

bool LoadedStories::MayGoOn(StorySlot slot) const
{
    return _read && _read->_aside.Slot() == slot && CurrentSlideOf(_read->_aside);
}

bool LoadedStories::HasNextPage() const
{
    const auto* story = _read ? &_read->_aside : _shown->IsRead ? _open : nullptr;
    const auto place = story && story->slides ? CurrentSlideOf(*story) : std::nullopt;
    const auto slide = place ? FindSlide(*story->slides, *place) : nullptr;
    // Without a device store nothing counts as lost.
    return slide && !slide->IsLastSlide() && !(_device && _device->HasLost());
}

std::optional<int> LoadedStories::CurrentSlideOf(const OpenStory& story) const
{
    const auto slot = story.Slot();
    const int chapter = story.currentChapter->id;
    // Another device may have read on, or begun it anew. This one forgets its slide as soon as the server says so.
    const bool isHere = _slotsService->GetLastChapter(slot) == chapter &&
                        !_slotsService->IsChapterDone(slot, chapter) &&
                        _relations->GetAllCharactersRelations(slot, chapter);
    return isHere ? _progress->GetCurrentSlide(slot, chapter) : std::nullopt;
}

void LoadedStories::GoOn()
{
    _shown->End();
    // Needs _read, so MayGoOn must have held. The slot is taken before the exchange below empties
    // the pointer.
    _relations->GoOn(_read->_aside.Slot());
    Show(std::exchange(_read, nullptr));
}

void LoadedStories::Show(std::shared_ptr<LoadedStory> story)
{
    // With A shown and B coming, the first swap stores A in its own _aside and the second brings B
    // into OpenStory. Bundles and looks follow once B is in place.
    std::swap(*_open, _shown->_aside);
    _shown->_shown = nullptr;
    _shown = std::move(story);
    std::swap(*_open, _shown->_aside);
    _shown->_shown = _open;
    _bundles->Show(_shown->_bundles);
    _looks->Reset();
    _looks->Fill();
}

} // namespace Code
