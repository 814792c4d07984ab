#include "story/log/StoryChronicleService.h"

#include "platform/Log.h"
#include "save/SaveLoad.h"
#include "story/model/SlideModel.h"

namespace Code {

namespace {

constexpr auto PREFS_KEY = "StoryChronicleServicePlayerPrefsKey";

template <class T>
std::vector<int> IdsOf(const std::vector<T>& offered, int T::*id)
{
    std::vector<int> ids;
    std::ranges::transform(offered, std::back_inserter(ids), id);
    return ids;
}

} // namespace

BOOST_DESCRIBE_STRUCT(ChoiceData, (), (AllChoiceIds, SlideId, Earned))
BOOST_DESCRIBE_STRUCT(ChapterSlidesChoicesData, (), (chapterId, slidesChoices, place))

void StoryChronicleService::BeginPlayer()
{
    _stories.clear();
    try {
        _stories = Json::Read<decltype(_stories)>(_device->LoadData({PREFS_KEY})).value_or(decltype(_stories)());
    } catch (const JsonError& error) {
        Log::Error(QString("The log can't be read: ") + error.what());
    }
}

void StoryChronicleService::SaveReplicaData(StorySlot slot, int chapterId, const SlideModel& slide)
{
    Record(slot, chapterId, slide.id, {.SlideId = slide.id});
}

void StoryChronicleService::SaveChoiceData(
    StorySlot slot, int chapterId, const SlideModel& slide, const ChoiceModel& choice)
{
    Record(slot, chapterId, slide.id, {IdsOf(slide.choices, &ChoiceModel::id), choice.id});
}

void StoryChronicleService::SaveItemChoiceData(StorySlot slot, int chapterId, const SlideModel& slide, int itemId)
{
    Record(slot, chapterId, slide.id, {IdsOf(slide.items_choices, &ItemChoiceModel::Id), itemId});
}

void StoryChronicleService::Record(StorySlot slot, int chapterId, int slideId, ChoiceData data)
{
    auto& known = LogOf(slot, chapterId).slidesChoices[slideId];
    data.Earned = std::move(known.Earned);
    known = std::move(data);
    Keep();
}

ChapterSlidesChoicesData& StoryChronicleService::LogOf(StorySlot slot, int chapterId)
{
    auto& log = _stories[slot.StoryId][slot.Index];
    if (log.chapterId != chapterId)
        log = {.chapterId = chapterId};
    return log;
}

void StoryChronicleService::SavePlace(StorySlot slot, int chapterId, int slideId)
{
    auto& log = _stories[slot.StoryId][slot.Index];
    if (log.place == slideId)
        log.chapterId = chapterId;
    LogOf(slot, chapterId).place = slideId;
    Keep();
}

void StoryChronicleService::SaveEarned(StorySlot slot, int chapterId, int slideId, const std::map<int, int>& points)
{
    auto& record =
        LogOf(slot, chapterId).slidesChoices.try_emplace(slideId, ChoiceData{.SlideId = slideId}).first.value();
    for (const auto& [character, earned] : points)
        record.Earned[character] += earned;
    Keep();
}

void StoryChronicleService::ForgetAfter(StorySlot slot, int slideId)
{
    auto& records = _stories[slot.StoryId][slot.Index].slidesChoices;
    while (!records.empty() && records.back().first != slideId)
        records.pop_back();
    Keep();
}

void StoryChronicleService::ClearData(StorySlot slot)
{
    auto story = _stories.find(slot.StoryId);
    if (story != _stories.end() && story.value().erase(slot.Index))
        Keep();
}

void StoryChronicleService::Keep()
{
    _device->KeepData(PREFS_KEY, [this] { return Json::Write(_stories); });
}

const ChapterSlidesChoicesData* StoryChronicleService::Find(StorySlot slot, int chapterId) const
{
    const auto story = _stories.find(slot.StoryId);
    if (story == _stories.end())
        return nullptr;
    const auto log = story->second.find(slot.Index);
    return log != story->second.end() && log->second.chapterId == chapterId ? &log->second : nullptr;
}

OrderedMap<int, ChoiceData> StoryChronicleService::GetCache(StorySlot slot, int chapterId) const
{
    const auto* log = Find(slot, chapterId);
    return log ? log->slidesChoices : OrderedMap<int, ChoiceData>();
}

OrderedMap<int, ChoiceData> StoryChronicleService::GetWayTo(StorySlot slot, int chapterId, int slideId) const
{
    const auto* log = Find(slot, chapterId);
    return log && log->place == slideId ? log->slidesChoices : OrderedMap<int, ChoiceData>();
}

} // namespace Code
