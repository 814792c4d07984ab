#pragma once

#include "story/model/Relations.h"

#include <set>

namespace Code {

// Ids of slides or chapters. The first and the last of each unbroken row are saved.
class IdRows
{
public:
    void Add(const std::set<int>& ids);
    void Add(const IdRows& others);
    int Count() const;
    std::set<int> In(const std::set<int>& ids) const; // those of them that it has
    bool Has(int id) const { return !In({id}).empty(); }
    bool IsEmpty() const { return _rows.empty(); }

    void FromJson(const Json::Value& json);
    Json::Value ToJson() const;
    friend bool operator==(const IdRows&, const IdRows&) = default;

private:
    void Join();

    std::vector<int> _rows;
};

// What the reader of a save slot has had of a chapter, by the ids and the number of that day.
struct ChapterNote
{
    int Id = 0; // in the content; 0: of a chapter that is gone
    int Number = 0;
    IdRows Paid{}; // all that it had whenever it was opened with its cup. None: an older game has noted nothing
    IdRows Read{}; // when it was finished
    friend bool operator==(const ChapterNote&, const ChapterNote&) = default;
};
BOOST_DESCRIBE_STRUCT(ChapterNote, (), (Id, Number, Paid, Read))

// A chapter among the others, as it was saved last: the game data text of its save.
struct ChapterPlace : ChapterGameData
{
    int Order = 0;
    int NextChapterId = 0;                  // 0: none came behind it
    IdRows NextSlides{};                    // as far as they were known
    IdRows Ahead{};                         // all chapters that were out and lay behind it, or behind those before
    std::vector<ChapterNote> Notes{};       // of all chapters up to then; the last one is being read
    std::optional<FinishedPart> Finished{}; // when what was added behind it is being read
    qint64 BegunAt = 0;                     // in UTC milliseconds, by the clock of its device
    bool AreNumbersShared = false;          // by slides of different chapters, as far as that has ever been seen

    // Not a part of the text.
    int SavedAs = 0; // for the server, which forgets all from a number on: later ones have higher numbers there
    bool IsDone = false;

    void Note(int contentId, const std::set<int>& slides);
    void NoteNext(int id, const std::set<int>& slides);
    // Also while what was added behind it is being read.
    std::optional<FinishedPart> LastEnd() const { return IsDone ? FinishedPart{LastSlideId} : Finished; }
    // The save of that chapter. Older games have noted all that was read before in one heap.
    static ChapterPlace Of(const QString& gameData, int chapterId, int savedAs, bool isDone);
};
BOOST_DESCRIBE_STRUCT(ChapterPlace, (ChapterGameData),
    (Order, NextChapterId, NextSlides, Ahead, Notes, Finished, BegunAt, AreNumbersShared))

} // namespace Code
