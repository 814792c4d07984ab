#pragma once

namespace Code {

class Container;

void BindOutfits(Container& application);
// Binds only the lists of all outfits and of those that the player owns, for games in which nothing is sold.
void BindOutfitLists(Container& application);

} // namespace Code
