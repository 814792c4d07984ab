#pragma once

#include <QString>

namespace Code {

// How this thread came here, a line for each call, the last one first: a function where its library tells its name,
// else the place in the program, which `llvm-symbolizer-19 --obj=PROGRAM PLACE` names. Empty where the system can't
// tell.
QString StackTrace(int skippedCalls = 0);

} // namespace Code
