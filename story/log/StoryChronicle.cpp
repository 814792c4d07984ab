/*
 * Turns the stored steps of the running chapter into rows that the log can show. Read takes the
 * steps from the service in their order, finds the slide of each in the open story and lets one of
 * three loaders build the row. A step holds ids and no text, so the words are asked of SlideTexts
 * on each call. An id that the story doesn't know is left out, and the rest of the log still
 * comes.
 */
#include "story/log/StoryChronicle.h"

#include "platform/Log.h"
#include "platform/Text.h"
#include "story/gameplay/OpenStory.h"
#include "story/log/StoryChronicleService.h"
#include "story/screen/SlideTexts.h"

namespace Code {

void StoryChronicle::Construct(const OpenStory& open, StoryChronicleService& service, SlideTexts& texts)
{
    _open = &open;
    _service = &service;
    _texts = &texts;
}

std::vector<SlideChronicleEntry> StoryChronicle::Read() const
{
    const auto& slides = *_open->slides;
    std::vector<SlideChronicleEntry> entries;
    // GetCache has already dropped the steps without an answer, so a question that is still open
    // gets no row.
    for (const auto& record : _service->GetCache(_open->Slot(), _open->currentChapter->id)) {
        const auto found = FindSlide(slides, record.Slide);
        if (!found) {
            Log::Error(QString("Unable to find slide model with id %1.").arg(record.Slide));
            continue;
        }
        const auto& slide = *found;
        if (slide.cutscene && !slide.HasChoices())
            continue; // it says nothing
        const bool isItemTaken =
            slide.HasItemsChoices() && record.AllChoiceIds; // the reader may have been led past them
        entries.push_back(slide.HasChoices() ? LoadChoiceData(slide, record)
                          : isItemTaken      ? LoadItemData(slide, record)
                                             : LoadReplicaData(slide));
    }
    return entries;
}

SlideChronicleEntry StoryChronicle::LoadReplicaData(const SlideModel& slide) const
{
    const auto line = _texts->CreateReplicaModel(slide);
    return {slide.id, line.Header, line.Text};
}

SlideChronicleEntry StoryChronicle::LoadChoiceData(const SlideModel& slide, const ChoiceData& record) const
{
    auto entry = LoadReplicaData(slide);
    // The options follow the recorded ids, not the slide's present list. The index is taken before
    // the option is added and counts only those found: with ids 4, 7 and 9, where 9 was taken and
    // 7 is gone from the slide, taken is 1.
    for (const int id : record.AllChoiceIds.value_or(std::vector<int>())) {
        const auto choice = std::ranges::find(slide.choices, id, &ChoiceModel::id);
        if (choice == slide.choices.end())
            continue;
        if (id == record.SlideId)
            entry.taken = int(entry.options.size());
        entry.options << _texts->Translate(*choice).text;
    }
    return entry;
}

SlideChronicleEntry StoryChronicle::LoadItemData(const SlideModel& slide, const ChoiceData& record) const
{
    SlideChronicleEntry entry{slide.id, _texts->CreateReplicaModel(slide).Text, {}};
    // Here the slide's own items are listed, not the recorded ids. Without item models the row has
    // no options and taken stays -1.
    if (const auto& items = _open->ItemsModels)
        for (const auto& choice : slide.items_choices) {
            const auto isMeant = [&](const auto& item) { return item->Id == choice.ItemId; };
            const auto item = std::ranges::find_if(*items, isMeant);
            if (item == items->end()) {
                Log::Error(QString("Item with id %1 was not found!").arg(choice.ItemId));
                continue;
            }
            if (choice.ItemId == record.SlideId)
                entry.taken = int(entry.options.size());
            entry.options << _texts->GetItemTexts(choice, **item).Name;
        }
    return entry;
}

} // namespace Code
