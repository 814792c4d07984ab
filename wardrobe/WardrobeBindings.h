#pragma once

namespace Code {

class Container;

// Of each scene in which people are dressed: the menu's and the story's.
void BindWardrobeOfScene(Container& scene);
void BindWardrobeOfStoryScene(Container& scene);
// With the room in which a story's people are dressed outside it.
void BindWardrobeOfMenu(Container& scene);

} // namespace Code
