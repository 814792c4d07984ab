#pragma once

class QQuickWindow;

namespace Code {

// Has free memory go back to the system. Otherwise that of pictures and lists that are gone stays with the program, in
// pieces. These are looked for whenever the window has stood still for a moment: then it is in nobody's way.
void GiveBackMemory(QQuickWindow& window);

} // namespace Code
