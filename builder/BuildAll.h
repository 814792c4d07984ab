#pragma once

#include "platform/Task.h"

#include <optional>
#include <vector>

namespace Code {

class Container;

// Where there is no window, before the first job.
Task<> PrepareBuilder(Container& tool);

// Makes anew all that players can see, stories and catalogues, and publishes it; the stories' hidden chapters, too, so
// that they open in the moment when they come out. Of the stories only these chapters, if any are named, and their
// cards. What can't be made stays as it was, and in the end the job throws, unless a hidden chapter is all that failed.
Task<> BuildAll(Container& tool, std::vector<int> chapterIds = {});

// Does the same aside, and nobody gets it. All that a writer may want to correct is told, of one story or of all; then
// it throws. Afterwards the tool can only check.
Task<> CheckAll(Container& tool, std::optional<int> storyId);

} // namespace Code
