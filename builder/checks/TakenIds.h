#pragma once

#include "builder/common/Remarks.h"
#include "story/model/Models.h"

namespace Code {

struct ChapterDto;
struct PackWardrobeEntityDto;
struct PosterDto;
struct SlideDto;
struct StoryDto;
struct WardrobeEntityDto;

// Finds slides and answers with the id of an earlier one. The game goes by ids in the whole story: whoever has read
// one slide has read all with its id, and whoever has bought one answer has bought all with its id.
Remarks FindTakenIds(const Shared<std::vector<SlideDto>>& chapter);
// The same, but only ids that one chapter takes from another.
Remarks FindTakenIds(const std::vector<Shared<std::vector<SlideDto>>>& chapters);

// Names all who have this id; empty when there is only one. Two stories with one id would have the same chapters and
// the same place in the menu, two chapters the same slides, and of two outfits, packs or posters one would be lost.
QString TellTakenId(const std::vector<StoryDto>& stories, int id);
QString TellTakenId(const std::vector<ChapterDto>& chapters, int id);
QString TellTakenId(const std::vector<WardrobeEntityDto>& outfits, int id);
QString TellTakenId(const std::vector<PackWardrobeEntityDto>& packs, int id);
QString TellTakenId(const std::vector<PosterDto>& posters, int id);

// For records that are published in spite of it.
inline const QString RepeatedId = "такой id уже есть выше в той же таблице, и игра примет их за одно. Дайте свой";

} // namespace Code
