/*
 * Declares the functions that register story widgets, for app and scene.
 */
#pragma once

namespace Code {

class Container;

void BindStoryWidgets(Container& app);
void BindStoryWidgetsOfStoryScene(Container& scene);

} // namespace Code
