#pragma once

namespace Code {

class Container;

// Binds FortuneWheelViewFactory, which opens the wheel.
void BindFortuneWheelUI(Container& application);

} // namespace Code
