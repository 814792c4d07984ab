#pragma once

namespace Code {

class Container;

void BindStoryMenu(Container& scene);

} // namespace Code
