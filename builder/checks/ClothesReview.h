#pragma once

#include "builder/common/Remarks.h"

namespace Code {

struct StoryTables;

// Clothes that nobody could wear or see, or that would be had in another way than their writer means.
Remarks ReviewClothes(const StoryTables& tables);

} // namespace Code
