#pragma once

#include "story/model/SlideModel.h"

namespace Code {

struct OpenStory;

// What those slides name and the open story doesn't have.
void LogLostParts(const OpenStory& open, const Slides& slides);

} // namespace Code
