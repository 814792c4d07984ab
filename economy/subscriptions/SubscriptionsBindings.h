/*
 * Declares the single call that registers subscriptions in a container.
 */
#pragma once

namespace Code {

class Container;

void BindSubscriptions(Container& application);

} // namespace Code
