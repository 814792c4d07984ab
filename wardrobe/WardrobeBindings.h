#pragma once

namespace Code {

class Container;

// Of each scene in which people are dressed: the menu's and the story's.
void BindWardrobeOfScene(Container& scene);

} // namespace Code
