#pragma once

namespace Code {

class Container;

// The title card, the hero's name and the story's meters, for the story scene.
void BindStoryCards(Container& scene);

} // namespace Code
