#pragma once

namespace Code {

class Container;

void BindOutfits(Container& application);

} // namespace Code
