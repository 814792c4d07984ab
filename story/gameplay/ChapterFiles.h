#pragma once

#include "content/ILoadImageFromWeb.h"
#include "story/model/Models.h"

namespace Code {

class ActorLooks;
class ISlotsProgress;
struct OpenStory;
struct SlideModel;
class StoryChronicleService;

// Has the open chapter's pictures and sounds fetched in the order in which its reader comes to see and hear them.
class ChapterFiles
{
public:
    // Without looks, people come as their slides describe them.
    void Construct(const OpenStory& open, ISlotsProgress& slotsService, ILoadImageFromWeb& files,
        const ActorLooks* looks, const StoryChronicleService* log);

    // Ends when the files of the first slides are there, or can't be had. All others come while the chapter is read.
    Task<> Bring(Progress progress, std::stop_token stop) const;
    // To be called when the slide is about to be shown: its files are then waited for together, not one after the
    // other. Where the device has no room for the whole chapter, those of the next few slides come behind them.
    void Want(const SlideModel& slide) const;
    // The reader leaves. On a full device what lies behind them goes first, and what they come to next goes last.
    void KeepWhatIsAhead() const;
    // The same for whoever may be back in a moment. Going through the whole chapter takes its time.
    void KeepWhatIsAheadIfFull() const;

private:
    std::vector<QString> ListFiles(const SlideModel& slide) const;
    // From the reader's slide on along all ways, then the rest. If that slide has no background of its own, the one
    // whose background is seen there comes first.
    std::vector<Shared<SlideModel>> ListInReadingOrder() const;

    const OpenStory* _open = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    ILoadImageFromWeb* _files = nullptr;
    const ActorLooks* _looks = nullptr;
    const StoryChronicleService* _log = nullptr;
};

} // namespace Code
