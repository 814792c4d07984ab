#pragma once

class QQuickWindow;

namespace Code {

// Has free memory go back to the system; for a program that others run beside. Otherwise that of pictures and lists
// that are gone stays with it. To be called at its beginning.
void GiveBackMemory();
// What is left of that lies in pieces. These are looked for whenever the window has stood still for a moment: then it
// is in nobody's way.
void GiveBackPieces(QQuickWindow& window);

} // namespace Code
