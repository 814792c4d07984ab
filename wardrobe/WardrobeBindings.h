#pragma once

namespace Code {

class Container;

// For each scene in which people are dressed: the menu's and the story's.
void BindWardrobeOfScene(Container& scene);
void BindWardrobeOfStoryScene(Container& scene);
// Also binds the room in which a story's people are dressed outside it.
void BindWardrobeOfMenu(Container& scene);

} // namespace Code
