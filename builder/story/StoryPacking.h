#pragma once

#include "builder/story/StoryJob.h"
#include "platform/Task.h"

namespace Code {

class StoryLists;
class Workplace;

// Decides which pictures and sounds of a chapter, or of what all chapters share, lie together in a bundle, once they
// are fetched.
//
// What lies in a bundle stays there, so that readers keep it whatever is inserted before it. A bundle is given up when
// something in it has changed, since everybody will fetch that anew, or when most of it isn't needed any more. All that
// then lies in none is packed in the order of reading.
class StoryPacking
{
public:
    void Construct(const Workplace& workplace, const StoryLists& lists)
    {
        _workplace = &workplace;
        _lists = &lists;
    }

    Task<> Arrange(StoryJob& job, std::stop_token token) const;

private:
    const Workplace* _workplace = nullptr;
    const StoryLists* _lists = nullptr;
};

} // namespace Code
