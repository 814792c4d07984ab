#pragma once

#include "story/model/Models.h"

namespace Code {

struct OpenStory;
struct SlideModel;
class StoryChronicleService;

// A slide without a background shows the one of the slide before it. This finds that slide for a reader who enters the
// chapter in the middle: the last one with a background on the way that they came, by the story's log; on a device
// without that log the nearest one that leads there. Null when there is none.
Shared<SlideModel> FindBackgroundBefore(const OpenStory& open, int slideId, const StoryChronicleService* log);

} // namespace Code
