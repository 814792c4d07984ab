#pragma once

namespace Code {

// Which families stand in where the two of the game have no letters. Once, before the first text is shown.
void RegisterFonts();

} // namespace Code
