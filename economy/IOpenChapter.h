#pragma once

#include "platform/Task.h"

namespace Code {

// The chapter in which something is sold.
class IOpenChapter
{
public:
    virtual ~IOpenChapter() = default;
    // The id that this chapter has today: the studio may have changed it, and under the old one the server sells
    // nothing. The given id when it hasn't changed, or isn't that of the open chapter.
    virtual Task<int> FindNewId(int contentId, std::stop_token stop) = 0;
};

} // namespace Code
