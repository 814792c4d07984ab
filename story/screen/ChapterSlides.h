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
class LostPlace;
struct OpenStory;

// The open chapter's slides by their numbers, and the one at which its reader stands.
class ChapterSlides
{
public:
    void Construct(const OpenStory& open, IGameplayService& gameplay, ChapterProgressTracker& progress,
        ISlotsProgress& slotsService, LostPlace& lostPlace, IPopupBuilderService& popups);

    void Begin();
    // None as long as there are no slides.
    Shared<SlideModel> First() const;
    // None: the chapter doesn't have it.
    Shared<SlideModel> Find(int slideId) const;
    // The slide at which the reader left the chapter, or what has taken its place; none if they begin it.
    Task<std::optional<int>> FindPlace(std::stop_token newer);

private:
    const OpenStory* _open = nullptr;
    IGameplayService* _gameplay = nullptr;
    ChapterProgressTracker* _progress = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    LostPlace* _lostPlace = nullptr;
    IPopupBuilderService* _popups = nullptr;

    Shared<Slides> _slides;
};

} // namespace Code
