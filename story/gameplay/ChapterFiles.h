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

    // Ends when the first slides have theirs, or don't get them. All others come behind the reader.
    Task<> Bring(Progress progress, std::stop_token stop) const;
    // The slide is shown now: it waits for all of its files together.
    void Want(const SlideModel& slide) const { _files->Want(ListFiles(slide)); }

private:
    std::vector<QString> ListFiles(const SlideModel& slide) const;
    // From the reader's place on along all answers, then what lies before it. First comes whoever has left the
    // background that is seen there.
    std::vector<Shared<SlideModel>> ListInReadingOrder() const;

    const OpenStory* _open = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    ILoadImageFromWeb* _files = nullptr;
    const ActorLooks* _looks = nullptr;
    const StoryChronicleService* _log = nullptr;
};

} // namespace Code
