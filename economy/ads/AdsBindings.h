#pragma once

namespace Code {

class Container;

void BindAds(Container& application);

} // namespace Code
