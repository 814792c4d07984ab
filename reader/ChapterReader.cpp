/*
 * Plays a chapter slide by slide, with no screen involved. After Construct, Begin has to run
 * first: it finds the slide to start at. Each move then goes through Show, which sets the current
 * slide and works out at once where the next tap leads. GoOn and Choose let the chapter steps do
 * their part before another slide is shown, and refuse to start once a save has told that the
 * story was read on elsewhere.
 */
#include "reader/ChapterReader.h"

#include "save/ISlotsProgress.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/LostPlace.h"
#include "story/gameplay/LostThings.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/gameplay/OpenStory.h"

#include <algorithm>

namespace Code {

void ChapterReader::Construct(IGameplayService& gameplay, const OpenStory& open, ISlotsProgress& slotsService,
    NavigationSlidesService& navigation, ChoicesService& choices, ChapterProgressTracker& progress, ChapterSteps& steps,
    LostPlace& lostPlace, const LostThings& lostThings)
{
    _gameplay = &gameplay;
    _open = &open;
    _slotsService = &slotsService;
    _navigation = &navigation;
    _choices = &choices;
    _progress = &progress;
    _steps = &steps;
    _lostPlace = &lostPlace;
    _lostThings = &lostThings;
    // Once raised, the flag stays up whatever later saves report; only Begin lowers it.
    _saves = steps.Saved.Subscribe(
        [this](ChapterSaveResult result) { _isReadElsewhere |= result == ChapterSaveResult::ReadOnElsewhere; });
}

Task<> ChapterReader::Begin()
{
    _slides = _open->slides;
    if (_slides->empty())
        throw std::runtime_error("the chapter has no slides");
    _progress->Initialize(*_slides);
    _steps->Begin(_lostPlace->ReadOn());
    _isReadElsewhere = false;
    // Zero or less counts as nothing saved, and Show then gets the first slide's id.
    int place = _slotsService->GetLastSavedSlide(_open->Slot(), _open->currentChapterId);
    if (place > 0 && (_lostPlace->IsElsewhere() || !FindSlide(*_slides, place)))
        place = co_await _lostPlace->FindWayOn(place);
    Show(place > 0 ? place : _slides->front()->id);
}

void ChapterReader::Show(int slideId)
{
    const auto slide = FindSlide(*_slides, slideId);
    if (!slide)
        throw std::runtime_error("there is no slide " + std::to_string(slideId));
    // The slide that is read may differ from the one asked for, while the gameplay service is told
    // the id asked for.
    _slide = _lostThings->LeadPast(slide);
    _gameplay->SetCurrentSlide(slideId);
    ChooseNextSlide();
    _steps->NoteShown(_slide);
}

void ChapterReader::ChooseNextSlide()
{
    const auto* next = _navigation->CalcNextSlide(*_slide);
    // Empty when nothing follows; GoOn then throws unless this is the last slide.
    _nextSlideId = next ? std::optional(next->id) : std::nullopt;
}

std::vector<ChoiceModel> ChapterReader::GetChoices() const
{
    return _choices->GetValidChoices(*_slide).value_or(std::vector<ChoiceModel>());
}

Task<bool> ChapterReader::GoOn()
{
    RequireStory();
    if (_slide->IsLastSlide()) {
        co_await _steps->End();
        // The story may turn out to have been read on elsewhere during the wait, and then the end
        // mustn't be reported as reached.
        RequireStory();
        co_return false;
    }
    // The id found when the slide was shown may be out of date, as the clothes were put on since.
    if (_slide->AsksForClothes())
        ChooseNextSlide();
    if (!_nextSlideId)
        throw std::runtime_error("slide " + std::to_string(_slide->id) + " leads nowhere");
    co_await _steps->Leave(*_nextSlideId);
    Show(*_nextSlideId);
    co_return true;
}

Task<> ChapterReader::SkipToEnd()
{
    // The list may hold null entries, so each is tested before use.
    const auto last = std::ranges::find_if(*_slides, [](const auto& slide) { return slide && slide->IsLastSlide(); });
    if (last == _slides->end())
        throw std::runtime_error("the chapter has no end");
    Show((*last)->id);
    co_await GoOn();
}

Task<Payment> ChapterReader::Choose(ChoiceModel choice)
{
    // Take receives a copy, which its coroutine keeps across the waits; a reference to this
    // parameter would dangle once this function returns.
    return Take(choice, choice.slide);
}

Task<Payment> ChapterReader::Choose(ItemChoiceModel choice)
{
    return Take(choice, choice.Slide);
}

template <class Choice>
Task<Payment> ChapterReader::Take(Choice choice, int slide)
{
    RequireStory();
    auto payment = co_await _steps->Choose(choice);
    // The choice is made a second time with the flag set, and that second payment is the one
    // judged and returned.
    if (payment.Result == PaymentResult::FreeForNow)
        payment = co_await _steps->Choose(choice, true);
    if (payment.Result == PaymentResult::Owned)
        Show(slide);
    co_return payment;
}

void ChapterReader::RequireStory() const
{
    if (_isReadElsewhere)
        throw std::runtime_error("the story was read on elsewhere: open it anew");
}

} // namespace Code
