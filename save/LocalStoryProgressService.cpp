#include "save/LocalStoryProgressService.h"

#include "platform/AppLife.h"
#include "platform/Log.h"
#include "platform/Preferences.h"

namespace Code {

namespace {

constexpr auto LOCAL_GAME_DATA_KEY = "local_save_story_progress";
constexpr auto SERVER_SLIDES_KEY = "local_save_server_slides";
constexpr Seconds SAVE_INTERVAL_SEC = 5s;

} // namespace

BOOST_DESCRIBE_STRUCT(LocalStoryProgressService::LocalGameData, (), (ChapterId, SlideId, LastSlideWithZoom))
BOOST_DESCRIBE_STRUCT(LocalStoryProgressService::ServerSlide, (), (ChapterId, SlideId))

void LocalStoryProgressService::Construct(Preferences& preferences, AppLife& life)
{
    _preferences = &preferences;
    _appLife = &life;
}

void LocalStoryProgressService::Initialize()
{
    _subscriptions += _appLife->PauseChanged.Subscribe([this](bool isPaused) {
        if (isPaused)
            Write();
    });
    _subscriptions += _appLife->Quitting.Subscribe([this] { Write(); });
}

void LocalStoryProgressService::LoadLocalProgress()
{
    _progress = Read<decltype(_progress)>(LOCAL_GAME_DATA_KEY);
    _serverSlides = Read<decltype(_serverSlides)>(SERVER_SLIDES_KEY);
}

// A text that can't be read is set aside, and the game begins without it.
template <class T>
T LocalStoryProgressService::Read(const QString& key) const
{
    const auto text = _preferences->GetString(key);
    try {
        return Json::Read<T>(text).value_or(T());
    } catch (const JsonError& error) {
        Log::Error("[LocalStoryProgressService] " + key + ": " + error.what());
        _preferences->SetString(key + ".unreadable", text);
        return {};
    }
}

void LocalStoryProgressService::SaveLocalProgress()
{
    const auto now = FrameLoop::Current().RealTime();
    if (!_lastWrite || now - *_lastWrite >= SAVE_INTERVAL_SEC)
        Write();
    else
        WriteWithin(*_lastWrite + SAVE_INTERVAL_SEC - now);
}

void LocalStoryProgressService::WriteWithin(Seconds time)
{
    if (!std::exchange(_isWriteDue, true))
        Forget(WriteAfter(time), "LocalStoryProgressService");
}

Task<> LocalStoryProgressService::WriteAfter(Seconds time)
{
    co_await DelayRealtime(time, _life.get_token());
    _isWriteDue = false;
    Write();
}

void LocalStoryProgressService::Write()
{
    if (!_isChanged)
        return;
    _preferences->SetString(LOCAL_GAME_DATA_KEY, Json::Write(_progress));
    _preferences->SetString(SERVER_SLIDES_KEY, Json::Write(_serverSlides));
    _preferences->Save();
    _isChanged = false;
    _lastWrite = FrameLoop::Current().RealTime();
}

void LocalStoryProgressService::ClearProgress()
{
    _progress.clear();
    _serverSlides.clear();
    _isChanged = false;
    _preferences->DeleteKey(LOCAL_GAME_DATA_KEY);
    _preferences->DeleteKey(SERVER_SLIDES_KEY);
    _preferences->Save();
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

void LocalStoryProgressService::SlideIsSent(int storyId, int slot, int chapterId, int slideId)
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
    _serverSlides[storyId][slot] = {{chapterId, slideId}};
    Changed();
}

bool LocalStoryProgressService::CompareWithServer(int storyId, int slot, int chapterId, int slideId)
{
    const auto& known = _serverSlides[storyId][slot];
    if (std::ranges::find(known, ServerSlide{chapterId, slideId}) != known.end())
        return true;
    const bool isFirst = known.empty();
    SlideIsOnServer(storyId, slot, chapterId, slideId);
    if (!isFirst)
        _progress[storyId].erase(slot);
    return isFirst;
}

void LocalStoryProgressService::Changed()
{
    _isChanged = true;
    WriteWithin(SAVE_INTERVAL_SEC);
}

} // namespace Code
