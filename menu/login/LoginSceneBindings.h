#pragma once

namespace Code {

class Container;

// Binds the scene "Scenes/LoginScene".
void BindLoginScene(Container& scene);

} // namespace Code
