#pragma once

namespace Code {

class Container;

void BindOutfits(Container& application);
// Only what there is and what of it the player owns, for games in which nothing is sold.
void BindOutfitLists(Container& application);

} // namespace Code
