/*
 * Puts a slide on the screen step by step: lost things, blackout, background, sound, film, person
 * and at last the line. Show starts a run and stops the one before it through its token, which is
 * handed to the steps that wait. _slide changes as soon as a run begins, while _isTouchable turns
 * true at its very end; taps and Complete go by the latter. Begin has to come first, as it sets
 * the screen that the rest uses. Cover, Uncover and ShowAgain lend the stage to the wardrobe and
 * take it back.
 */
#include "story/screen/SlideDisplay.h"

#include "platform/LifeOf.h"
#include "story/gameplay/ChapterFiles.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LostThings.h"
#include "story/menu_bar/StoryMenu.h"
#include "story/rewind/IStoryRewindService.h"
#include "story/screen/ChapterStart.h"
#include "story/screen/CutsceneVideo.h"
#include "story/screen/IStoryConspiracyController.h"
#include "story/screen/SlideActors.h"
#include "story/screen/SlideBackgrounds.h"
#include "story/screen/SlideLine.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/sound/StoryAudioPlayer.h"
#include "ui/popups/Interruptions.h"

namespace Code {

void SlideDisplay::Construct(IGameplayService& gameplay, ChapterStart& start, ChapterSteps& steps,
    const ChapterFiles& files, SlideLine& line, StoryMenu& menu, SlideBackgrounds& backgrounds, SlideActors& actors,
    StoryAudioPlayer& audio, CutsceneVideo& video, Interruptions& interruptions, const LostThings& lostThings,
    IStoryRewindService* rewind, IStoryConspiracyController* conspiracy)
{
    _gameplay = &gameplay;
    _start = &start;
    _steps = &steps;
    _files = &files;
    _line = &line;
    _menu = &menu;
    _backgrounds = &backgrounds;
    _actors = &actors;
    _audio = &audio;
    _video = &video;
    _interruptions = &interruptions;
    _lostThings = &lostThings;
    _rewind = rewind;
    _conspiracy = conspiracy;
}

void SlideDisplay::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _line->Begin(screen);
    _menu->Begin(screen);
    // Cuts the pause that is under way when a rewind starts. Pauses that would begin later are
    // skipped by IsHurried.
    if (_rewind)
        _hurry = _rewind->OnRewindSetActive.Subscribe([this](bool isActive) {
            if (isActive)
                _pause.Cancel();
        });
}

Task<> SlideDisplay::Show(Shared<SlideModel> slide)
{
    _isTouchable = false;
    _wordlessScene.reset();
    // The old run is stopped before its pause is cancelled. The other way round it could wake up,
    // find its token still good and go on with the old slide.
    const auto newer = _run.Restart();
    _pause.Cancel();
    return Run(std::move(slide), newer);
}

Task<> SlideDisplay::Run(Shared<SlideModel> slide, std::stop_token newer)
{
    constexpr Seconds untilTapsCount = 0.5s;
    // Empty just for the first slide, which then comes in from the dark.
    const auto old = std::exchange(_slide, slide);
    _asksForClothes = slide->AsksForClothes();
    if (!old)
        _start->ComeIn(*slide);
    auto& stage = _screen->Stage();
    auto& people = _screen->Actors();
    _gameplay->SetCurrentSlide(slide->id);
    const bool wereLate = _lostThings->AreAwaited(*slide);
    if (wereLate) {
        const LoadingCover cover(_screen->InGameLoadingScreen());
        co_await _lostThings->UntilThere(newer);
    }
    // This may be another slide than the one asked for, so both the local one and _slide follow
    // it.
    slide = _slide = _lostThings->LeadPast(slide, wereLate);
    _files->Want(*slide);
    const bool withAnimation = !_rewind || !_rewind->IsSkippingAnimationInRewind();

    _line->Remove(withAnimation);
    stage.Prepare(*slide);
    // IsChanged has to be asked before the background is shown, because that makes the new picture
    // the current one.
    const bool isBlack = co_await FadeToBlack(old, slide, _backgrounds->IsChanged(*slide), newer);
    _menu->Show(*slide);
    co_await _backgrounds->Show(stage, slide, newer);
    _audio->Play(*slide, newer);
    Forget(PlayLateMusic(slide, newer));
    _gameplay->HideLoadingScreen();
    // In the dark nobody sees the old person go, so they leave without animation.
    _actors->RemoveOld(people, *slide, !isBlack && withAnimation);
    if (isBlack || slide->cutscene) {
        std::optional<LoadingCover> cover;
        if (slide->cutscene)
            cover.emplace(_screen->InGameLoadingScreen());
        co_await _video->Show(stage.Background(), *slide, newer);
        cover.reset();
        // With nothing to choose, interruptions are kept away until the next Show or Dispose lets
        // go of this.
        if (slide->cutscene && !slide->HasChoices())
            _wordlessScene = _interruptions->KeepAway();
        if (isBlack)
            co_await _screen->Blackout().DoFade(0, 0s, 0s, 0.75s, newer);
    } else {
        stage.Background().DeleteVideoLayer(0.5s);
    }

    if (slide->HasBackgroundDelay)
        co_await Pause(Seconds(slide->BackgroundDelaySeconds), newer);
    co_await _actors->Show(people, slide, withAnimation, newer);
    if (slide->HasCharacterDelay && !slide->character.bodyParts.empty())
        co_await Pause(Seconds(slide->CharacterDelaySeconds), newer);

    // The card game takes over here. The slide is noted as shown, but _isTouchable stays false, so
    // IsComplete doesn't hold and taps aren't passed on.
    if (_conspiracy && _conspiracy->DoUpdate(slide->id) == ConspiracyUpdateResult::SkipToBuildSlide) {
        _actors->Clear(people);
        _steps->NoteShown(slide, stage.LastSlideWithZoom());
        co_return;
    }
    co_await _line->Show(_slide, withAnimation, newer); // its translation may have come since
    _steps->NoteShown(_slide, stage.LastSlideWithZoom());
    if (!_slide->cutscene)
        _line->ShowPlate();
    stage.SetVignette(slide->vignette);
    _start->NoteShown();
    // A tap meant for the slide before shouldn't lead past this one, so taps count half a second
    // later. Auto-advance needs no such guard.
    if (!IsHurried())
        co_await Delay(untilTapsCount, newer);
    _isTouchable = true;
}

