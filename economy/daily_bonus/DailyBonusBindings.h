/*
 * Declares the one call that adds the daily gift to a container.
 */
#pragma once

namespace Code {

class Container;

void BindDailyBonus(Container& application);

} // namespace Code
