#include "story/model/ChapterModel.h"

#include <algorithm>

namespace Code {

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

} // namespace Code
