#include "story/screen/SlideDisplay.h"

#include "characters/CharacterModel.h"
#include "platform/SignalBus.h"
#include "save/ISettingsSaverService.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/menu_bar/StoryMenu.h"
#include "story/screen/IStoryScreen.h"
#include "story/screen/SlideBackgrounds.h"
#include "story/screen/SlideTexts.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/sound/StoryAudioPlayer.h"

namespace Code {

void SlideDisplay::Construct(IGameplayService& gameplay, IRelationController& relations, ChapterSteps& steps,
    ChoicesService& choices, StoryMenu& menu, SlideTexts& texts, SlideBackgrounds& backgrounds, SlideActors& actors,
    StoryAudioPlayer& audio, SignalBus& signalBus, ISettingsSaverService& settings, IReplicaWidget::Factory& lines,
    IItemsChooseWidget::Factory& itemChoices, IStoryScreen& story)
{
    _gameplay = &gameplay;
    _relations = &relations;
    _steps = &steps;
    _choices = &choices;
    _menu = &menu;
    _texts = &texts;
    _backgrounds = &backgrounds;
    _actors = &actors;
    _audio = &audio;
    _signalBus = &signalBus;
    _settings = &settings;
    _lines = &lines;
    _itemChoices = &itemChoices;
    _story = &story;
}

void SlideDisplay::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    _menu->Begin(screen);
}

Task<> SlideDisplay::Show(std::shared_ptr<SlideModel> slide)
{
    _isTouchable = false;
    const auto newer = _run.Restart();
    _pause.Stop();
    return Run(std::move(slide), newer);
}

Task<> SlideDisplay::Run(std::shared_ptr<SlideModel> slide, std::stop_token newer)
{
    constexpr Seconds untilTapsCount = 0.5s;
    const auto old = std::exchange(_slide, slide);
    auto& stage = _screen->Actors();
    _gameplay->CurrentSlideId = slide->id;
    slide->IsWardrobeChoice = false; // there is no wardrobe here yet: one goes on in what one wears
    _hasChoices = slide->HasItemsChoices() || !GetValidChoices().empty();
    const bool isRelationChanged =
        std::exchange(_lastRelationRevision, _relations->RelationRevision()) != _relations->RelationRevision();

    RemoveReplica();
    _screen->Stage().Prepare(*slide);
    const bool isNewBackground = _backgrounds->IsChanged(*slide);
    const bool isBlack = co_await FadeToBlack(old, slide, isNewBackground, newer);
    _menu->Show(*slide);
    co_await _backgrounds->Show(_screen->Stage(), slide, newer);
    _audio->Play(*slide, newer);
    _gameplay->HideLoadingScreen();
    _actors->RemoveOld(stage, old.get(), *slide, !isBlack);
    if (isBlack)
        co_await _screen->Blackout().DoFade(0, 0s, 0s, 0.75s, newer);

    if (slide->HasBackgroundDelay)
        co_await Pause(Seconds(slide->BackgroundDelaySeconds), newer);
    co_await _actors->Show(stage, old, slide, isRelationChanged, newer);
    if (slide->HasCharacterDelay && !slide->character.bodyParts.empty())
        co_await Pause(Seconds(slide->CharacterDelaySeconds), newer);

    if (slide->HasItemsChoices())
        co_await ShowItems(slide, newer);
    else if (!slide->cutscene || _hasChoices)
        BuildReplica(false);
    _steps->Show(slide, _screen->Stage().LastSlideWithZoom());
    _screen->Stage().SetVignette(slide->vignette);
    if (!old)
        AnnounceChapter();
    co_await Delay(untilTapsCount, newer);
    _isTouchable = true;
}

Task<bool> SlideDisplay::FadeToBlack(
    Shared<SlideModel> old, Shared<SlideModel> slide, bool isNewBackground, std::stop_token newer)
{
    auto& blackout = _screen->Blackout();
    if (!old) {
        blackout.SetVisibility(true);
        co_return true;
    }
    const bool isWanted = slide->cutscene || slide->blackout || isNewBackground;
    if (!isWanted || (slide->HasNewBackgroundBlackout && !isNewBackground))
        co_return false;
    co_await blackout.DoFade(1, 0s, 0.1s, 0.85s, newer);
    co_await Delay(1s, newer);
    co_return true;
}

