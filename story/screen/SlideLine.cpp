/*
 * Puts a slide's words before the reader in one of three ways: a line with its answers, a set of
 * things to choose from, or, for a cutscene without answers, only the sign that a tap leads on.
 * Show picks the way, and Remove takes down whatever it has put up. _line and _items are empty
 * while no such widget is there, and the queries in the header rest on that. Begin has to come
 * before Show, as the widgets are made inside _screen.
 */
#include "story/screen/SlideLine.h"

#include "characters/CharacterModel.h"
#include "platform/LifeOf.h"
#include "save/ISettingsSaverService.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/IStoryScreen.h"
#include "story/screen/SlideTexts.h"
#include "story/screen/StoryScreenViewModelBinding.h"

namespace Code {

void SlideLine::Construct(const OpenStory& open, ChoicesService& choices, SlideTexts& texts,
    ISettingsSaverService& settings, IReplicaWidget::Factory& lines, IItemsChooseWidget::Factory& itemChoices,
    IStoryScreen& story)
{
    _open = &open;
    _choices = &choices;
    _texts = &texts;
    _settings = &settings;
    _lines = &lines;
    _itemChoices = &itemChoices;
    _story = &story;
}

void SlideLine::Begin(StoryScreenViewModelBinding& screen)
{
    _screen = &screen;
    // Reaches only a line that is already there. One made later reads the saved size in
    // BuildReplica.
    _fontSize = _settings->ReplicaFontSizeChanged.Subscribe([this](int size) {
        if (_line)
            _line->ChangeFontSize(size);
    });
}

Task<> SlideLine::Show(Shared<SlideModel> slide, bool withAnimation, std::stop_token newer)
{
    _slide = std::move(slide);
    // Reset here because a wordless cutscene never comes to BuildReplica and would otherwise keep
    // the answer of the slide before.
    _hasChoices = false;
    _asksForName = _slide->can_rename && _open->CanChangeHeroName();
    if (_slide->HasItemsChoices())
        return ShowItems(newer);
    // A cutscene with answers still needs a line, since the answers are placed in it.
    if (!_slide->cutscene || _slide->HasChoices())
        BuildReplica(false, withAnimation);
    else
        Forget(ShowWayOn(_wordless.Restart()));
    // The wait for the film runs on its own in _wordless, so Show ends at once and Remove can stop
    // that wait.
    return Finished();
}

void SlideLine::ShowPlate()
{
    _story->BuildPlatePopup(_texts->GetPlateText(*_slide));
}

void SlideLine::Remove(bool withAnimation)
{
    if (_line && withAnimation)
        _line->HideReplica();
    else if (_line)
        ElementOf(*_line).Close();
    // Let go at once, even if the widget is still hiding: from here on nothing more is asked of
    // the old line.
    _line = nullptr;
    // Stopped before the sign is hidden, or a wait for a film could still put it up for a slide
    // that has gone.
    _wordless.Stop();
    _screen->ShowWayOn(false);
    // Ended before the notices go back to 0, so that no late phrase end moves them again.
    _phrase.End();
    _screen->LowerNotices(0);
    if (_items)
        ElementOf(*_items).Close();
    _items = nullptr;
}

void SlideLine::ShowAgain(Shared<SlideModel> slide)
{
    if (!_slide || slide->id != _slide->id)
        return;
    // Things are laid out behind a blackout, so they aren't exchanged in place: the whole slide is
    // shown again.
    if (_items)
        return _story->ShowCurrentSlideAgain();
    _slide = std::move(slide);
    if (!_line)
        return;
    ElementOf(*_line).Close();
    BuildReplica(true, true);
    // Told last, so that whoever fills PlaceForAnswers again finds the new line there.
    Rebuilt();
}

void SlideLine::SetSpeakerName(const QString& name)
{
    if (_line && _slide->character.main)
        _line->SetSpeakerName(name);
}

// Needs a line on the screen, which AsksForName makes sure of. The flag is cleared first because
// BuildReplica holds the answers back as long as it is set.
void SlideLine::TakeName()
{
    _asksForName = false;
    ElementOf(*_line).Close();
    BuildReplica(false, false);
}

void SlideLine::BuildReplica(bool isRebuilt, bool withAnimation)
{
    auto answers = _choices->GetValidChoices(*_slide).value_or(std::vector<ChoiceModel>());
    // Read before the answers are moved away below. It is true even while the name is asked for
    // and the line gets no answers yet, so a tap doesn't lead past them.
    _hasChoices = !answers.empty();
    for (auto& answer : answers)
        answer = _texts->Translate(std::move(answer));
    // A plate height given by the slide goes before the one reckoned from the character, and marks
    // the line as displaced. Its presence is what counts, so a height of 0 is obeyed, too.
    ReplicaArgs args{
        .Model = _texts->CreateReplicaModel(*_slide),
        .Slide = _slide,
        .ValidChoices = _asksForName ? std::vector<ChoiceModel>() : std::move(answers),
        .Side = GetSide(_slide->character.pos),
        .FontSize = _settings->GetSavedReplicaFontSize(),
        .VerticalPosition =
            _slide->replicaPlateHeight ? double(*_slide->replicaPlateHeight) : GetReplicaVerticalPosition(),
        .IsDisplaced = _slide->replicaPlateHeight.has_value(),
        .WithAnimation = withAnimation,
        .IsRebuilt = isRebuilt,
        .IsAsking = _asksForName,
    };
    _line = &_lines->Create(_screen->RootForReplica(), std::move(args));
}

// Shows the sign that a tap leads on. While a film plays, a tap only ends the film.
Task<> SlideLine::ShowWayOn(std::stop_token left)
{
    co_await WaitUntil([this] { return !_screen->Stage().Background().IsVideoClipPlaying(); }, left);
    _screen->ShowWayOn(true);
}

// Things are laid out behind a blackout. If none of them can be had, the phrase is left, and a tap leads on.
Task<> SlideLine::ShowItems(std::stop_token newer)
{
    auto& blackout = _screen->Blackout();
    co_await blackout.DoFade(1, 0.2s, 0s, 0.85s, newer);
    auto& items = _itemChoices->Create(_screen->RootForReplica(), _slide);
    _items = &items;
    _chosen = items.OnChooseEvent.Subscribe([this](int next) { Forget(LeaveItems(next)); });
    _hasChoices = co_await items.Prepare();
    // Prepare takes no stop token, so a newer slide may have come meanwhile. Without this check
    // the old things would appear over it.
    ThrowIfStopped(newer);
    if (_hasChoices) {
        items.Show();
        items.PhraseEnd.Watch(_phrase, [this](double end) { _screen->LowerNotices(end); });
    } else {
        ElementOf(items).Close();
        // Counts the slide's own answers again, so _hasChoices fits the phrase that now stands
        // there instead of the things.
        BuildReplica(false, true);
    }
    // Not awaited: Show ends while the dark is still lifting.
    Forget(blackout.DoFade(0, 0s, 0s, 0.85s, newer));
}

// Waits until whatever was opened meanwhile is closed: that may have led to another slide already.
Task<> SlideLine::LeaveItems(int nextSlideId)
{
    // Remembered to tell after the wait whether the same things are still there. If they have been
    // removed or replaced, the choice is dropped.
    const auto left = _items;
    co_await WaitUntil([this] { return !_story->IsHeld(); }, LifeOf(*this));
    if (left != _items)
        co_return;
    co_await _screen->Blackout().DoFade(1, 0s, 0s, 0.85s);
    _story->ShowSlideBySlideId(nextSlideId);
}

double SlideLine::GetReplicaVerticalPosition() const
{
    const auto& character = _slide->character;
    if (const auto& models = _open->CharactersModels)
        for (const auto& model : *models)
            if (model->Id == character.id)
                return model->TextBoxHeight * 100;
    return character.height == "tall" ? 10.5 : character.height == "short" ? -21 : 0;
}

} // namespace Code
