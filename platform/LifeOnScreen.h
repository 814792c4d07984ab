#pragma once

namespace Code {

class AppLife;

// That of the game whose window is shown, for whoever has no container. Null where there is none, as in many tests.
const AppLife* LifeOnScreen();

} // namespace Code
