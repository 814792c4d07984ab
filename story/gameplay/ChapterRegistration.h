#pragma once

#include "platform/Progress.h"
#include "platform/Task.h"

#include <set>

namespace Code {

class IAccountService;
class INewChapters;
class IRelationController;
class ISlotChapters;
struct OpenStory;

// The entry of a chapter in its slot at the server, which costs a cup, and the points that it begins with.
class ChapterRegistration
{
public:
    void Construct(const OpenStory& open, ISlotChapters& slotsService, INewChapters& newChapters,
        IAccountService& account, IRelationController& relations);

    Task<> LoadRelations(Progress progress, std::stop_token token);
    // The points of other stories, of which the chapter asks for some.
    Task<> LoadRelationsOf(std::set<int> storyIds, std::stop_token token);
    // To be called once the reader's chapter is found. `isRead` is false when only its wardrobe is opened: then nothing
    // is registered.
    void Prepare(bool isRead);
    // The chapter has to be registered, and what the server has of the slot hasn't been read for that yet.
    bool IsDue() const { return _isDue; }
    // Passes the progress of the loading on to `tell`. Behind the middle it has the slot read for the registration, as
    // that answer counts only for some seconds.
    Progress AskingForRegistration(Progress tell);
    // Does nothing when the slot has the chapter already. False when the player has read on on another device: then the
    // story must be opened anew.
    Task<bool> RegisterChapter();

private:
    const OpenStory* _open = nullptr;
    ISlotChapters* _slotsService = nullptr;
    INewChapters* _newChapters = nullptr;
    IAccountService* _account = nullptr;
    IRelationController* _relations = nullptr;
    int _registeredId = 0; // the open chapter, if the slot had it before it was loaded; else 0
    bool _isDue = false;
};

} // namespace Code
