#pragma once

#include "platform/Task.h"
#include "save/StorySaveRecords.h"

#include <set>

namespace Code {

class ILocalSaveLoad;

// Chapter saves that the server hasn't confirmed, oldest first. The device keeps them: they hold relation points, which
// would be lost when the game ends while the server doesn't answer.
class UnsentChapters
{
public:
    using ChapterDto = SaverSystem::ChapterDto;

    void Load(ILocalSaveLoad& local);

    // Takes the place of an older save of the same chapter. The task ends when the server has it, and is cancelled when
    // it never will.
    Task<> Add(const ChapterDto& save);
    std::optional<ChapterDto> First(int storyId, int slotIndex) const;
    // The server has it. Nothing happens if a newer one has come in its place meanwhile.
    void End(const ChapterDto& save);
    void Forget(int storyId, int slotIndex, int fromChapterOrder);
    // Of which stories and slots there are any.
    std::set<std::pair<int, int>> Places() const;

private:
    struct Save
    {
        ChapterDto data{};
        TaskSource<> isSaved{};
    };
    void Keep() const;

    ILocalSaveLoad* _local = nullptr;
    std::vector<Save> _saves;
};

} // namespace Code
