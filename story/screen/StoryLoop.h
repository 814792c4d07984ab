#pragma once

#include "platform/FrameLoop.h"
#include "platform/LifeOf.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/Tween.h"
#include "story/gameplay/ChapterProgressTracker.h"
#include "story/screen/IStoryPanels.h"
#include "story/screen/IStoryScreen.h"

namespace Code {

class AppActivityController;
class ChapterEnding;
class ChapterOpening;
class ChapterSaves;
class ChapterSteps;
class ChoicesService;
class IChaptersEquippedItemsService;
class IGameplayService;
struct OpenStory;
class IGoldRushService;
class ILocalizationManager;
class IMainAudioSource;
class IPopupBuilderService;
class IScenes;
class ISlotsService;
class IStoryRewindService;
class LostPlace;
class NavigationSlidesService;
class SlideBackgrounds;
class SlideDisplay;
class SlideLine;
class SignalBus;
class SlideTexts;
class StoryScreenViewModelBinding;
class StoryTranslation;
class WidgetQueueService;
class IStoryWardrobe;
struct LastingPopups;

// Turns taps into the next slide, from where the chapter was left to its end, and leads out of the story.
class StoryLoop : public IStoryScreen, public IDisposable
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, ISlotsService& slotsService,
        const ChapterSaves& saves, ChapterSteps& steps, NavigationSlidesService& navigation,
        const ChoicesService& choices, LostPlace& lostPlace, ChapterProgressTracker& progress, ChapterOpening& opening,
        SlideDisplay& display, SlideLine& line, SlideTexts& texts, SlideBackgrounds& backgrounds, ChapterEnding& ending,
        IChaptersEquippedItemsService& equippedItems, IMainAudioSource& mainAudioSource, IPopupBuilderService& popups,
        const LastingPopups& lastingPopups, IScenes& scenes, ILocalizationManager& localization,
        AppActivityController& appActivity, IStoryWardrobe& wardrobe, SignalBus& signalBus,
        WidgetQueueService& greetings, IPopupController::Factory& notices, StoryTranslation& translation,
        IChangeHeroNameWidget::Factory& nameFields, IStoryRewindService* rewind, IGoldRushService* goldRush);
    void Dispose() override { _subscriptions.EndAll(); }

    void Begin(StoryScreenViewModelBinding& screen);
    void OnTap();
    // Over one of its last slides, as if that had been read.
    Task<> EndChapter(int lastSlideId);

    StoryHold Hold() override;
    bool IsHeld() const override { return !_hold.expired(); }
    StoryHold Cover() override;
    void ShowSlideBySlideId(int slideId) override;
    void ShowCurrentSlideAgain() override;
    Task<> BackToMainMenuAsync() override;
    void BuildPlatePopup(const QString& message) override;
    ScreenBlackout& Blackout() override;
    SimpleLoadingScreen& InGameLoadingScreen() override;

private:
    Task<> Start();
    void ReadSlides();
    // The slide at which the chapter was left, or what has taken its place; none at its beginning.
    Task<std::optional<int>> FindPlace(std::stop_token newer);
    Task<> ShowSlide(int slideId);
    // Waits while the rest of the chapter is on its way. None: the chapter no longer has it.
    Task<std::shared_ptr<SlideModel>> FindSlide(int slideId, std::stop_token newer);
    Task<bool> TryToShow(std::shared_ptr<SlideModel> slide);
    // Nothing lies over the story, and it isn't over.
    bool CanGoOn() const { return !LifeOf(*this).stop_requested() && !_isLeaving && !IsHeld(); }
    Task<> GoToNextSlide();
    void AskForHeroName();
    void TakeHeroName();
    Task<> AskForClothes(std::stop_token left);
    // The slide on show too.
    Task<> Translate();
    // Auto-advance.
    void WindUp();
    void PrepareNext(const SlideModel& slide);
    void AdvanceByItself();
    void FadeLine(double alpha);
    // There is no way on: goes back to the menu, which says so before anything else. The place is kept.
    Task<> ExplainAndLeave(QString text);

    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    ISlotsService* _slotsService = nullptr;
    const ChapterSaves* _saves = nullptr;
    ChapterSteps* _steps = nullptr;
    NavigationSlidesService* _navigation = nullptr;
    const ChoicesService* _choices = nullptr;
    LostPlace* _lostPlace = nullptr;
    ChapterProgressTracker* _progress = nullptr;
    ChapterOpening* _opening = nullptr;
    SlideDisplay* _display = nullptr;
    SlideLine* _line = nullptr;
    SlideTexts* _texts = nullptr;
    SlideBackgrounds* _backgrounds = nullptr;
    ChapterEnding* _ending = nullptr;
    IChaptersEquippedItemsService* _equippedItems = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    IPopupBuilderService* _popups = nullptr;
    const LastingPopups* _lastingPopups = nullptr;
    IScenes* _scenes = nullptr;
    ILocalizationManager* _localization = nullptr;
    AppActivityController* _appActivity = nullptr;
    IStoryWardrobe* _wardrobe = nullptr;
    SignalBus* _signalBus = nullptr;
    WidgetQueueService* _greetings = nullptr;
    IPopupController::Factory* _notices = nullptr;
    StoryTranslation* _translation = nullptr;
    IChangeHeroNameWidget::Factory* _nameFields = nullptr;
    IStoryRewindService* _rewind = nullptr;
    IGoldRushService* _goldRush = nullptr;

    Ref<StoryScreenViewModelBinding> _screen;
    Ref<IPopupController> _popupController;
    Ref<IChangeHeroNameWidget> _nameField;
    ChapterProgressTracker::SlidesById _slides;
    std::weak_ptr<const void> _hold, _cover;
    StoryHold _hiddenWindow, _underPopup;
    Tween _lineFade;
    Seconds _lastHeld = -1s;
    bool _isLeaving = false;
    Seconds _untilAdvance{};
    Subscriptions _subscriptions;
    Routine _showing, _asking;
};

} // namespace Code
