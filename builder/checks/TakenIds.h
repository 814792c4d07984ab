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

// Slides and answers whose id another has before them. Whoever has read a chapter to a slide has read all that have it,
// and whoever has bought an answer has bought all with its id, in all of the story.
Remarks FindTakenIds(const Shared<std::vector<SlideDto>>& chapter);
// Only what one takes from another.
Remarks FindTakenIds(const std::vector<Shared<std::vector<SlideDto>>>& chapters);

// Two stories with one id have the same chapters and the same place in the menu, two chapters the same slides, and of
// two outfits, packs or posters one would be lost. Gives whose it is; empty when it is one's own.
QString TellTakenId(const std::vector<StoryDto>& stories, int id);
QString TellTakenId(const std::vector<ChapterDto>& chapters, int id);
QString TellTakenId(const std::vector<WardrobeEntityDto>& outfits, int id);
QString TellTakenId(const std::vector<PackWardrobeEntityDto>& packs, int id);
QString TellTakenId(const std::vector<PosterDto>& posters, int id);

// For what is published all the same.
inline const QString RepeatedId = "такой id уже есть выше в той же таблице, и игра примет их за одно. Дайте свой";

} // namespace Code
