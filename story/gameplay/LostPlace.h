#pragma once

#include "platform/Task.h"
#include "save/ChapterPlace.h"

#include <map>
#include <set>

namespace Code {

class ChapterContents;
class ChapterSteps;
class IRelationController;
class ISlotChapters;
class IStatsCostumesService;
class LostThings;
class NavigationSlidesService;
class StoryChronicleService;
struct ChoiceData;
struct OpenStory;
struct SlideModel;

// Leads readers on whose slide the studio has taken out of the open chapter since they came there. They never earn the
// same points twice: those of a slide that they will read again are taken back, and what was bought stays bought.
class LostPlace
{
public:
    void Construct(const OpenStory& open, ISlotChapters& slotsService, IRelationController& relations,
        NavigationSlidesService& navigation, ChapterSteps& steps, const LostThings& lostThings,
        const ChapterContents& contents, IStatsCostumesService* statsCostumes, StoryChronicleService* log);

    // To be called before the chapter's first step. If the reader had finished the chapter and the studio has added to
    // it since, they go on behind their old end. Returns the slides that bring no points any more, for
    // ChapterSteps::Begin.
    std::set<int> ReadOn();

    // The chapter has taken the place of theirs: the saved slide isn't there, though another may have its number.
    bool IsElsewhere() const { return _isElsewhere; }

    // They have read in the chapter before, and have seen its title card.
    bool IsReadOn() const { return _isReadOn; }

    // Where to go on when the saved slide is gone: with what now follows the last slide that was read and still exists,
    // or with that slide when nothing does. If none is left, the reader's part of the chapter begins anew, or where
    // they had left it when it was gone for a while. The place is saved with its points. To be asked once all slides
    // are there. Throws, and has changed nothing, when a save can't be read.
    Task<int> FindWayOn(int lostSlideId);

private:
    using Points = std::map<int, int>; // by character

    int FindBeginning() const;
    void NoteLeft(int slideId, const Points& firstPoints);
    Task<> ReadOnAt(int slideId);
    Task<std::optional<int>> FollowLog(int lostSlideId);
    std::optional<int> FindNext(const SlideModel& slide, const ChoiceData& read) const;
    Points GetPoints() const;
    Task<Points> ReadFirstPoints() const;
    Points WithLeft(Points points) const;
    Task<> SetPoints(Points points, int slideId);
    Task<> Save(int slideId);

    const OpenStory* _open = nullptr;
    ISlotChapters* _slotsService = nullptr;
    IRelationController* _relations = nullptr;
    NavigationSlidesService* _navigation = nullptr;
    ChapterSteps* _steps = nullptr;
    const LostThings* _lostThings = nullptr;
    const ChapterContents* _contents = nullptr;
    IStatsCostumesService* _statsCostumes = nullptr;
    StoryChronicleService* _log = nullptr;
    int _readBefore = 0; // the slide behind which the reader's part begins; 0: it is the whole chapter
    std::optional<LeftChapter> _left;
    bool _isElsewhere = false;
    bool _isReadOn = false;
};

} // namespace Code
