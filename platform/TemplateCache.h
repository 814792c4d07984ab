#pragma once

#include <QString>

namespace Code {

// Qt keeps compiled templates on the device. It doesn't notice when a class on which they build has other properties by
// now, and after an update of the game some screens wouldn't open any more. So each build of a program has a folder of
// its own for them, and what earlier ones have left is deleted. To be called before the first template is loaded, once
// the program has its name.
void KeepTemplatesOfBuild(const QString& program);

} // namespace Code
