#pragma once

#include "platform/Task.h"

namespace Code {

// The chapter in which something is sold.
class IOpenChapter
{
public:
    virtual ~IOpenChapter() = default;
    // Under the old one the server sells nothing. The same id when the studio hasn't changed it, or when another
    // chapter is meant.
    virtual Task<int> FindNewId(int contentId, std::stop_token stop) = 0;
};

} // namespace Code
