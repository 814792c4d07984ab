#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "save/ILocalStoryProgressService.h"

namespace Code {

class AppLife;
class Preferences;

class LocalStoryProgressService : public ILocalStoryProgressService, public IInitializable, public IDisposable
{
public:
    struct LocalGameData
    {
        int ChapterId = 0;
        int SlideId = 0;
        std::optional<int> LastSlideWithZoom;
    };
    // A place in a story as the server knows it.
    struct ServerSlide
    {
        int ChapterId = 0;
        int SlideId = 0;
        friend bool operator==(const ServerSlide&, const ServerSlide&) = default;
    };

    void Construct(Preferences& preferences, AppLife& life);
    void Initialize() override;
    void Dispose() override { _life.request_stop(); }

    void LoadLocalProgress() override;
    void SaveLocalProgress() override;
    void ClearProgress() override;

    void AddCurrentSlide(
        int storyId, int activeSlot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom) override;
    std::optional<int> GetCurrentSlide(int storyId, int activeSlot, int chapterId) const override;
    std::optional<int> GetLastSlideWithZoom(int storyId, int activeSlot, int chapterId) const override;
    void ResetLocalProgressToChapter(int storyId, int activeSlot) override;

    void SlideIsSent(int storyId, int slot, int chapterId, int slideId) override;
    void SlideIsOnServer(int storyId, int slot, int chapterId, int slideId) override;
    bool CompareWithServer(int storyId, int slot, int chapterId, int slideId) override;

private:
    template <class T>
    using BySlot = OrderedMap<int, OrderedMap<int, T>>; // of each story

    const LocalGameData* Find(int storyId, int slot, int chapterId) const;
    template <class T>
    T Read(const QString& key) const;
    void Changed();
    void Write();
    void WriteWithin(Seconds time);
    Task<> WriteAfter(Seconds time);

    Preferences* _preferences = nullptr;
    AppLife* _appLife = nullptr;
    Subscriptions _subscriptions;
    std::stop_source _life;

    BySlot<LocalGameData> _progress;
    // Where the server may stand because of this device: what it last confirmed, then what has been sent since.
    BySlot<std::vector<ServerSlide>> _serverSlides;
    bool _isChanged = false;
    bool _isWriteDue = false;
    std::optional<Seconds> _lastWrite;
};

} // namespace Code
