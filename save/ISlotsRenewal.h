#pragma once

#include "platform/Task.h"

#include <map>

namespace Code {

// Does for a menu that stands already what ISlotsCache::CreateCache does for one that opens: it also loads the progress
// of all slots itself.
class ISlotsRenewal
{
public:
    virtual ~ISlotsRenewal() = default;
    virtual Task<> RenewCache(std::map<int, int> chaptersCount) = 0;
};

} // namespace Code
