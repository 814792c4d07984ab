#pragma once

namespace Code {

class Container;

void BindStoryWidgets(Container& app);

} // namespace Code
