#pragma once

namespace Code {

// From any thread: whether the program ends, and waits for its workers. What only reads may stop then; what writes or
// moves files is finished.
bool IsEnding();

} // namespace Code
