#pragma once

namespace Code {

class Container;

// Where the content comes in bundles.
void BindBundles(Container& app);

} // namespace Code
