#include "story/screen/StoryLoop.h"

#include "content/IMainAudioSource.h"
#include "core/AppActivityController.h"
#include "core/ILocalizationManager.h"
#include "economy/promotions/IGoldRushService.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "save/ChapterSaves.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/ISlotsService.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LostPlace.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StoryTranslation.h"
#include "story/menu_bar/IStoryWardrobe.h"
#include "story/rewind/IStoryRewindService.h"
#include "story/screen/ChapterEnding.h"
#include "story/screen/ChapterOpening.h"
#include "story/screen/SlideBackgrounds.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/SlideLine.h"
#include "story/screen/SlideTexts.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/popups/LastingPopups.h"
#include "ui/popups/TryAgainPopup.h"
#include "ui/screens/WidgetQueueService.h"

#include <QScopedValueRollback>

namespace Code {

void StoryLoop::Construct(IGameplayService& gameplay, const OpenStory& open, ISlotsService& slotsService,
    const ChapterSaves& saves, ChapterSteps& steps, NavigationSlidesService& navigation, const ChoicesService& choices,
    LostPlace& lostPlace, ChapterProgressTracker& progress, ChapterOpening& opening, SlideDisplay& display,
    SlideLine& line, SlideTexts& texts, SlideBackgrounds& backgrounds, ChapterEnding& ending,
    IChaptersEquippedItemsService& equippedItems, IMainAudioSource& mainAudioSource, IPopupBuilderService& popups,
    const LastingPopups& lastingPopups, IScenes& scenes, ILocalizationManager& localization,
    AppActivityController& appActivity, IStoryWardrobe& wardrobe, SignalBus& signalBus, WidgetQueueService& greetings,
    IPopupController::Factory& notices, StoryTranslation& translation, IChangeHeroNameWidget::Factory& nameFields,
    IStoryRewindService* rewind, IGoldRushService* goldRush)
{
    _gameplay = &gameplay;
    _open = &open;
    _slotsService = &slotsService;
    _saves = &saves;
    _steps = &steps;
    _navigation = &navigation;
    _choices = &choices;
    _lostPlace = &lostPlace;
    _progress = &progress;
    _opening = &opening;
    _display = &display;
    _line = &line;
    _texts = &texts;
    _backgrounds = &backgrounds;
    _ending = &ending;
    _equippedItems = &equippedItems;
    _mainAudioSource = &mainAudioSource;
    _popups = &popups;
    _lastingPopups = &lastingPopups;
    _scenes = &scenes;
    _localization = &localization;
    _appActivity = &appActivity;
    _wardrobe = &wardrobe;
    _signalBus = &signalBus;
    _greetings = &greetings;
    _notices = &notices;
    _translation = &translation;
    _nameFields = &nameFields;
    _rewind = rewind;
    _goldRush = goldRush;
}

void StoryLoop::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _display->Begin(screen);
    _wardrobe->Begin(screen);
    // What is covered stands still.
    _subscriptions += ScreenStateChangedEvent.Subscribe([this](bool isHeld) {
        if (_screen)
            _screen->Stage().setEnabled(!isHeld);
    });
    _subscriptions +=
        _appActivity->PauseEvent.Subscribe([this](bool isHidden) { _hiddenWindow = isHidden ? Hold() : StoryHold(); });
    // Also those that nobody here has opened: a word about the network, a purchase that has come.
    _subscriptions +=
        FrameLoop::Current().Updating.Subscribe([this] { _underPopup = _popups->IsOpen() ? Hold() : StoryHold(); });
    _popupController = &_notices->Create(screen.RootForNotices());
    _subscriptions += _steps->StatChanged.Subscribe(
        [this](const QString& text, const QString& icon) { _popupController->BuildPopup(text, icon); });
    _subscriptions += _steps->Noticed.Subscribe([this](const QString& text) { BuildPlatePopup(text); });
    _subscriptions += _steps->Saved.Subscribe([this](ChapterSaveResult result) {
        if (result == ChapterSaveResult::ReadOnElsewhere)
            Forget(ExplainAndLeave(_saves->WasBegunAnew(_open->Slot()) ? "StoryScreen.BegunAnewElsewhere"
                                                                       : "StoryScreen.ReadOnElsewhere"));
    });
    _subscriptions += _localization->OnLocaleChanged.Subscribe([this](const QString&) { Forget(Translate()); });
    _subscriptions += _line->Rebuilt.Subscribe([this] { AskForHeroName(); });
    if (_goldRush)
        _subscriptions +=
            _goldRush->CreateMessagePopupEvent.Subscribe([this](const QString& text) { BuildPlatePopup(text); });
    if (_rewind) {
        _subscriptions += _rewind->OnRewindSetActive.Subscribe([this](bool) { WindUp(); });
        _subscriptions += FrameLoop::Current().Updating.Subscribe([this] { AdvanceByItself(); });
    }
    Forget(Start());
    if (_open->Locale != _localization->CurrentLocaleCode())
        Forget(Translate());
}