// A tap ends it.
Task<> SlideDisplay::Pause(Seconds time, std::stop_token newer)
{
    co_await IsCancelled(Delay(time, _pause.Restart()));
    ThrowIfStopped(newer);
}

bool SlideDisplay::TakeTap()
{
    if (_line && _line->IsWriting()) {
        _line->CompleteAnimation();
        return true;
    }
    if (!_isTouchable)
        _pause.Stop();
    return !_isTouchable;
}

std::vector<ChoiceModel> SlideDisplay::GetValidChoices() const
{
    return _choices->GetValidChoices(*_slide).value_or(std::vector<ChoiceModel>());
}

// They are laid out in the dark. With none of them to be had, the phrase is left, and a tap leads on.
Task<> SlideDisplay::ShowItems(Shared<SlideModel> slide, std::stop_token newer)
{
    auto& blackout = _screen->Blackout();
    co_await blackout.DoFade(1, 0.2s, 0s, 0.85s, newer);
    auto& items = _itemChoices->Create(_screen->RootForReplica(), slide);
    _items = &items;
    _itemChosen = items.OnChooseEvent.Subscribe([this](int next) { Forget(LeaveItems(next), "SlideDisplay"); });
    _hasChoices = co_await items.Prepare();
    ThrowIfStopped(newer);
    if (_hasChoices) {
        items.Show();
    } else {
        ElementOf(items).Close();
        BuildReplica(false);
    }
    Forget(blackout.DoFade(0, 0s, 0s, 0.85s, newer), "SlideDisplay");
}

Task<> SlideDisplay::LeaveItems(int nextSlideId)
{
    co_await _screen->Blackout().DoFade(1, 0s, 0s, 0.85s);
    _story->ShowSlideBySlideId(nextSlideId);
}

void SlideDisplay::BuildReplica(bool isRebuilt)
{
    const auto& pos = _slide->character.pos;
    ReplicaArgs args{
        .Model = _texts->CreateReplicaModel(*_slide),
        .Slide = _slide,
        .ValidChoices = GetValidChoices(),
        .Side = pos == "right"                   ? ActorSide::Right
                : pos == "left" || pos.isEmpty() ? ActorSide::Left
                                                 : ActorSide::Center,
        .FontSize = _settings->GetSavedReplicaFontSize(),
        .VerticalPosition =
            _slide->replicaPlateHeight ? double(*_slide->replicaPlateHeight) : GetReplicaVerticalPosition(),
        .IsDisplaced = _slide->replicaPlateHeight.has_value(),
        .IsRebuilt = isRebuilt,
    };
    for (auto& choice : args.ValidChoices)
        choice = _texts->Translate(std::move(choice));
    _line = &_lines->Create(_screen->RootForReplica(), std::move(args));
}

void SlideDisplay::ShowLineAgain()
{
    if (!_line)
        return;
    ElementOf(*_line).Close();
    BuildReplica(true);
}

void SlideDisplay::RemoveReplica()
{
    if (_line)
        _line->HideReplica();
    _line = nullptr;
    if (_items)
        ElementOf(*_items).Close();
}

double SlideDisplay::GetReplicaVerticalPosition() const
{
    const auto& character = _slide->character;
    if (const auto& models = _gameplay->CharactersModels())
        for (const auto& model : *models)
            if (model->Id == character.id)
                return model->TextBoxHeight * 100;
    return character.height == "tall" ? 10.5 : character.height == "short" ? -21 : 0;
}

void SlideDisplay::AnnounceChapter()
{
    const auto& slides = *_gameplay->slides();
    const auto& chapter = _gameplay->currentChapter();
    if (!slides.empty() && slides.front() && slides.front()->id == _slide->id)
        _signalBus->Fire(StartChapterSignal{_gameplay->currentStoryId(), chapter->id, chapter->name, chapter->order});
}

} // namespace Code
