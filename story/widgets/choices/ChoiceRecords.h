#pragma once

#include "story/model/SlideModel.h"

namespace Code {

class IAnalyticsService;
struct OpenStory;
class IStoryChronicleService;

// What was taken is written down: in the story's log for the player, in the analytics for the writers.
class ChoiceRecords
{
public:
    void Construct(
        const OpenStory& open, IAnalyticsService& analyticsService, IStoryChronicleService* storyChronicleService);

    // `isBought`: it had a price, and wasn't owned before.
    void Note(const SlideModel& slide, const ChoiceModel& choice, bool isBought);
    void Note(const SlideModel& slide, const ItemChoiceModel& item, const QString& name, bool isBought);

private:
    const OpenStory* _open = nullptr;
    IAnalyticsService* _analyticsService = nullptr;
    IStoryChronicleService* _storyChronicleService = nullptr;
};

} // namespace Code
