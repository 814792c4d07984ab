#pragma once

#include "story/model/Models.h"

namespace Code {

struct OpenStory;
struct SlideModel;
class StoryChronicleService;

// A slide without a background leaves the one that is there. Whose that is for a reader who enters the chapter at such
// a slide: the last one's on their way; on a device that doesn't know it, of the nearest that leads there. Null when
// there is none.
Shared<SlideModel> FindBackgroundBefore(const OpenStory& open, int slideId, const StoryChronicleService* log);

} // namespace Code
