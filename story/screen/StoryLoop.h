#pragma once

#include "platform/Ref.h"
#include "story/gameplay/ChapterProgressTracker.h"
#include "story/screen/IStoryScreen.h"
#include "ui/popups/PopupWindowSystem.h"

namespace Code {

class AppActivityController;
class ChapterEnding;
class ChapterSteps;
class IChaptersEquippedItemsService;
class IGameplayService;
class IMainAudioSource;
class IPopupBuilderService;
class IScenes;
class ISlotsService;
class NavigationSlidesService;
class SlideDisplay;
class SlideTexts;
class StoryScreenViewModelBinding;

// Turns taps into the next slide, from where the chapter was left to its end, and leads out of the story.
class StoryLoop : public IStoryScreen, public IDisposable
{
public:
    ~StoryLoop() override { Dispose(); }
    void Construct(IGameplayService& gameplay, ISlotsService& slotsService, ChapterSteps& steps,
        NavigationSlidesService& navigation, ChapterProgressTracker& progress, SlideDisplay& display, SlideTexts& texts,
        IChaptersEquippedItemsService& equippedItems, IMainAudioSource& mainAudioSource, ChapterEnding& ending,
        IPopupBuilderService& popups, IScenes& scenes, AppActivityController& appActivity,
        PopupWindowSystem::Factory& notices);
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    void Begin(StoryScreenViewModelBinding& screen);
    void OnTap();

    StoryHold Hold() override;
    bool IsHeld() const override { return !_hold.expired(); }
    void ShowSlideBySlideId(int slideId) override;
    void ShowCurrentSlideAgain() override;
    Task<> BackToMainMenuAsync() override;
    void BuildPlatePopup(const QString& message) override;
    ScreenBlackout& Blackout() override;
    SimpleLoadingScreen& InGameLoadingScreen() override;

private:
    Task<> Start();
    Task<> ShowSlide(int slideId);
    Task<> GoToNextSlide();
    // There is no way on: says so, and goes back to the menu. The place is kept.
    Task<> ExplainAndLeave(QString text);

    IGameplayService* _gameplay = nullptr;
    ISlotsService* _slotsService = nullptr;
    ChapterSteps* _steps = nullptr;
    NavigationSlidesService* _navigation = nullptr;
    ChapterProgressTracker* _progress = nullptr;
    SlideDisplay* _display = nullptr;
    SlideTexts* _texts = nullptr;
    IChaptersEquippedItemsService* _equippedItems = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    ChapterEnding* _ending = nullptr;
    IPopupBuilderService* _popups = nullptr;
    IScenes* _scenes = nullptr;
    AppActivityController* _appActivity = nullptr;
    PopupWindowSystem::Factory* _notices = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    ChapterProgressTracker::SlidesById _slides;
    std::weak_ptr<const void> _hold;
    StoryHold _hiddenWindow;
    bool _isLeaving = false;
    Subscriptions _subscriptions;
    std::stop_source _life;
};

} // namespace Code
