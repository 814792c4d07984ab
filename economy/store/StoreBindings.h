#pragma once

namespace Code {

class Container;

void BindStore(Container& application);

} // namespace Code
