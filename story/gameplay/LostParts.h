#pragma once

#include "story/model/SlideModel.h"

namespace Code {

struct OpenStory;

// Logs the people, clothes and things that these slides name although the open story doesn't have them.
void LogLostParts(const OpenStory& open, const Slides& slides);

} // namespace Code
