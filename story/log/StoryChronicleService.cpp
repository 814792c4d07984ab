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

BOOST_DESCRIBE_STRUCT(ChoiceData, (), (AllChoiceIds, SlideId))
BOOST_DESCRIBE_STRUCT(ChapterSlidesChoicesData, (), (chapterId, slidesChoices))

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
    auto& log = _stories[slot.StoryId][slot.Index];
    if (log.chapterId != chapterId)
        log = {chapterId, {}};
    log.slidesChoices[slideId] = std::move(data);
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

OrderedMap<int, ChoiceData> StoryChronicleService::GetCache(StorySlot slot, int chapterId) const
{
    const auto story = _stories.find(slot.StoryId);
    if (story == _stories.end())
        return {};
    const auto log = story->second.find(slot.Index);
    return log != story->second.end() && log->second.chapterId == chapterId ? log->second.slidesChoices
                                                                            : OrderedMap<int, ChoiceData>();
}

} // namespace Code