Task<> StoryLoop::Start()
{
    // The loading screen lies over the story until its first picture stands.
    const auto calledOff =
        _signalBus->Subscribe<LoadingCalledOffSignal>([this](const auto&) { Forget(BackToMainMenuAsync()); });
    _gameplay->SetCurrentSlide(-1);
    co_await OrLogged(_equippedItems->PrepareForChapter(_open->Slot(), _open->currentChapter));
    _steps->Begin(_lostPlace->ReadOn());
    _mainAudioSource->Stop();
    _subscriptions += _gameplay->LazySlidesReady.Watch([this](bool) { ReadSlides(); });
    const auto place = co_await FindPlace(_showing.Restart());
    if (_slides.empty() || (place && *place != _slides.begin()->first))
        co_return co_await ShowSlide(place.value_or(-1));
    const auto first = _slides.begin()->second;
    co_await OrLogged(_opening->Show(*_screen, first));
    co_await ShowSlide(first->id);
}

Task<std::optional<int>> StoryLoop::FindPlace(std::stop_token newer)
{
    const int saved = _slotsService->GetLastSavedSlide(_open->Slot(), _open->currentChapterId);
    if (saved <= 0)
        co_return std::nullopt;
    if (co_await FindSlide(saved, newer) || _slides.empty())
        co_return saved;
    while (true) {
        const auto finding = _lostPlace->FindWayOn(_slides, saved);
        co_await Settled(finding);
        ThrowIfStopped(newer);
        if (!finding.IsFailed())
            co_return finding.Result();
        Log::Error(QString("Slide %1 is gone, and what came before it can't be read").arg(saved));
        _gameplay->HideLoadingScreen();
        co_await AskToTryAgain(*_popups, newer);
    }
}

// Once more when the rest of the chapter has come.
void StoryLoop::ReadSlides()
{
    _slides.clear();
    for (const auto& slide : *_open->slides)
        if (slide)
            _slides.try_emplace(slide->id, slide);
    _progress->Initialize(_slides);
}

// Only who waits for the rest of the chapter hears that it doesn't come; the others have something to read.
Task<std::shared_ptr<SlideModel>> StoryLoop::FindSlide(int slideId, std::stop_token newer)
{
    if (!_slides.contains(slideId) && !_gameplay->LazySlidesReady) {
        const LoadingCover cover(_screen->InGameLoadingScreen());
        const auto failure = _signalBus->Subscribe<ErrorLoadingDataSignal>(
            [this](const auto& signal) { Forget(ExplainAndLeave(signal.Message)); });
        co_await WaitUntil([this] { return _gameplay->LazySlidesReady.Value(); }, newer);
    }
    const auto found = _slides.find(slideId);
    co_return found == _slides.end() ? nullptr : found->second;
}

