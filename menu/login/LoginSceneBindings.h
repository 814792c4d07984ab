#pragma once

namespace Code {

class Container;

// "Scenes/LoginScene"
void BindLoginScene(Container& scene);

} // namespace Code
