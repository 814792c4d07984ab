#pragma once

namespace Code {

class Container;

void BindMenu(Container& application);
// Binds the scene "Scenes/MainMenuScene".
void BindMainMenuScene(Container& scene);

} // namespace Code
