#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/SlideModel.h"
#include "story/model/StoryContent.h"

namespace Code {

class ISlidesModelService
{
public:
    virtual ~ISlidesModelService() = default;
    // Builds the records from firstSlide on; with lastSlide -1 all of them, else those before lastSlide and what lies a
    // few steps ahead of them. Nothing when there are no records or the token has stopped.
    virtual Task<std::shared_ptr<Slides>> GetSlidesModels(
        StoryContent content, int firstSlide, int lastSlide, Progress progress, bool loadAudioAndImages) = 0;
    // Waits for the translation of the slides that were loaded last with audio and images, but only some seconds: one
    // that comes later is put in while they are read.
    virtual Task<> UntilTranslated(std::stop_token stop) = 0;
    // The ids of the slides that are built for the range 0 to preloadSlidesCount; -1 for all.
    virtual std::vector<int> GetPreloadSlidesIds(const std::vector<SlideDto>& slidesDto, int preloadSlidesCount) = 0;
};

} // namespace Code
