#pragma once

#include "platform/Container.h"
#include "platform/DelayWithSilentCancellation.h"
#include "platform/FrameLoop.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "story/model/SlideModel.h"

namespace Code {

class ChapterFiles;
class ChapterStart;
class ChapterSteps;
class CutsceneVideo;
class IGameplayService;
class IStoryConspiracyController;
class IStoryRewindService;
class Interruptions;
class LostThings;
class SlideActors;
class SlideBackgrounds;
class SlideLine;
class StoryAudioPlayer;
class StoryMenu;
class StoryScreenViewModelBinding;

// Shows one slide after the other. A run that begins ends the one before it.
class SlideDisplay : public IDisposable
{
public:
    void Construct(IGameplayService& gameplay, ChapterStart& start, ChapterSteps& steps, const ChapterFiles& files,
        SlideLine& line, StoryMenu& menu, SlideBackgrounds& backgrounds, SlideActors& actors, StoryAudioPlayer& audio,
        CutsceneVideo& video, Interruptions& interruptions, const LostThings& lostThings, IStoryRewindService* rewind,
        IStoryConspiracyController* conspiracy);
    void Dispose() override { _wordlessScene.reset(); }

    void Begin(StoryScreenViewModelBinding& screen);
    // Ends when the slide is there as a whole, or when the card game has stopped it.
    Task<> Show(Shared<SlideModel> slide);

    // The slide on show, as the reader gets it. None before the first one.
    const Shared<SlideModel>& Current() const { return _slide; }
    // The slide is there as a whole.
    bool IsComplete() const { return _isTouchable; }
    Task<> Complete();
    // It asks what somebody shall wear, and nobody has been dressed yet.
    bool AsksForClothes() const { return _asksForClothes; }
    // Takes the question about clothes as dealt with: from then on the slide is like any other. False when there was
    // none.
    bool TakeClothesQuestion() { return std::exchange(_asksForClothes, false); }
    // Has the pictures of a slide ready that comes soon.
    void Prepare(const SlideModel& next);
    // Sets the menu bar to what can be opened from this slide now.
    void ShowMenu();
    // Ends when another slide comes, for what belongs to this one.
    std::stop_token UntilNext() const { return _run.Token(); }
    // Hides all but the picture, so that the wardrobe can put its own people there. Uncover brings everything back.
    void Cover();
    void Uncover();
    // The same slide in another language.
    void ShowTranslated(Shared<SlideModel> slide);
    // Shows the slide again when the wardrobe has closed, with people in what they wear now.
    Task<> ShowAgain(bool areClothesNew);

    // What a tap does now: cuts a pause or a film short, or completes the line; else false, and it may lead on.
    bool TakeTap();
    bool IsPlayingFilm() const;
    // The slide is there as a whole, and offers nothing to choose.
    bool IsWaitingForTap() const;

private:
    Task<> Run(Shared<SlideModel> slide, std::stop_token newer);
    Task<> PlayLateMusic(Shared<SlideModel> slide, std::stop_token newer);
    Task<bool> FadeToBlack(
        Shared<SlideModel> old, Shared<SlideModel> slide, bool isNewBackground, std::stop_token newer);
    // Waits that long, or until a tap. Auto-advance doesn't wait at all.
    Task<> Pause(Seconds time, std::stop_token newer);
    bool IsHurried() const;

    IGameplayService* _gameplay = nullptr;
    ChapterStart* _start = nullptr;
    ChapterSteps* _steps = nullptr;
    const ChapterFiles* _files = nullptr;
    SlideLine* _line = nullptr;
    StoryMenu* _menu = nullptr;
    SlideBackgrounds* _backgrounds = nullptr;
    SlideActors* _actors = nullptr;
    StoryAudioPlayer* _audio = nullptr;
    CutsceneVideo* _video = nullptr;
    Interruptions* _interruptions = nullptr;
    const LostThings* _lostThings = nullptr;
    IStoryRewindService* _rewind = nullptr;
    IStoryConspiracyController* _conspiracy = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    Shared<SlideModel> _slide;
    bool _asksForClothes = false;
    std::shared_ptr<const void> _wordlessScene; // while one plays
    bool _isTouchable = false;
    Subscription _hurry;
    Routine _run;
    DelayWithSilentCancellation _pause;
};

} // namespace Code
