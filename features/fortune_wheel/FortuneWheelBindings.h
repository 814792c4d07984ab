/*
 * Declares the single call that adds the wheel to a container.
 */
#pragma once

namespace Code {

class Container;

void BindFortuneWheel(Container& application);

} // namespace Code
