#pragma once

#include "core/CoreBindings.h"

namespace Code {

class Container;
class Scenes;

// Everything that lives for the whole run. What is eager starts in this order.
void ComposeApplication(Container& application, const AppSettingsConfig& settings = ReadAppSettings());
// What each scene adds of its own.
void ComposeScenes(Scenes& scenes);

} // namespace Code