Task<> StoryLoop::ShowSlide(int slideId)
{
    const auto newer = _showing.Restart();
    _asking.Stop();
    const auto slide = co_await FindSlide(slideId, newer);
    if (!slide) {
        Log::Error(QString("There is no slide %1").arg(slideId));
        co_return co_await ExplainAndLeave("StoryScreen.PlaceGone");
    }
    while (!co_await TryToShow(slide)) {
        co_await AskToTryAgain(*_popups, newer);
        if (!_screen) // the question has closed with the story
            co_return;
    }
    if (!_display->IsComplete())
        co_return;
    WindUp();
    _wardrobe->Meet(*slide);
    if (slide->IsWardrobeChoice)
        Forget(AskForClothes(_asking.Restart()));
    PrepareNext(*slide);
    if (_goldRush && (_choices->AsksForDonuts(*slide) || _wardrobe->AsksForDonuts(*slide)))
        Forget(_goldRush->CheckGoldenRushStatusAndCreateMessagePopup());
    AskForHeroName();
}

// Its pictures are made while this slide is read.
void StoryLoop::PrepareNext(const SlideModel& slide)
{
    const auto* next = _navigation->CalcNextSlide(slide);
    const auto found = next ? _slides.find(next->id) : _slides.end();
    if (found == _slides.end())
        return;
    Forget(_backgrounds->Prepare(*found->second, LifeOf(*this)));
    if (found->second->character.id != 0)
        _screen->Actors().Prepare(*found->second);
}

Task<> StoryLoop::Translate()
{
    co_await _translation->Translate();
    co_await WaitUntil([this] { return !_line->IsChoosing(); }, LifeOf(*this));
    _line->ShowAgain();
}

// False when something went wrong. Nothing stays in the dark then.
Task<bool> StoryLoop::TryToShow(std::shared_ptr<SlideModel> slide)
{
    try {
        co_await _display->Show(slide);
        co_return true;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("Slide %1: %2").arg(slide->id).arg(error.what()));
    }
    _screen->Blackout().SetVisibility(false);
    _gameplay->HideLoadingScreen();
    co_return false;
}

// Where the slide wants one: below its line, as often as that is built.
void StoryLoop::AskForHeroName()
{
    if (!_display->IsComplete() || !_line->AsksForName())
        return;
    auto& field = _nameFields->Create(_line->PlaceForAnswers());
    _nameField = &field;
    _subscriptions += field.NameTypedEvent.Subscribe([this](const QString& name) { _line->SetSpeakerName(name); });
    _subscriptions += field.NamedEvent.Subscribe([this] { TakeHeroName(); });
}

// It counts. The slide that follows comes by itself, unless an answer leads there.
void StoryLoop::TakeHeroName()
{
    if (!_line->HasChoices())
        return Forget(GoToNextSlide());
    ElementOf(*_nameField).Close();
    _line->TakeName();
}

// The wardrobe opens by itself when the question has been read; a tap opens it at once. Where it has nothing to offer,
// the slide is an ordinary one, and the menu's is open. Whoever is dressed comes back to the slide's answers.
Task<> StoryLoop::AskForClothes(std::stop_token left)
{
    constexpr Seconds reading = 2s;
    co_await WaitUntil([this] { return !_line->IsWriting(); }, left);
    co_await Delay(reading, left);
    co_await WaitUntil([this] { return CanGoOn(); }, left);
    _display->Current()->IsWardrobeChoice = false;
    if (!co_await _wardrobe->Choose(_display->Current()))
        co_return _display->ShowMenu();
    if (_line->HasChoices())
        co_await _display->ShowAgain(!_display->Current()->HasItemsChoices());
    else
        co_await GoToNextSlide();
}

// Who closes a popup with two quick taps hasn't read on.
void StoryLoop::OnTap()
{
    constexpr auto quickTaps = 400ms;
    if (FrameLoop::Current().RealTime() - _lastHeld < quickTaps)
        return;
    if (CanGoOn() && !_display->TakeTap() && _display->IsWaitingForTap())
        Forget(GoToNextSlide());
}

void StoryLoop::WindUp()
{
    if (_rewind && _display->Current())
        _untilAdvance = _rewind->GetPause(_texts->CreateReplicaModel(*_display->Current()).Text.size());
}

// Its clock rests with the story, and begins when the line is written.
void StoryLoop::AdvanceByItself()
{
    if (!_rewind->IsRewindActive() || !CanGoOn() || !_display->IsWaitingForTap() || _line->IsWriting())
        return;
    _untilAdvance -= Seconds(FrameLoop::Current().DeltaTime());
    if (_untilAdvance > 0s || (!_rewind->IsSkippingAnimationInRewind() && _display->IsPlayingFilm()))
        return;
    _untilAdvance = Seconds::max(); // once for each slide
    Forget(GoToNextSlide());
}

