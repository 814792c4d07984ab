#pragma once

#include "story/model/ChapterModel.h"

namespace Code {

// Season and number, as the reader counts chapters.
inline std::pair<int, int> PlaceOf(const ChapterModel& chapter)
{
    return chapter.season ? std::pair(chapter.season->Order, chapter.orderInSeason) : std::pair(1, chapter.order);
}

// "Season 1, chapter 3", from the language's own pattern for it.
inline constexpr const char* ChapterPlaceKey = "StoriesInfo.Place";
inline QString ChapterPlaceText(QString pattern, const ChapterModel& chapter)
{
    const auto [season, number] = PlaceOf(chapter);
    return pattern.replace("{0}", QString::number(season)).replace("{1}", QString::number(number));
}

} // namespace Code
