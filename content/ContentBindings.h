#pragma once

namespace Code {

class Container;

void BindContent(Container& app);

} // namespace Code
