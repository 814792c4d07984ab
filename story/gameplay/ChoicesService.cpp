/*
 * Decides which answers of a slide the player may see and which they have already, and runs the
 * countdown for choosing. Answers are filtered by the relation points in the open chapter, and
 * those that are free or bought count as had. The timer is apart from that: SetDelay starts it
 * from nothing, StartTimer and StopTimer run and halt it, and the time used up is kept in between.
 */
#include "story/gameplay/ChoicesService.h"

#include "economy/IInGamePurchasesService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/KeepFirstAnswers.h"

#include <algorithm>

namespace Code {

void ChoicesService::Construct(
    const OpenStory& open, IInGamePurchasesService& purchases, IRelationController& relations)
{
    _open = &open;
    _purchases = &purchases;
    _relations = &relations;
}

// No value means that the slide asks nothing; an empty list means that it asks, but no answer
// passed its conditions.
std::optional<std::vector<ChoiceModel>> ChoicesService::GetValidChoices(const SlideModel& slide) const
{
    if (!slide.HasChoices())
        return std::nullopt;
    std::vector<ChoiceModel> valid;
    std::ranges::copy_if(slide.choices, std::back_inserter(valid), [this](const ChoiceModel& choice) {
        return IsPassOnNumberConditions(choice) && IsPassComparisonConditions(choice);
    });
    // Comes after the filter, so that it only sees answers whose conditions are met.
    KeepFirstAnswers(valid, [this](const ChoiceModel& choice) { return IsHad(choice); });
    return valid;
}

bool ChoicesService::IsPassOnNumberConditions(const ChoiceModel& choice) const
{
    return std::ranges::all_of(choice.conditions, [this](const ChoiceConditionModel& condition) {
        return condition.IsPassCondition(GetPoints(condition.CharId));
    });
}

// A condition without a second character can't be compared. It is logged and counts as met, so it
// doesn't hide the answer.
bool ChoicesService::IsPassComparisonConditions(const ChoiceModel& choice) const
{
    return std::ranges::all_of(choice.characterConditions, [&](const ChoiceConditionModel& condition) {
        if (condition.CharIdTwo)
            return condition.IsPassCondition(GetPoints(condition.CharId), GetPoints(*condition.CharIdTwo));
        Log::Error(QString("The character id should not be null in the comparison! Choice id: %1.").arg(choice.id));
        return true;
    });
}

int ChoicesService::GetPoints(int characterId) const
{
    return _relations->GetRelationsWithCharacter(_open->currentChapterId, characterId);
}

// Gives the first answer that is had, or null. The pointer leads into the caller's list and is
// valid only as long as that is.
const ChoiceModel* ChoicesService::GetSelectedChoice(const std::vector<ChoiceModel>& choices) const
{
    const auto found = std::ranges::find_if(choices, [this](const ChoiceModel& choice) { return IsHad(choice); });
    return found == choices.end() ? nullptr : &*found;
}

bool ChoicesService::IsHad(const ChoiceModel& choice) const
{
    return choice.price.value_or(0) == 0 || IsChoicePurchased(choice);
}

bool ChoicesService::IsChoicePurchased(const ChoiceModel& choice) const
{
    return _purchases->IsChoicePurchased(_open->currentStoryId(), choice.id);
}

bool ChoicesService::AsksForDonuts(const SlideModel& slide) const
{
    using enum StoryCurrencyPanel::CurrencyType;
    // Hidden answers don't count, as only the valid ones are looked at. Things are taken from the
    // slide unfiltered, so price and purchase are checked for them below.
    const auto answers = GetValidChoices(slide).value_or(std::vector<ChoiceModel>());
    return std::ranges::any_of(answers, [this](const auto& answer) {
        return answer.currencyType == Donut && !IsHad(answer);
    }) || std::ranges::any_of(slide.items_choices, [this](const auto& thing) {
        return thing.CurrencyType == Donut && thing.Price > 0 &&
               !_purchases->IsItemChoicePurchased(_open->currentStoryId(), thing.Id);
    });
}

void ChoicesService::SetDelay(int seconds)
{
    _delay = seconds;
    _seconds = 0;
    Seconds = 0;
}

void ChoicesService::StartTimer(int line)
{
    // The countdown before has to stop first, or two would add to the same _seconds. A stopped
    // source can't be used again, hence the new one.
    _timer.request_stop();
    _timer = std::stop_source();
    _line = line;
    // Goes on from the time used so far: only SetDelay puts it back to 0.
    Seconds = _seconds;
    Forget(CountDown(_timer.get_token()));
}

void ChoicesService::StopTimer(int line)
{
    // A late stop from an earlier line doesn't touch the timer that another line has started
    // since.
    if (line == _line)
        _timer.request_stop();
}

// Counts ticks, not the clock: a slow frame never costs the player time to choose.
Task<> ChoicesService::CountDown(std::stop_token stop)
{
    constexpr float tick = SpeedMilliSeconds / 1000.F;
    // Added ticks may miss the delay by a rounding error. At 4.9999 of 5 seconds the rest is below
    // 0.001, and no extra tick is waited for.
    while (_delay - _seconds >= 0.001F) {
        co_await Delay(std::chrono::milliseconds(SpeedMilliSeconds), stop);
        _seconds += tick;
        Seconds = _seconds;
        // A stopped countdown leaves here by an exception, so it never reaches the 0 below, which
        // stands for time that has run out.
        ThrowIfStopped(stop);
    }
    Seconds = 0;
}

} // namespace Code
