#pragma once

#include "platform/Container.h"
#include "platform/Observable.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "save/IPlayerMemory.h"

namespace Code {

class IAssetBundleService;
class ISlidesModelService;
class LoadedStories;
class LoadedStory;
class ReadersChapter;
class SignalBus;
struct OpenStory;

// Brings the remaining slides of a chapter that was opened before all of its bundles were there, while the first ones
// are read.
class RestOfChapter : public IPlayerMemory, public IDisposable
{
public:
    void Construct(const OpenStory& open, const LoadedStories& stories, const ReadersChapter& readersChapter,
        ISlidesModelService& slides, IAssetBundleService& bundles, SignalBus& signalBus);
    void BeginPlayer() override { Leave(); }
    void Dispose() override { Leave(); }

    // False while they are still coming.
    Observable<bool> LazySlidesReady{false};

    // To be called when the chapter is loaded as far as it needs to begin.
    void Begin();
    // For a story that is shown again.
    void GoOn();
    // Another story is shown. The bundles of this one go on loading.
    void Leave() { _bringing.Stop(); }
    // Another chapter takes the place of this one, whose bundles aren't needed any more.
    void CallOff();

private:
    Task<> Load(std::shared_ptr<LoadedStory> story, std::stop_token stop);

    const OpenStory* _open = nullptr;
    const LoadedStories* _stories = nullptr;
    const ReadersChapter* _readersChapter = nullptr;
    ISlidesModelService* _slides = nullptr;
    IAssetBundleService* _bundles = nullptr;
    SignalBus* _signalBus = nullptr;
    Routine _bringing;
};

} // namespace Code
