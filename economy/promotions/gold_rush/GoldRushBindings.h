/*
 * Declares the one call that registers the gold rush.
 */
#pragma once

namespace Code {

class Container;

void BindGoldRush(Container& application);

} // namespace Code
