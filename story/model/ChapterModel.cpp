/*
 * Turns a chapter's record into a model and picks single chapters from a list. The searches
 * compare values and not positions, so the list needn't be sorted.
 */
#include "story/model/ChapterModel.h"

#include <algorithm>

namespace Code {

// Leaves newId at 0, so ContentId gives the record's own id, and the slides unknown.
ChapterModel::ChapterModel(const ChapterDto& dto, Shared<ISeasonModel> season)
    : id(dto.id), order(dto.order), isEnabled(dto.enabled), name(dto.name), previous(dto.previous),
      background(dto.background), backgroundPos(dto.background_pos), orderInSeason(dto.order_in_season),
      season(std::move(season))
{
}

Shared<ChapterModel> FindChapter(const Chapters& chapters, int ChapterModel::* property, int value)
{
    const auto found =
        std::ranges::find_if(chapters, [&](const auto& chapter) { return (*chapter).*property == value; });
    return found == chapters.end() ? nullptr : *found;
}

Shared<ChapterModel> GetLastChapter(const Chapters& chapters)
{
    Shared<ChapterModel> last;
    // Among equal orders the later one wins: 4, 7, 7 gives the third chapter. The season's search
    // below would take the second.
    for (const auto& chapter : chapters)
        if (!last || chapter->order >= last->order)
            last = chapter;
    return last;
}

Shared<ChapterModel> GetLastChapterOfSeason(const Chapters& chapters, const Shared<ISeasonModel>& season)
{
    if (!season || !season->IsFinished)
        return nullptr;
    Shared<ChapterModel> last;
    // Seasons are compared by Id, as two models may stand for the same one.
    for (const auto& chapter : chapters)
        if (chapter->season && chapter->season->Id == season->Id && (!last || chapter->order > last->order))
            last = chapter;
    return last;
}

} // namespace Code
