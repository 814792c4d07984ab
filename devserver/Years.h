#pragma once

#include "devserver/Backend.h"

namespace Code::Devserver {

// What somebody has who has played for years.

// Further saves as the game writes them, in slots of the content's stories that are still empty: some finished, some
// amid a chapter. With them come outfits.
void AddSaves(const Backend& server, Player& player, int count);

// Letters of the content, one for each day back from today. Most of them were read, and their gifts taken.
void AddLetters(const Backend& server, Player& player, int count);

} // namespace Code::Devserver
