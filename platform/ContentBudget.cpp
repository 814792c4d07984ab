/*
 * Defines 512 MB for everything and 384 MB for each kind, which names the whole as its parent.
 */
#include "platform/ContentBudget.h"

namespace Code {

constinit MemoryBudget ContentBudget::Memory{512 << 20};
constinit MemoryBudget ContentBudget::Pictures{384 << 20, &Memory};
constinit MemoryBudget ContentBudget::Sounds{384 << 20, &Memory}; // longer ones take little
constinit MemoryBudget ContentBudget::Animations{384 << 20, &Memory};

} // namespace Code
