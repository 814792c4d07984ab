#include "save/LocalStoryProgressService.h"

#include "platform/Log.h"
#include "save/SaveLoad.h"

namespace Code {

namespace {

constexpr auto LOCAL_GAME_DATA_KEY = "local_save_story_progress";
constexpr auto SERVER_SLIDES_KEY = "local_save_server_slides";
constexpr Seconds SAVE_INTERVAL_SEC = 5s;

} // namespace

BOOST_DESCRIBE_STRUCT(LocalStoryProgressService::LocalGameData, (), (ChapterId, SlideId, LastSlideWithZoom))
BOOST_DESCRIBE_STRUCT(LocalStoryProgressService::ServerSlide, (), (ChapterId, SlideId))

void LocalStoryProgressService::LoadLocalProgress()
{
    _progress = Read<decltype(_progress)>(LOCAL_GAME_DATA_KEY);
    _serverSlides = Read<decltype(_serverSlides)>(SERVER_SLIDES_KEY);
}

// A text that can't be read is set aside, and the game begins without it.
template <class T>
T LocalStoryProgressService::Read(const QString& key) const
{
    const auto text = _device->LoadData({key});
    try {
        return Json::Read<T>(text).value_or(T());
    } catch (const JsonError& error) {
        Log::Error("[LocalStoryProgressService] " + key + ": " + error.what());
        _device->SaveData({key + ".unreadable", text.toUtf8()});
        return {};
    }
}

void LocalStoryProgressService::SaveLocalProgress()
{
    const auto now = FrameLoop::Current().RealTime();
    if (_lastSave && now - *_lastSave < SAVE_INTERVAL_SEC)
        return; // it is kept all the same
    _lastSave = now;
    _device->SaveData({LOCAL_GAME_DATA_KEY, Json::Write(_progress)});
}

void LocalStoryProgressService::ClearProgress()
{
    _progress.clear();
    _serverSlides.clear();
    _device->DeleteData(LOCAL_GAME_DATA_KEY);
    _device->DeleteData(SERVER_SLIDES_KEY);
}

void LocalStoryProgressService::AddCurrentSlide(
    int storyId, int activeSlot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom)
{
    _progress[storyId][activeSlot] = {chapterId, slideId, lastSlideWithZoom};
    Changed();
}

const LocalStoryProgressService::LocalGameData* LocalStoryProgressService::Find(
    int storyId, int slot, int chapterId) const
{
    const auto story = _progress.find(storyId);
    if (story == _progress.end())
        return nullptr;
    const auto data = story->second.find(slot);
    return data != story->second.end() && data->second.ChapterId == chapterId ? &data->second : nullptr;
}

std::optional<int> LocalStoryProgressService::GetCurrentSlide(int storyId, int activeSlot, int chapterId) const
{
    const auto* data = Find(storyId, activeSlot, chapterId);
    return data ? std::optional(data->SlideId) : std::nullopt;
}

std::optional<int> LocalStoryProgressService::GetLastSlideWithZoom(int storyId, int activeSlot, int chapterId) const
{
    const auto* data = Find(storyId, activeSlot, chapterId);
    return data ? data->LastSlideWithZoom : std::nullopt;
}

void LocalStoryProgressService::ResetLocalProgressToChapter(int storyId, int activeSlot)
{
    _serverSlides[storyId].erase(activeSlot);
    auto& slots_ = _progress[storyId];
    if (auto data = slots_.find(activeSlot); data != slots_.end())
        data.value() = {-1, -1, data->second.LastSlideWithZoom};
    Changed();
    SaveLocalProgress();
}

void LocalStoryProgressService::SlideIsSaved(int storyId, int slot, int chapterId, int slideId)
{
    auto& known = _serverSlides[storyId][slot];
    if (known.empty())
        known.push_back({});
    if (known.back() != ServerSlide{chapterId, slideId})
        known.push_back({chapterId, slideId});
    Changed();
}

void LocalStoryProgressService::SlideIsOnServer(int storyId, int slot, int chapterId, int slideId)
{
    auto& known = _serverSlides[storyId][slot];
    known.erase(known.begin(), std::ranges::find(known, ServerSlide{chapterId, slideId}));
    if (known.empty())
        known.push_back({chapterId, slideId});
    Changed();
}

bool LocalStoryProgressService::HasLeftServerAt(int storyId, int slot, int chapterId, int slideId)
{
    const auto& known = _serverSlides[storyId][slot];
    return known.empty() || std::ranges::find(known, ServerSlide{chapterId, slideId}) != known.end();
}

void LocalStoryProgressService::GoOnFromServer(int storyId, int slot, int chapterId, int slideId)
{
    if (!HasLeftServerAt(storyId, slot, chapterId, slideId))
        _progress[storyId].erase(slot);
    SlideIsOnServer(storyId, slot, chapterId, slideId);
}

void LocalStoryProgressService::Changed()
{
    _device->KeepData(LOCAL_GAME_DATA_KEY, [this] { return Json::Write(_progress); });
    _device->KeepData(SERVER_SLIDES_KEY, [this] { return Json::Write(_serverSlides); });
}

} // namespace Code
