#pragma once

namespace Code {

class Container;

// The player's saves, for the whole run.
void BindSaves(Container& app);
// For the scene of the main menu and for that of a story, each.
void BindSavesOfScene(Container& scene);

} // namespace Code
