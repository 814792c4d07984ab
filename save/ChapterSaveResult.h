#pragma once

namespace Code {

// What the server said to a chapter's save.
enum class ChapterSaveResult
{
    Taken,
    // It won't have it, and waiting doesn't help. The device keeps the save, goes on from it and offers it again later.
    Refused,
    // The player has read on on another device. This save is void, and so is what follows it here: the story has to be
    // opened anew.
    ReadOnElsewhere
};

} // namespace Code
