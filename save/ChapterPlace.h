#pragma once

#include "story/model/Relations.h"

#include <set>

namespace Code {

// A set of ids of slides or chapters. They mostly follow each other, so it holds only the first and the last of each
// unbroken row.
class IdRows
{
public:
    void Add(const std::set<int>& ids);
    void Add(const IdRows& others);
    int Count() const;
    std::set<int> In(const std::set<int>& ids) const; // which of these it has
    bool Has(int id) const { return !In({id}).empty(); }
    bool HasAnyOf(const IdRows& others) const;
    bool IsEmpty() const { return _rows.empty(); }

    void FromJson(const Json::Value& json);
    Json::Value ToJson() const;
    friend bool operator==(const IdRows&, const IdRows&) = default;

private:
    void Join();

    std::vector<int> _rows;
};

// Which slides of a chapter the reader of a save slot has paid for, and which they have read. The studio may give the
// chapter another id or number later: these are the ones that it had then.
struct ChapterNote
{
    int Id = 0; // in the content
    int Number = 0;
    IdRows Paid{};   // all that it had each time it was opened: its cup has paid for them. Empty in older games' saves
    IdRows Read{};   // all that it had when it was finished
    IdRows Passed{}; // what lay before the slide on which its reader stood when they saved in its midst
    friend bool operator==(const ChapterNote&, const ChapterNote&) = default;
};
BOOST_DESCRIBE_STRUCT(ChapterNote, (), (Id, Number, Paid, Read, Passed))

// A chapter that was gone while it was being read, so that another one was read in its place.
struct LeftChapter
{
    int Id = 0;                  // in the content
    int Slide = 0;               // where its reader stood; 0: at its beginning
    std::map<int, int> Earned{}; // the points that it had brought, by character: they were taken back
    friend bool operator==(const LeftChapter&, const LeftChapter&) = default;
};
BOOST_DESCRIBE_STRUCT(LeftChapter, (), (Id, Slide, Earned))

// What looks have done to the points of a chapter. The save tells it apart: whoever only dresses hasn't read on.
struct LooksPoints
{
    std::map<int, std::map<int, int>> Brought{}; // by costume and character: once, also in all later chapters
    std::map<int, int> Set{};                    // by character, where a look sets them

    // Without a costume the look sets the points, each time that it is put on.
    void Note(int costumeId, int characterId, int points)
    {
        (costumeId ? Brought[costumeId] : Set)[characterId] = points;
    }
    friend bool operator==(const LooksPoints&, const LooksPoints&) = default;
};
BOOST_DESCRIBE_STRUCT(LooksPoints, (), (Brought, Set))

// What a chapter's save tells (its game data text). Beside the reader's place and points it says which chapters lay
// around this one, so that the place is found again after the studio has changed them.
struct ChapterPlace : ChapterGameData
{
    int Order = 0;
    int NextChapterId = 0;                  // the one that followed it then; 0: none did
    IdRows NextSlides{};                    // of that one, as far as they were known
    IdRows Ahead{};                         // all chapters that were out and lay behind it, or behind an earlier one
    std::vector<ChapterNote> Notes{};       // of all chapters that the slot has read, this one last
    std::vector<LeftChapter> Left{};        // that weren't read on since
    std::optional<FinishedPart> Finished{}; // set while the reader goes on with slides that were added later
    // The points with which the present part of a split chapter began, for the page at its end.
    std::optional<ChapterRelations> PartBegan{};
    qint64 BegunAt = 0;            // in UTC milliseconds, by the clock of the device on which that was
    bool AreNumbersShared = false; // slides of different chapters have been seen to have the same ids
    LooksPoints Looks{};           // they are in the points
    std::map<int, int> Turned{};   // what pages have done to them, by character: whoever turns them again gets it again

    // Not a part of the text.
    // The number under which the server has this save. It can only forget all saves from a number on, so whatever is
    // read later has a higher one.
    int SavedAs = 0;
    bool IsDone = false;

    // Whether the slot goes on, under the id of this save, in another part of a chapter that was split.
    bool IsInAnotherPart(int contentId, const std::set<int>& slides) const;
    void Note(int contentId, const std::set<int>& slides, const std::set<int>& passed);
    void NoteLeft(LeftChapter left);
    void NoteTurned(const std::map<int, int>& points); // by character
    void NoteNext(int id, const std::set<int>& slides);
    // Where the chapter was finished, also while the reader goes on with slides that were added later.
    std::optional<FinishedPart> LastEnd() const { return IsDone ? FinishedPart{LastSlideId} : Finished; }
    // Reads the save of that chapter. Older games have noted no slides: it gets a note without any.
    static ChapterPlace Of(const QString& gameData, int chapterId, int savedAs, bool isDone);
};
BOOST_DESCRIBE_STRUCT(ChapterPlace, (ChapterGameData),
    (Order, NextChapterId, NextSlides, Ahead, Notes, Left, Finished, PartBegan, BegunAt, AreNumbersShared, Looks,
        Turned))

} // namespace Code
