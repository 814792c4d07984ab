#pragma once

namespace Code {

// What became of a chapter's save.
enum class ChapterSaveResult
{
    Taken,
    // The server has refused it, or can't be read. The device keeps the save, goes on from it and offers it again
    // later.
    Unsent,
    // The player has read on on another device. This save is void, and so is what follows it here: the story has to be
    // opened anew.
    ReadOnElsewhere
};

} // namespace Code
