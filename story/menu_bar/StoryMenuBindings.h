#pragma once

namespace Code {

class Container;

// Of the story scene.
void BindStoryMenu(Container& scene);

} // namespace Code