// Starts music that comes only while its slide is there. Music that is corrected meanwhile waits for the next slide.
Task<> SlideDisplay::PlayLateMusic(Shared<SlideModel> slide, std::stop_token newer)
{
    const auto isThere = [slide] {
        return std::pair(bool(ClipOf(slide->MusicPrimary)), bool(ClipOf(slide->MusicSecondary)));
    };
    while (true) {
        // Compares which of the two clips are there, not the clips themselves: from (no, yes) to
        // (yes, yes) the music is started again. The loop has no end of its own and runs until the
        // token stops it.
        co_await WaitUntil([isThere, before = isThere()] { return isThere() != before; }, newer);
        _audio->PlayMusic(*slide, newer);
    }
}

// Where it is dark already, it stays so until the new picture stands.
Task<bool> SlideDisplay::FadeToBlack(
    Shared<SlideModel> old, Shared<SlideModel> slide, bool isNewBackground, std::stop_token newer)
{
    auto& blackout = _screen->Blackout();
    if (!old || blackout.Darkness() > 0) {
        blackout.SetVisibility(true);
        co_return true;
    }
    const bool isWanted = slide->cutscene || slide->blackout || isNewBackground;
    // With HasNewBackgroundBlackout a new background is the one reason that counts: a cutscene
    // before the same picture then doesn't fade, while without the flag it does.
    if (!isWanted || (slide->HasNewBackgroundBlackout && !isNewBackground))
        co_return false;
    co_await blackout.DoFade(1, 0s, 0.1s, 0.85s, newer);
    co_await Delay(1s, newer);
    co_return true;
}

Task<> SlideDisplay::Pause(Seconds time, std::stop_token newer)
{
    if (IsHurried())
        co_return;
    _pause.Reset();
    co_await _pause.WaitForSeconds(float(time.count()));
    // A cancelled pause ends like one that ran out. This tells a tap, after which the run goes on,
    // from a newer slide, which ends it.
    ThrowIfStopped(newer);
}

bool SlideDisplay::IsHurried() const
{
    return _rewind && _rewind->IsRewindActive();
}

Task<> SlideDisplay::Complete()
{
    // Cuts just the pause under way; one that begins later in the same run still takes its time.
    _pause.Cancel();
    return WaitUntil([this] { return _isTouchable; }, LifeOf(*this));
}

void SlideDisplay::Prepare(const SlideModel& next)
{
    Forget(_backgrounds->Prepare(next, LifeOf(*this)));
    if (next.character.id != 0)
        _screen->Actors().Prepare(next);
}

void SlideDisplay::ShowMenu()
{
    _menu->Show(*_slide);
}

void SlideDisplay::Cover()
{
    _menu->Hide();
    _screen->RootForNotices().setVisible(false);
    _screen->RootForReplica().setVisible(false);
    _backgrounds->StopParticles(_screen->Stage());
    _screen->Stage().HideVignette(true); // clothes keep their colours
}

void SlideDisplay::Uncover()
{
    // Somebody else may have stood here meanwhile. Clearing also forgets the slide's person, so
    // the next Show builds them as a whole.
    _actors->Clear(_screen->Actors());
    _screen->RootForReplica().setVisible(true);
    _screen->RootForNotices().setVisible(true);
    _backgrounds->ShowParticles(_screen->Stage(), *_slide, true);
    _screen->Stage().HideVignette(false);
}

void SlideDisplay::ShowTranslated(Shared<SlideModel> slide)
{
    // A run that is still under way takes its line from _slide, so it shows the translated one
    // too.
    _slide = _lostThings->LeadPast(std::move(slide), true);
    _line->ShowAgain(_slide);
}

Task<> SlideDisplay::ShowAgain(bool areClothesNew)
{
    if (areClothesNew) { // some layers and answers depend on them
        _backgrounds->Renew();
        _line->ShowAgain(_slide);
    }
    // The person is in place before the blackout lifts. A failure here is logged, so that the
    // screen doesn't stay dark.
    co_await OrLogged(_actors->Show(_screen->Actors(), _slide, true, LifeOf(*this)));
    co_await _screen->Blackout().DoFade(0, 1s, 0s, 0.85s);
    ShowMenu();
}

bool SlideDisplay::IsPlayingFilm() const
{
    return _screen->Stage().Background().IsVideoClipPlaying();
}

bool SlideDisplay::TakeTap()
{
    // One tap does one thing, in this order: it completes the line, else stops the film, else cuts
    // a pause.
    if (_line->IsWriting()) {
        _line->Complete();
        return true;
    }
    if (IsPlayingFilm()) {
        _screen->Stage().Background().StopVideoClip();
        return true;
    }
    if (!_isTouchable)
        _pause.Cancel();
    // Until the slide is touchable the tap is used up here, even if there was no pause to cut.
    return !_isTouchable;
}

bool SlideDisplay::IsWaitingForTap() const
{
    return _isTouchable && !_line->HasChoices();
}

} // namespace Code
