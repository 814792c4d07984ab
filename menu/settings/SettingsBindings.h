#pragma once

namespace Code {

class Container;

// The settings screen, in the menu and inside a story, and the ways out of a profile.
void BindSettings(Container& application);

} // namespace Code
