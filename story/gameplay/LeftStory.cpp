/*
 * Takes a copy of the open story, its stat groups and its points before another one opens, and
 * puts it back when that one can't be loaded. NoteOpened allows one Keep, Keep takes the copy, and
 * GoOn restores it if MayGoOn agrees. The copy is dropped when a story has opened or another
 * player comes.
 */
#include "story/gameplay/LeftStory.h"

#include "characters/ICharactersRelatedModelsStorage.h"
#include "content/IAssetBundleService.h"
#include "platform/SignalBus.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISlotsService.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/RelationController.h"
#include "story/model/SlideDto.h"

namespace Code {

void LeftStory::Construct(OpenStory& open, StatGroupsModelStorage& statGroups, ICharactersRelatedModelsStorage& looks,
    const IAssetBundleService& bundles, const ISlotsService& slotsService, const ILocalStoryProgressService& progress,
    RelationController& relations, SignalBus& signalBus)
{
    _open = &open;
    _statGroups = &statGroups;
    _looks = &looks;
    _slotsService = &slotsService;
    _progress = &progress;
    _relations = &relations;
    _bundles = &bundles;
    _signalBus = &signalBus;
}

void LeftStory::BeginPlayer()
{
    _isOpen = false;
    _left.reset();
}

void LeftStory::Keep(bool isWhole)
{
    // The mark is cleared even for a story that isn't whole. A second Keep therefore returns here
    // and leaves the first copy alone.
    if (!std::exchange(_isOpen, false) || !isWhole)
        return;
    if (const auto* points = _relations->GetAllCharactersRelations(_open->currentChapter->id))
        _left = {*_open, *_statGroups, *points};
}

bool LeftStory::MayGoOn(StorySlot slot) const
{
    if (!_left || _left->Story.Slot() != slot)
        return false;
    const auto& story = _left->Story;
    if (story.ContentDelivery == ContentDelivery::Bundles) {
        // Slides are looked up by story, not by chapter, so the first slide's id tells whose they
        // are.
        const auto slides = _bundles->GetSlidesDto(slot.StoryId);
        if (!slides || std::ranges::find(*slides, story.slides->front()->id, &SlideDto::id) == slides->end())
            return false; // another chapter's are open
    }
    const int chapter = story.currentChapter->id;
    // Another device may have read on, or begun it anew. This one forgets its slide as soon as the server says so.
    return _slotsService->GetLastChapter(slot) == chapter && !_slotsService->IsChapterDone(slot, chapter) &&
           _progress->GetCurrentSlide(slot, chapter);
}

bool LeftStory::GoOn(StorySlot slot)
{
    if (!MayGoOn(slot))
        return false;
    // Calls the running load off before OpenStory is overwritten.
    _signalBus->Fire(LoadingCalledOffSignal());
    *_open = _left->Story;
    *_statGroups = _left->StatGroups;
    _relations->GoOnWith(_open->currentChapter->id, _left->Points);
    _looks->Reset();
    _looks->Fill();
    // Drops the copy and sets the mark again, so that a later Keep can take a new one.
    NoteOpened(_locale);
    return true;
}

} // namespace Code
