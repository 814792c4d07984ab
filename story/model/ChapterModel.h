#pragma once

#include "story/model/SeasonModel.h"

#include <set>

namespace Code {

struct ChapterDto
{
    int id = 0;
    int order = 0;
    bool enabled = false;
    QString name{};
    QString previous{};
    QString background{};
    int background_pos = 0;
    int order_in_season = 0;
    int season_id = 0;
};
BOOST_DESCRIBE_STRUCT(
    ChapterDto, (), (id, order, enabled, name, previous, background, background_pos, order_in_season, season_id))

struct ChapterModel
{
    ChapterModel() = default;
    ChapterModel(const ChapterDto& dto, Shared<ISeasonModel> season);

    // The id that the chapter has today: for fetching its content, and for whatever the server sells or gives in it.
    int ContentId() const { return newId != 0 ? newId : id; }
    bool IsEmpty() const { return *slides && (*slides)->empty(); }

    int id = 0;    // unique over all stories; saves go by it
    int newId = 0; // today's id, when the studio has replaced the chapter since the slot has begun it; else 0
    int order = 0;
    bool isEnabled = false;
    QString name;
    QString previous;
    QString background;
    int backgroundPos = 0;
    int orderInSeason = 0;
    Shared<ISeasonModel> season;
    // The ids of its slides. They are unknown until somebody is about to read the chapter, as the catalogue doesn't
    // list them. All copies of the chapter share them.
    std::shared_ptr<std::optional<std::set<int>>> slides = std::make_shared<std::optional<std::set<int>>>();
};
// A story's chapters in the order in which the server delivers them.
using Chapters = std::vector<Shared<ChapterModel>>;

// The first one with that id, or order: FindChapter(chapters, &ChapterModel::id, 101). Empty when there is none.
Shared<ChapterModel> FindChapter(const Chapters& chapters, int ChapterModel::* property, int value);
// The one with the highest order. Empty without chapters, and for a season that isn't finished.
Shared<ChapterModel> GetLastChapter(const Chapters& chapters);
Shared<ChapterModel> GetLastChapterOfSeason(const Chapters& chapters, const Shared<ISeasonModel>& season);

} // namespace Code
