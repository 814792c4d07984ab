#pragma once

#include "story/model/SlideModel.h"

namespace Code {

class IAnalyticsService;
struct OpenStory;

// Reports to the analytics which answers and things are taken, for the stories' writers.
class ChoiceRecords
{
public:
    void Construct(const OpenStory& open, IAnalyticsService& analyticsService);

    // `isBought`: it had a price, and wasn't owned before.
    void Note(const SlideModel& slide, const ChoiceModel& choice, bool isBought);
    void Note(const ItemChoiceModel& item, const QString& name, bool isBought);

private:
    const OpenStory* _open = nullptr;
    IAnalyticsService* _analyticsService = nullptr;
};

} // namespace Code
