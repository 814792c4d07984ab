#pragma once

namespace Code {

class Container;

void BindCharacters(Container& app);

} // namespace Code
