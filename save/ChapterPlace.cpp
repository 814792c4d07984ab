/*
 * Packs sets of ids into rows and keeps up what a chapter's save tells of the chapters around it.
 * IdRows stores a flat list of first and last ids; both Add methods and FromJson end in Join,
 * which puts it in order. ChapterPlace::Of reads a save, and the Note methods change it in memory
 * only.
 */
#include "save/ChapterPlace.h"

#include <algorithm>

namespace Code {

void IdRows::Add(const std::set<int>& ids)
{
    for (const int id : ids)
        _rows.insert(_rows.end(), {id, id});
    Join();
}

void IdRows::Add(const IdRows& others)
{
    _rows.insert(_rows.end(), others._rows.begin(), others._rows.end());
    Join();
}

// Sorts the rows and merges those that overlap or touch: 3-4 and 5-7 become 3-7, since 5 - 1 <= 4.
// A single number left over at the end is dropped.
void IdRows::Join()
{
    std::vector<std::pair<int, int>> rows;
    for (size_t i = 0; i + 1 < _rows.size(); i += 2)
        rows.emplace_back(_rows[i], _rows[i + 1]);
    std::ranges::sort(rows);
    _rows.clear();
    for (const auto& [first, last] : rows)
        if (!_rows.empty() && first - 1 <= _rows.back())
            _rows.back() = std::max(_rows.back(), last);
        else
            _rows.insert(_rows.end(), {first, last});
}

int IdRows::Count() const
{
    int count = 0;
    for (size_t i = 0; i + 1 < _rows.size(); i += 2)
        count += _rows[i + 1] - _rows[i] + 1;
    return count;
}

std::set<int> IdRows::In(const std::set<int>& ids) const
{
    std::set<int> found;
    // A row read from JSON may be the wrong way round. Its bounds would then make an invalid range
    // for insert, so it is passed over.
    for (size_t i = 0; i + 1 < _rows.size(); i += 2)
        if (_rows[i] <= _rows[i + 1])
            found.insert(ids.lower_bound(_rows[i]), ids.upper_bound(_rows[i + 1]));
    return found;
}

bool IdRows::HasAnyOf(const IdRows& others) const
{
    // Two rows meet if each begins no later than the other ends: 1-5 and 5-9 do.
    for (size_t i = 0; i + 1 < _rows.size(); i += 2)
        for (size_t k = 0; k + 1 < others._rows.size(); k += 2)
            if (_rows[i] <= others._rows[k + 1] && others._rows[k] <= _rows[i + 1])
                return true;
    return false;
}

void IdRows::FromJson(const Json::Value& json)
{
    _rows.clear();
    for (const auto& end : json.Items())
        _rows.push_back(end.Int());
    Join();
}

Json::Value IdRows::ToJson() const
{
    return Json::Value::Array({_rows.begin(), _rows.end()});
}

bool ChapterPlace::IsInAnotherPart(int contentId, const std::set<int>& slides) const
{
    const bool isSaved = RelationProgress.has_value(); // else it is a new chapter
    // If 10-19 were paid for and the chapter now has only 10-14, 5 < 10 tells of a split. If all
    // ten are there, only the id has changed. A note without slides gives 0 < 0, so false.
    return isSaved && !Notes.empty() && Notes.back().Id != contentId &&
           int(Notes.back().Paid.In(slides).size()) < Notes.back().Paid.Count();
}

void ChapterPlace::Note(int contentId, const std::set<int>& slides, const std::set<int>& passed)
{
    const auto known = std::ranges::find(Notes, contentId, &ChapterNote::Id);
    ChapterNote note{.Id = contentId};
    // The note moves to the end, where IsInAnotherPart looks for the present chapter, and keeps
    // the slides it had.
    if (known != Notes.end()) {
        note = std::move(*known);
        Notes.erase(known);
    }
    note.Number = Order;
    note.Paid.Add(slides);
    if (IsDone)
        note.Read.Add(slides);
    else
        note.Passed.Add(passed);
    Notes.push_back(std::move(note));
    std::erase_if(Left, [=](const auto& left) { return left.Id == contentId; });
}

void ChapterPlace::NoteLeft(LeftChapter left)
{
    std::erase_if(Left, [&](const auto& one) { return one.Id == left.Id; });
    Left.push_back(std::move(left));
}

void ChapterPlace::NoteTurned(const std::map<int, int>& points)
{
    for (const auto& [character, more] : points)
        Turned[character] += more;
}

void ChapterPlace::NoteNext(int id, const std::set<int>& slides)
{
    // The same chapter without slides keeps those already known; another id or a new list replaces
    // them.
    if (id != NextChapterId || !slides.empty())
        NextSlides = {};
    NextChapterId = id;
    NextSlides.Add(slides);
}

ChapterPlace ChapterPlace::Of(const QString& gameData, int chapterId, int savedAs, bool isDone)
{
    auto place = Json::Read<ChapterPlace>(gameData).value_or(ChapterPlace());
    place.SavedAs = savedAs;
    place.IsDone = isDone;
    // This comes before the note, which copies Order.
    if (place.Order == 0)
        place.Order = savedAs;
    if (place.Notes.empty())
        place.Notes.push_back({chapterId, place.Order});
    return place;
}

} // namespace Code
