/*
 * Declares the call that registers the offers in the container.
 */
#pragma once

namespace Code {

class Container;

void BindPromotions(Container& application);

} // namespace Code
