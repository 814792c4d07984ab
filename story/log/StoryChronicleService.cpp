/*
 * Keeps the reader's way through a chapter as a list of steps for each story and slot, and hands
 * it to the device after a change. The methods that record reading go through StepAt, which
 * decides whether a call belongs to the last step or begins a new one. So SavePlace, an answer and
 * SaveStep for one slide fill the same step, and the slide that it names as Next opens another.
 * BeginPlayer replaces everything in memory, so it has to come before the first step of a player
 * is recorded.
 */
#include "story/log/StoryChronicleService.h"

#include "platform/Log.h"
#include "save/SaveLoad.h"
#include "story/model/KeepFirstAnswers.h"
#include "story/model/SlideModel.h"

namespace Code {

namespace {

// The present form and the older one are both read from this key. Under another key, the logs
// already on devices would not be found.
constexpr auto PREFS_KEY = "StoryChronicleServicePlayerPrefsKey";

template <class T>
std::vector<int> IdsOf(const std::vector<T>& offered, int T::* id)
{
    std::vector<int> ids;
    std::ranges::transform(offered, std::back_inserter(ids), id);
    return ids;
}

// The log as older versions of the game kept it: a slide that was read twice is there once.
struct MergedLog
{
    OrderedMap<int, ChoiceData> slidesChoices;
    int place = 0; // to which they have led
};
BOOST_DESCRIBE_STRUCT(MergedLog, (), (slidesChoices, place))

std::vector<ChoiceData> StepsOf(const MergedLog& log)
{
    std::vector<ChoiceData> steps;
    for (const auto& [slideId, record] : log.slidesChoices) {
        // A slide leads to the one after it in the map. Slides 3 and 5 with place 8 become 3
        // leading to 5, and 5 leading to 8. With place 5 the last step is given no Next, because
        // the reader is still there.
        if (!steps.empty())
            steps.back().Next = slideId;
        steps.push_back(record);
        steps.back().Slide = slideId;
    }
    if (!steps.empty() && steps.back().Slide != log.place)
        steps.back().Next = log.place;
    return steps;
}

} // namespace

BOOST_DESCRIBE_STRUCT(ChoiceData, (), (Slide, AllChoiceIds, SlideId, Next, Earned))
BOOST_DESCRIBE_STRUCT(ChapterSlidesChoicesData, (), (chapterId, steps))

void StoryChronicleService::BeginPlayer()
{
    // Cleared before loading, so that a log that can't be read doesn't leave the former player's
    // steps in memory.
    _stories.clear();
    using OldStories = OrderedMap<int, OrderedMap<int, MergedLog>>;
    try {
        const auto text = _device->LoadData({PREFS_KEY});
        _stories = Json::Read<decltype(_stories)>(text).value_or(decltype(_stories)());
        // The same text is read a second time in the older form. Only slots that have
        // slidesChoices there get their steps replaced; chapterId is not touched, and StepAt sets
        // it at the next step.
        for (const auto& [storyId, logs] : Json::Read<OldStories>(text).value_or(OldStories()))
            for (const auto& [slotIndex, log] : logs)
                if (!log.slidesChoices.empty())
                    _stories[storyId][slotIndex].steps = StepsOf(log);
    } catch (const JsonError& error) {
        Log::Error(QString("The log can't be read: ") + error.what());
    }
}

void StoryChronicleService::SaveReplicaData(StorySlot slot, int chapterId, const SlideModel& slide)
{
    StepAt(slot, chapterId, slide.id).SlideId = slide.id;
    Keep();
}

void StoryChronicleService::SaveChoiceData(
    StorySlot slot, int chapterId, const SlideModel& slide, const ChoiceModel& choice)
{
    auto& step = StepAt(slot, chapterId, slide.id);
    step.AllChoiceIds = IdsOf(slide.choices, &ChoiceModel::id);
    KeepFirstAnswers(*step.AllChoiceIds, [&](int id) { return id == choice.id; });
    step.SlideId = choice.id;
    Keep();
}

void StoryChronicleService::SaveItemChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, int itemId)
{
    auto& step = StepAt(slot, chapterId, slide.id);
    step.AllChoiceIds = IdsOf(slide.items_choices, &ItemChoiceModel::Id);
    step.SlideId = itemId;
    Keep();
}

