/*
 * Declares the service that saves a reader's chapters slot by slot and finds out where each slot
 * was left, from the saves on this device and from the server's answers. Calls that return a Task
 * may have to wait, the others return at once. Construct has to run first, because the
 * collaborators are plain pointers that are null until then. What is learnt of a slot gathers in
 * _slots, which the methods share.
 */
#pragma once

#include "save/ChapterSaves.h"
#include "save/IChapterDataManager.h"
#include "save/SaveError.h"

namespace Code {

class ChaptersModelsStorage;
class IAppServerService;
class ILocalStoryProgressService;
class IRelationController;
class IRequestService;
class ISaverService;
class IStoryChronicleService;
class SaveLanes;
class ServerMemory;
class UserStoriesProgressCache;

class ChapterDataManager : public IChapterDataManager, public IPlayerMemory
{
public:
    // Nothing passed in here is owned, so the services must outlive this object. Only log can be
    // null: the others are references.
    void Construct(ChaptersModelsStorage& chapters, IRelationController& relations, IAppServerService& appServerService,
        IRequestService& requests, SaveLanes& lanes, ChapterSaves& saves, ISaverService& saver,
        ServerMemory& serverMemory, ILocalStoryProgressService& localProgress, IStoryChronicleService* log);
    void BeginPlayer() override;

    // Like the other methods here that return a Task, it takes its arguments by value: the work
    // can outlast the caller's statement, and a reference to a temporary would be left dangling.
    Task<ChapterSaveResult> SaveNewChapter(
        StorySlot slot, Shared<ChapterModel> currentModel, Shared<ChapterModel> previousModel, int slideId) override;
    Task<ChapterSaveResult> SaveCurrentChapter(StorySlot slot, Shared<ChapterModel> currentModel, int slideId) override;
    Task<ChapterSaveResult> SaveLastChapter(StorySlot slot, Shared<ChapterModel> currentModel, int slideId) override;
    void NoteInSave(StorySlot slot, int chapterId, const std::function<void(ChapterPlace&)>& note) override;
    Task<> LoadRelations(StorySlot slot, int chapterId) override;
    Task<> ResetChapterData(StorySlot slot, int savedAs) override;
    Task<int> SaveAbove(StorySlot slot, int savedAs) override;
    // Without a Task it can't wait for the server, so an empty result needn't mean that the server
    // has no save of this chapter.
    std::optional<ChapterPlace> GetChapterPlace(StorySlot slot, int chapterId) const override;
    Task<> LoadPlaces(StorySlot slot, std::vector<int> chapterIds) override;
    Task<> LoadLastPlace(StorySlot slot, Question question) override;
    bool IsSettled(StorySlot slot) const override;
    Task<> SettleReading(StorySlot slot, Question question) override;
    Task<> RecallPlaces() override;
    bool IsLastPlaceKnown(StorySlot slot) const override;
    Task<std::optional<ChapterProgressData>> GetRemoteChapterProgress(StorySlot slot) override;
    std::optional<Seconds> AskedAt(StorySlot slot) const override;
    Task<std::optional<ChapterRelations>> LoadRemoteChapterDataById(StorySlot slot, int chapterId) override;
    Task<bool> SendUnsent() override;

private:
    using ChapterDto = SaverSystem::ChapterDto;
    struct ChapterAnswer
    {
        // Empty while IsTold is true: the server has no save. Empty while it is false: this device
        // knows of none.
        std::optional<ChapterDto> Saved;
        Seconds AskedAt;
        bool IsTold = true; // false: the server can't tell, and Saved is what this device knows
    };

    struct KnownSlot
    {
        std::map<int, ChapterPlace> Places{}; // by chapter id
        // Empty until there is an answer to keep. An answer whose Saved is empty is something
        // else: it is knowledge too.
        std::optional<ChapterAnswer> LastAnswer{};
        std::optional<Seconds> AskedAt{};
        std::optional<Task<bool>> Sending{}; // the last save, also when nobody waits for its answer any more
    };

    ChapterRelations Before(StorySlot slot, ChapterRelations points, const std::set<int>& slides) const;
    Task<ChapterSaveResult> SaveChapterData(StorySlot slot, int slideId, Shared<ChapterModel> chapter, bool isDone);
    void NoteSharedNumbers(int storyId);
    qint64 NoteRestart(StorySlot slot, int savedAs);
    qint64 NoteRestart(StorySlot slot, int savedAs, qint64 time);
    qint64 GivenUpAt(StorySlot slot, int savedAs) const;
    Task<ChapterSaveResult> Save(ChapterDto save);
    void NotePlace(StorySlot slot, const ChapterDto& save);
    Task<> SendUnsent(StorySlot slot);
    // A stop token only asks: it interrupts nothing, so the work has to look at it again after a
    // wait.
    Task<> SendUnsent(StorySlot slot, std::stop_token player);
    void Settle(StorySlot slot, const ChapterAnswer& answer);
    void DropUnsent(StorySlot slot, const std::optional<ChapterDto>& onServer);
    // The save is shared and can be changed, so what one holder alters is seen by the others. A
    // call that leaves it out passes null.
    Task<bool> Send(StorySlot slot, QString path, std::stop_token player, std::shared_ptr<ChapterDto> save = nullptr);
    Task<bool> SendOnce(StorySlot slot, RequestData change, SaveAttempt attempt, std::stop_token waiter);
    std::optional<ChapterDto> FindUnsent(StorySlot slot, std::optional<int> chapterId) const;
    Task<bool> FindWhereItWasLeft(StorySlot slot, std::optional<int> unsentChapter, std::stop_token player);
    Task<bool> WasGivenUp(ChapterDto unsent, std::optional<ChapterDto> onServer, std::stop_token player);
    Task<bool> ResetOnServer(StorySlot slot, int savedAs);
    Task<ChapterAnswer> LoadLastChapter(StorySlot slot, Question question);
    Task<ChapterAnswer> FindLastChapter(StorySlot slot, Question question);
    Task<ChapterDto> WithLooks(StorySlot slot, ChapterDto save, Question question);
    std::optional<ChapterDto> Known(StorySlot slot) const;
    Task<bool> IsConfirmed(StorySlot slot, std::optional<ChapterDto> save, ChapterDto known, std::stop_token player);
    Task<UserStoriesProgressCache> LoadList(std::stop_token player);
    Task<std::optional<ChapterDto>> LoadRemoteChapterData(StorySlot slot);
    Task<ChapterAnswer> LoadChapterById(StorySlot slot, int chapterId, std::stop_token player);
    Task<ChapterAnswer> Load(QString path, Question question);
    ChapterAnswer NotePlaces(StorySlot slot, ChapterAnswer answer);

    ChaptersModelsStorage* _chapters = nullptr;
    IRelationController* _relations = nullptr;
    IAppServerService* _appServerService = nullptr;
    IRequestService* _requests = nullptr;
    SaveLanes* _lanes = nullptr;
    ChapterSaves* _saves = nullptr;
    ISaverService* _saver = nullptr;
    ServerMemory* _serverMemory = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    IStoryChronicleService* _log = nullptr;
    // References to an entry of a std::map stay valid while other slots are added, but not once
    // the entry itself is erased.
    std::map<StorySlot, KnownSlot> _slots;
    // Members are destroyed in reverse order, so this one goes before _slots. Keep it last if what
    // it subscribes to reads them.
    Subscription _offers;
};

} // namespace Code
