#pragma once

namespace Code {

class Container;

void BindOutfitsUI(Container& application);

} // namespace Code
