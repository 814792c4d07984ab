#pragma once

#include "save/IShownSlots.h"
#include "save/ISlotChapters.h"
#include "save/ISlotsCache.h"
#include "save/WardrobeSaves.h"

namespace Code {

// All that there is to the save slots of every story, numbered from 1. Whoever needs something of it asks for the
// interface that has it. Asynchronous operations throw SaveError when the server didn't confirm them, and
// std::invalid_argument when the slot's save couldn't be read; they run to their end even when nobody waits any more.
class ISlotsService : public ISlotChapters, public WardrobeSaves, public IShownSlots, public ISlotsCache
{
};

} // namespace Code
