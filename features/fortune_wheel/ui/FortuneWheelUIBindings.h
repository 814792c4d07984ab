#pragma once

namespace Code {

class Container;

// FortuneWheelViewFactory, which opens the wheel.
void BindFortuneWheelUI(Container& application);

} // namespace Code
