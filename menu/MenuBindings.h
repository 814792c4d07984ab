#pragma once

namespace Code {

class Container;

void BindMenu(Container& application);
// "Scenes/MainMenuScene"
void BindMainMenuScene(Container& scene);

} // namespace Code