Task<> StoryLoop::GoToNextSlide()
{
    _asking.Stop();
    auto& slide = *_display->Current();
    if (std::exchange(slide.IsWardrobeChoice, false))
        co_await _wardrobe->Choose(_display->Current());
    if (slide.IsLastSlide()) {
        _line->Remove();
        co_return co_await _ending->Show(*_screen, [this] { Forget(BackToMainMenuAsync()); });
    }
    const auto* next = _navigation->CalcNextSlide(slide);
    if (!next) {
        Log::Error(QString("Slide %1 leads nowhere").arg(slide.id));
        co_return co_await ExplainAndLeave("StoryScreen.WayMissing");
    }
    const int nextId = next->id;
    co_await _steps->Leave(nextId);
    co_await ShowSlide(nextId);
}

Task<> StoryLoop::EndChapter(int lastSlideId)
{
    co_await ShowSlide(lastSlideId);
    if (_display->IsComplete())
        co_await GoToNextSlide();
}

Task<> StoryLoop::ExplainAndLeave(QString text)
{
    if (_isLeaving)
        co_return;
    constexpr int whyTheyAreThere = 100; // comes before anything that greets
    const auto explain = [popups = _lastingPopups->Builder, text] {
        return NewSimpleOkPopup(*popups, "StoryScreen.Left", text, "GameUpdateWidget.Ok", text).CreateAndShow();
    };
    _greetings->EnqueueAndRun<StoryLoop>(explain, whyTheyAreThere);
    co_await BackToMainMenuAsync();
}

StoryHold StoryLoop::Hold()
{
    if (const auto held = _hold.lock())
        return held;
    const StoryHold held(this, [this, life = LifeOf(*this)](const void*) {
        if (life.stop_requested())
            return;
        _lastHeld = FrameLoop::Current().RealTime();
        ScreenStateChangedEvent(false);
    });
    _hold = held;
    ScreenStateChangedEvent(true);
    return held;
}

StoryHold StoryLoop::Cover()
{
    if (const auto covered = _cover.lock())
        return covered;
    const StoryHold covered(this, [this, life = LifeOf(*this), hold = Hold()](const void*) mutable {
        if (!life.stop_requested())
            FadeLine(1);
        hold.reset();
    });
    _cover = covered;
    FadeLine(0);
    return covered;
}

void StoryLoop::FadeLine(double alpha)
{
    constexpr auto duration = 200ms;
    if (!_screen)
        return;
    auto& line = _screen->RootForReplica();
    _lineFade.Kill();
    _lineFade =
        Tween(line.opacity(), alpha, duration, [&line](double now) { line.setOpacity(now); }).Start(_screen->Life());
}

void StoryLoop::ShowSlideBySlideId(int slideId)
{
    if (!_isLeaving)
        Forget(ShowSlide(slideId));
}

void StoryLoop::ShowCurrentSlideAgain()
{
    if (const auto& slide = _display->Current())
        ShowSlideBySlideId(_steps->WayTo().value_or(slide->id));
}

// The last picture stays until the menu takes its place.
Task<> StoryLoop::BackToMainMenuAsync()
{
    if (_isLeaving)
        co_return;
    const QScopedValueRollback leaving(_isLeaving, true);
    _gameplay->HideLoadingScreen();
    const LoadingCover cover(_screen->InGameLoadingScreen());
    co_await _scenes->Load("Scenes/MainMenuScene");
}

void StoryLoop::BuildPlatePopup(const QString& message)
{
    if (!message.isEmpty())
        _popupController->BuildPopup(_texts->ReplaceHeroName(message), {});
}

ScreenBlackout& StoryLoop::Blackout()
{
    return _screen->Blackout();
}

SimpleLoadingScreen& StoryLoop::InGameLoadingScreen()
{
    return _screen->InGameLoadingScreen();
}

} // namespace Code
