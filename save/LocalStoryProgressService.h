#pragma once

#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "save/ILocalStoryProgressService.h"
#include "save/IPlayerMemory.h"

namespace Code {

class ILocalSaveLoad;

class LocalStoryProgressService : public ILocalStoryProgressService, public IPlayerMemory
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

    void Construct(ILocalSaveLoad& device) { _device = &device; }
    void BeginPlayer() override { LoadLocalProgress(); }

    void LoadLocalProgress() override;
    void SaveLocalProgress() override;
    void ClearProgress() override;

    void AddCurrentSlide(
        int storyId, int activeSlot, int chapterId, int slideId, std::optional<int> lastSlideWithZoom) override;
    std::optional<int> GetCurrentSlide(int storyId, int activeSlot, int chapterId) const override;
    std::optional<int> GetLastSlideWithZoom(int storyId, int activeSlot, int chapterId) const override;
    void ResetLocalProgressToChapter(int storyId, int activeSlot) override;

    void SlideIsSaved(int storyId, int slot, int chapterId, int slideId) override;
    void SlideIsOnServer(int storyId, int slot, int chapterId, int slideId) override;
    bool HasLeftServerAt(int storyId, int slot, int chapterId, int slideId) override;
    void GoOnFromServer(int storyId, int slot, int chapterId, int slideId) override;

private:
    template <class T>
    using BySlot = OrderedMap<int, OrderedMap<int, T>>; // of each story

    const LocalGameData* Find(int storyId, int slot, int chapterId) const;
    template <class T>
    T Read(const QString& key) const;
    void Changed();

    ILocalSaveLoad* _device = nullptr;
    BySlot<LocalGameData> _progress;
    // Where the server may stand because of this device: what it last confirmed, then what has been saved since.
    BySlot<std::vector<ServerSlide>> _serverSlides;
    std::optional<Seconds> _lastSave;
};

} // namespace Code
