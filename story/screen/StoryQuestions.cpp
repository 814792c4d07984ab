#include "story/screen/StoryQuestions.h"

#include "story/menu_bar/IStoryWardrobe.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/SlideLine.h"
#include "story/screen/StoryLoop.h"

namespace Code {

void StoryQuestions::Construct(StoryLoop& loop, SlideDisplay& display, SlideLine& line, IStoryWardrobe& wardrobe,
    IChangeHeroNameWidget::Factory& nameFields)
{
    _loop = &loop;
    _display = &display;
    _line = &line;
    _wardrobe = &wardrobe;
    _nameFields = &nameFields;
}

void StoryQuestions::Begin(StoryScreenViewModelBinding& screen)
{
    _wardrobe->Begin(screen);
    _subscriptions += _line->Rebuilt.Subscribe([this] { AskForHeroName(); });
}

void StoryQuestions::Ask()
{
    const auto& slide = *_display->Current();
    _wardrobe->Meet(slide);
    if (_display->AsksForClothes())
        Forget(AskForClothes(_asking.Restart()));
    AskForHeroName();
}

Task<> StoryQuestions::AskBeforeNext()
{
    _asking.Stop();
    const auto slide = _display->Current();
    if (_display->TakeClothesQuestion())
        co_await _wardrobe->Choose(slide);
}

// The field for the name hangs below the slide's line, and is made anew together with it.
void StoryQuestions::AskForHeroName()
{
    if (!_display->IsComplete() || !_line->AsksForName())
        return;
    auto& field = _nameFields->Create(_line->PlaceForAnswers());
    _subscriptions += field.NameTypedEvent.Subscribe([this](const QString& name) {
        _typedName = name;
        _line->SetSpeakerName(name);
    });
    _subscriptions += field.NamedEvent.Subscribe([this] { TakeHeroName(); });
    if (!_typedName.isEmpty())
        field.GoOnWith(_typedName);
}

// The name counts. The next slide comes by itself, unless the slide has answers, which come now.
void StoryQuestions::TakeHeroName()
{
    _typedName.clear();
    if (_line->HasChoices())
        _line->TakeName();
    else
        Forget(_loop->GoToNextSlide());
}

// The wardrobe opens by itself when the question has been read; a tap opens it at once. If it has nothing to offer, the
// slide is an ordinary one, and the menu bar leads to the wardrobe as usual. After dressing, the player comes back to
// the slide's answers.
Task<> StoryQuestions::AskForClothes(std::stop_token left)
{
    constexpr Seconds reading = 2s;
    co_await WaitUntil([this] { return !_line->IsWriting(); }, left);
    co_await Delay(reading, left);
    co_await WaitUntil([this] { return _loop->CanGoOn(); }, left);
    _display->TakeClothesQuestion();
    if (!co_await _wardrobe->Choose(_display->Current()))
        co_return _display->ShowMenu();
    if (_line->HasChoices())
        co_await _display->ShowAgain(!_display->Current()->HasItemsChoices());
    else
        co_await _loop->GoToNextSlide();
}

} // namespace Code
