#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"

namespace Code {

class IAccountService;
class INewChapters;
class ISlotChapters;
class StoriesModelsStorage;
struct OpenStory;

// The entry of a chapter in its slot at the server, which costs a cup, and the points that it begins with.
class ChapterRegistration
{
public:
    void Construct(const OpenStory& open, ISlotChapters& slotsService, INewChapters& newChapters,
        IAccountService& account, const StoriesModelsStorage& stories);

    Task<> LoadRelations(Progress progress, std::stop_token token);
    // Once the reader's chapter is found. One that is only looked into needs no registration.
    void Prepare(bool isRead);
    // What it goes by hasn't been asked for yet.
    bool IsDue() const { return _isDue; }
    // While the first files come, that is asked for.
    Progress AskingForRegistration(Progress tell);
    // Nothing when the slot had the chapter already. False when it is read on elsewhere.
    Task<bool> RegisterChapter();

private:
    const OpenStory* _open = nullptr;
    ISlotChapters* _slotsService = nullptr;
    INewChapters* _newChapters = nullptr;
    IAccountService* _account = nullptr;
    const StoriesModelsStorage* _stories = nullptr;
    int _registeredId = 0; // when its points were read; another device may begin the same chapter afterwards
    bool _isDue = false;
};

} // namespace Code
