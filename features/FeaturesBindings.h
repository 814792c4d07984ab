/*
 * Declares the binding steps for the application's and a story scene's container.
 */
#pragma once

namespace Code {

class Container;

void BindFeatures(Container& application);
void BindFeaturesOfStoryScene(Container& scene);

} // namespace Code
