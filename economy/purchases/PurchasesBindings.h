/*
 * Declares the one function that registers the purchase classes in a container.
 */
#pragma once

namespace Code {

class Container;

void BindPurchases(Container& application);

} // namespace Code
