#pragma once

#include "platform/Task.h"

#include <optional>
#include <vector>

namespace Code {

class Container;

// A run without the tool's window begins with this: it loads the texts and the file cache, as the window does when it
// opens.
Task<> PrepareBuilder(Container& tool);

// Builds and publishes all that players can see: stories and catalogues. Hidden chapters are built too, so that they
// can be read the moment they come out. With `chapterIds`, of the stories only these chapters and their cards are
// built. What can't be built stays as it was, and the job throws in the end; only a hidden chapter that wasn't asked
// for may fail.
Task<> BuildAll(Container& tool, std::vector<int> chapterIds = {});

// Builds one story, or everything, into a temporary folder, so that players get nothing of it. Logs all that a writer
// may want to correct, and throws if there is anything. From then on the tool can only check.
Task<> CheckAll(Container& tool, std::optional<int> storyId);

} // namespace Code
