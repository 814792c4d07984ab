#pragma once

#include "builder/common/Remarks.h"
#include "story/model/Models.h"

namespace Code {

struct ChapterDto;
struct SlideDto;
struct StoryDto;

// Slides and answers whose id another has before them. Whoever has read a chapter to a slide has read all that have it,
// and whoever has bought an answer has bought all with its id, in all of the story.
Remarks FindTakenIds(const Shared<std::vector<SlideDto>>& chapter);
// Only what one takes from another.
Remarks FindTakenIds(const std::vector<Shared<std::vector<SlideDto>>>& chapters);

// Two stories with one id have the same chapters and the same place in the menu, two chapters the same slides. Gives
// whose it is; empty when it is one's own.
QString TellTakenId(const std::vector<StoryDto>& stories, int id);
QString TellTakenId(const std::vector<ChapterDto>& chapters, int id);

} // namespace Code
