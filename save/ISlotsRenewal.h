#pragma once

#include "platform/Task.h"

#include <map>

namespace Code {

// What ISlotsCache::CreateCache does for a menu that opens, behind one that stands already: it reads the saves
// itself.
class ISlotsRenewal
{
public:
    virtual ~ISlotsRenewal() = default;
    virtual Task<> RenewCache(std::map<int, int> chaptersCount) = 0;
};

} // namespace Code
