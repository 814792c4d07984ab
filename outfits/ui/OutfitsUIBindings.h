/*
 * Declares the two binding steps, for application and for scene.
 */
#pragma once

namespace Code {

class Container;

void BindOutfitsUI(Container& application);
void BindOutfitsUIOfMenu(Container& scene);

} // namespace Code