// The step of that slide: the last one while the reader is still there, else a new one. Another chapter begins the log
// anew. If the last step has led to the slide, or is still there, it is the same chapter, whatever its id is by now.
ChoiceData& StoryChronicleService::StepAt(StorySlot slot, int chapterId, int slideId)
{
    auto& [logged, steps] = _stories[slot.StoryId][slot.Index];
    // This is asked first, for a slide may lead to itself: if the last step is 5 with Next 5,
    // coming to 5 is a second reading and needs its own step. The reference that is returned holds
    // only until the steps change again.
    const bool isNext = !steps.empty() && steps.back().Next == slideId;
    const bool isThere = !isNext && !steps.empty() && steps.back().Slide == slideId;
    if (!isNext && !isThere && logged != chapterId)
        steps.clear();
    logged = chapterId;
    return isThere ? steps.back() : steps.emplace_back(ChoiceData{.Slide = slideId});
}

void StoryChronicleService::SavePlace(StorySlot slot, int chapterId, int slideId)
{
    // A new step has 0 here already. A step that is used again loses its old Next, since the
    // reader is back on the slide.
    StepAt(slot, chapterId, slideId).Next = 0;
    Keep();
}

void StoryChronicleService::SaveStep(
    StorySlot slot, int chapterId, int slideId, int nextSlideId, std::map<int, int> earned)
{
    auto& step = StepAt(slot, chapterId, slideId);
    // Nothing was recorded as taken, so the slide itself stands in. With 0, GetCache would leave
    // this step out of the log.
    if (step.SlideId == 0)
        step.SlideId = slideId;
    step.Next = nextSlideId;
    step.Earned = std::move(earned);
    Keep();
}

void StoryChronicleService::SetWay(StorySlot slot, std::vector<ChoiceData> steps)
{
    // The chapter id stays as it was; for a slot without a log it is -1 until StepAt sets it.
    _stories[slot.StoryId][slot.Index].steps = std::move(steps);
    Keep();
}

std::map<int, int> StoryChronicleService::GetEarned(StorySlot slot, const std::set<int>& slides) const
{
    std::map<int, int> earned;
    if (const auto* log = Find(slot))
        for (const auto& step : log->steps)
            if (slides.contains(step.Slide))
                for (const auto& [character, points] : step.Earned)
                    earned[character] += points;
    return earned;
}

void StoryChronicleService::ClearData(StorySlot slot)
{
    auto story = _stories.find(slot.StoryId);
    if (story != _stories.end() && story.value().erase(slot.Index))
        Keep();
}

void StoryChronicleService::Keep()
{
    // The text is made when the function is called, from the steps as they are at that time.
    _device->KeepData(PREFS_KEY, [this] { return Json::Write(_stories); });
}

const ChapterSlidesChoicesData* StoryChronicleService::Find(StorySlot slot) const
{
    const auto story = _stories.find(slot.StoryId);
    if (story == _stories.end())
        return nullptr;
    const auto log = story->second.find(slot.Index);
    return log == story->second.end() ? nullptr : &log->second;
}

std::vector<ChoiceData> StoryChronicleService::GetCache(StorySlot slot, int chapterId) const
{
    const auto* log = Find(slot);
    auto steps = log && log->chapterId == chapterId ? log->steps : std::vector<ChoiceData>();
    // Works on a copy. The stored log keeps its unanswered step, which StepAt still needs to find.
    std::erase_if(steps, [](const auto& step) { return step.SlideId == 0; });
    return steps;
}

std::vector<ChoiceData> StoryChronicleService::GetWayTo(StorySlot slot, int slideId) const
{
    const auto* log = Find(slot);
    auto steps = log ? log->steps : std::vector<ChoiceData>();
    // With steps 3 to 5 and an open 5, the way to 5 is only the first step. A last step that leads
    // from 5 to 5 stays, because it has led there.
    if (!steps.empty() && steps.back().Slide == slideId && steps.back().Next != slideId)
        steps.pop_back(); // they are still there
    return steps;
}

} // namespace Code
