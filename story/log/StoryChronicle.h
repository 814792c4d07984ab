#pragma once

#include <QStringList>

#include <vector>

namespace Code {

struct OpenStory;
class SlideTexts;
class StoryChronicleService;
struct ChoiceData;
struct SlideModel;

// A row of the log as the player reads it.
struct SlideChronicleEntry
{
    int slideId = 0;
    QString heroName; // who spoke; empty or "..." when the story told it
    QString phrase;
    QStringList options{}; // of which one was taken
    int taken = -1;
};

// What the player has read of the running chapter, in the present language.
class StoryChronicle
{
public:
    void Construct(const OpenStory& open, StoryChronicleService& service, SlideTexts& texts);
    std::vector<SlideChronicleEntry> Read() const;

private:
    SlideChronicleEntry LoadReplicaData(const SlideModel& slide) const;
    SlideChronicleEntry LoadChoiceData(const SlideModel& slide, const ChoiceData& record) const;
    SlideChronicleEntry LoadItemData(const SlideModel& slide, const ChoiceData& record) const;

    const OpenStory* _open = nullptr;
    StoryChronicleService* _service = nullptr;
    SlideTexts* _texts = nullptr;
};

} // namespace Code
