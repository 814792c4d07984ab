/*
 * Turns a taken answer or item into analytics records, with one overload of Note for each. Both
 * gather the story's parameters, the chapter's order, the slide, the text or name and the price,
 * then send an event for whatever was taken, preceded by another one if it was bought. They read
 * the current chapter's order, so a chapter must be open when Note is called.
 */
#include "story/widgets/choices/ChoiceRecords.h"

#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

namespace {

// As the content delivers it: what is shown is in the player's language, and may hold the name that they typed.
QString TextOf(const SlideModel& slide, const ChoiceModel& shown)
{
    // Matches by id, since the shown text may differ; an answer that the slide doesn't have gives
    // an empty string.
    const auto own = std::ranges::find(slide.choices, shown.id, &ChoiceModel::id);
    return own == slide.choices.end() ? QString() : own->text;
}

} // namespace

void ChoiceRecords::Construct(const OpenStory& open, IAnalyticsService& analyticsService)
{
    _open = &open;
    _analyticsService = &analyticsService;
}

void ChoiceRecords::Note(const SlideModel& slide, const ChoiceModel& choice, bool isBought)
{
    const int storyId = _open->currentStoryId();
    const auto& chapter = _open->currentChapter;
    // The paid flag follows the price, not isBought: an answer priced 20 that was already owned is
    // recorded as paid, but sends no PaidChoiceMade.
    const AnalyticsEvent::ChoicesParam record{_analyticsService->GetStoryAnalyticsParam(storyId), chapter->order,
        choice.slide, TextOf(slide, choice), choice.price.value_or(0) != 0, choice.price};
    if (isBought)
        AnalyticsEvent::PaidChoiceMade(record);
    AnalyticsEvent::AnyChoiceMade(record);
}

void ChoiceRecords::Note(const ItemChoiceModel& item, const QString& name, bool isBought)
{
    const int storyId = _open->currentStoryId();
    const auto& chapter = _open->currentChapter;
    const AnalyticsEvent::ItemChoiceParam record{_analyticsService->GetStoryAnalyticsParam(storyId), chapter->order,
        item.Slide, item.ItemId, name, item.Price != 0, item.Price};
    if (isBought)
        AnalyticsEvent::PaidItemChoiceMade(record);
    AnalyticsEvent::AnyItemChoiceMade(record);
}

} // namespace Code
