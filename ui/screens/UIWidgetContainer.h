#pragma once

#include "ui/screens/UIWidget.h"

namespace Code {

// The open warnings about missing texts: each adds itself when it wakes, and removes itself when it goes.
using UIWidgetContainer = std::vector<Ref<UIWidget>>;

} // namespace Code
