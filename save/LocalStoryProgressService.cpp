/*
 * Keeps the last slide reached in each story slot, in memory and as one JSON text in the device's
 * store. Loading fills the map, and each new slide replaces the slot's record and tells the device
 * how to make the text when it wants it. Reads go through one lookup that answers only for the
 * chapter that was recorded.
 */
#include "save/LocalStoryProgressService.h"

#include "platform/Log.h"
#include "save/SaveLoad.h"

namespace Code {

namespace {

constexpr auto LOCAL_GAME_DATA_KEY = "local_save_story_progress";
constexpr Seconds SAVE_INTERVAL_SEC = 5s;

} // namespace

// Only members listed here are described, so a new field of the record has to be added here too.
BOOST_DESCRIBE_STRUCT(LocalStoryProgressService::LocalGameData, (), (ChapterId, SlideId, LastSlideWithZoom))

// A text that can't be read is set aside, and the game begins without it.
void LocalStoryProgressService::LoadLocalProgress()
{
    const auto text = _device->LoadData({LOCAL_GAME_DATA_KEY});
    // Cleared before reading, so that a text that throws leaves nothing of the previous player.
    _progress.clear();
    try {
        _progress = Json::Read<decltype(_progress)>(text).value_or(decltype(_progress)());
    } catch (const JsonError& error) {
        Log::Error(error.what());
        _device->SaveData({LOCAL_GAME_DATA_KEY + QString(".unreadable"), text.toUtf8()});
    }
}

void LocalStoryProgressService::SaveLocalProgress()
{
    const auto now = FrameLoop::Current().RealTime();
    if (_lastSave && now - *_lastSave < SAVE_INTERVAL_SEC)
        return; // Changed() has it written within seconds
    // Only a real write moves the time: after one at second 10, calls at 12 and 14 return early
    // and one at 15 writes.
    _lastSave = now;
    _device->SaveData({LOCAL_GAME_DATA_KEY, Json::Write(_progress)});
}

void LocalStoryProgressService::ClearProgress()
{
    _progress.clear();
    _device->DeleteData(LOCAL_GAME_DATA_KEY);
}

void LocalStoryProgressService::AddCurrentSlide(
    StorySlot slot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom)
{
    // One record per slot: once slide 0 of chapter 4 is noted, slide 12 of chapter 3 is no longer
    // found.
    _progress[slot.StoryId][slot.Index] = {chapterId, slideId, lastSlideWithZoom};
    Changed();
}

const LocalStoryProgressService::LocalGameData* LocalStoryProgressService::Find(StorySlot slot, int chapterId) const
{
    const auto story = _progress.find(slot.StoryId);
    if (story == _progress.end())
        return nullptr;
    const auto data = story->second.find(slot.Index);
    return data != story->second.end() && data->second.ChapterId == chapterId ? &data->second : nullptr;
}

std::optional<int> LocalStoryProgressService::GetCurrentSlide(StorySlot slot, int chapterId) const
{
    const auto* data = Find(slot, chapterId);
    return data ? std::optional(data->SlideId) : std::nullopt;
}

std::optional<int> LocalStoryProgressService::GetLastSlideWithZoom(StorySlot slot, int chapterId) const
{
    const auto* data = Find(slot, chapterId);
    return data ? data->LastSlideWithZoom : std::nullopt;
}

void LocalStoryProgressService::ResetLocalProgressToChapter(StorySlot slot)
{
    auto& slots_ = _progress[slot.StoryId];
    // With chapter -1 no real chapter matches in Find, so the slot reads as having no slide.
    if (auto data = slots_.find(slot.Index); data != slots_.end())
        data.value() = {-1, -1, data->second.LastSlideWithZoom};
    Changed();
    SaveLocalProgress();
}

void LocalStoryProgressService::Changed()
{
    _device->KeepData(LOCAL_GAME_DATA_KEY, [this] { return Json::Write(_progress); });
}

} // namespace Code
