#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Task.h"
#include "story/model/SlideModel.h"

namespace Code {

class ChapterProgressTracker;
class IGameplayService;
class IPopupBuilderService;
class ISlotsProgress;
class IStoryScreen;
class LostPlace;
class ReadersChapter;
class RestOfChapter;
class SignalBus;
class StoryExit;
struct OpenStory;

// The open chapter's slides by their numbers, as far as they have come, and the one at which its reader stands.
class ChapterSlides
{
public:
    void Construct(const OpenStory& open, IGameplayService& gameplay, const ReadersChapter& chapter,
        const RestOfChapter& rest, ChapterProgressTracker& progress, ISlotsProgress& slotsService, LostPlace& lostPlace,
        IStoryScreen& story, StoryExit& exit, IPopupBuilderService& popups, SignalBus& signalBus);

    void Begin();
    // None as long as there are no slides.
    Shared<SlideModel> First() const;
    // None: it isn't there, or not yet.
    Shared<SlideModel> FindNow(int slideId) const;
    // Waits while the rest of the chapter is on its way. None: the chapter no longer has it.
    Task<Shared<SlideModel>> Find(int slideId, std::stop_token newer);
    // The slide at which the reader left the chapter, or what has taken its place; none if they begin it.
    Task<std::optional<int>> FindPlace(std::stop_token newer);

private:
    const OpenStory* _open = nullptr;
    IGameplayService* _gameplay = nullptr;
    const ReadersChapter* _chapter = nullptr;
    const RestOfChapter* _rest = nullptr;
    ChapterProgressTracker* _progress = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    LostPlace* _lostPlace = nullptr;
    IStoryScreen* _story = nullptr;
    StoryExit* _exit = nullptr;
    IPopupBuilderService* _popups = nullptr;
    SignalBus* _signalBus = nullptr;

    Shared<Slides> _slides;
};

} // namespace Code
