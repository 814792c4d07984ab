#pragma once

#include "story/gameplay/ChapterProgressTracker.h"
#include "story/gameplay/ChapterSteps.h"

namespace Code {

class ChoicesService;
class IGameplayService;
struct OpenStory;
class ISlotsProgress;
class LostPlace;
class LostThings;
class NavigationSlidesService;

// Plays the open chapter by the rules of the story screen, without one: for developers and tests.
class ChapterReader
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, ISlotsProgress& slotsService,
        NavigationSlidesService& navigation, ChoicesService& choices, ChapterProgressTracker& progress,
        ChapterSteps& steps, LostPlace& lostPlace, const LostThings& lostThings);

    // At the slide where the chapter was left, else at the first.
    Task<> Begin();
    const SlideModel& Slide() const { return *_slide; }
    // Empty where a tap leads on.
    std::vector<ChoiceModel> GetChoices() const;
    int GetPassRate() { return _progress->GetPassRate(*_slide); }

    // What a tap does: the slide's relation changes, then the slide that was chosen when this one was shown. On a
    // wardrobe choice it closes the wardrobe, and the next slide depends on what was put on. False at the chapter's
    // end.
    Task<bool> GoOn();
    // Without reading it, for whoever wants to see the next chapter.
    Task<> SkipToEnd();
    // Nothing happens unless it ends as owned.
    Task<Payment> Choose(ChoiceModel choice);
    Task<Payment> Choose(ItemChoiceModel choice);

private:
    template <class Choice>
    Task<Payment> Take(Choice choice, int slide);
    void Show(int slideId);
    void ChooseNextSlide();
    void RequireStory() const;

    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    NavigationSlidesService* _navigation = nullptr;
    ChoicesService* _choices = nullptr;
    ChapterProgressTracker* _progress = nullptr;
    ChapterSteps* _steps = nullptr;
    LostPlace* _lostPlace = nullptr;
    const LostThings* _lostThings = nullptr;
    Subscription _saves;
    bool _isReadElsewhere = false;

    Shared<Slides> _slides;
    Shared<SlideModel> _slide;
    std::optional<int> _nextSlideId;
};

} // namespace Code
