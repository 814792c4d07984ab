#pragma once

#include "builder/common/Remarks.h"
#include "story/model/Models.h"

namespace Code {

struct SlideDto;
struct StoryDto;

// Answers whose id another has before them. Whoever has bought one has bought all with its id, in all of the story. Of
// several chapters only what one takes from another is told: each knows its own.
Remarks FindTakenChoices(const std::vector<Shared<std::vector<SlideDto>>>& chapters);

// Two stories with one id have the same chapters and the same place in the menu. Gives whose it is; empty when it is
// one's own.
QString TellTakenId(const std::vector<StoryDto>& stories, int id);

} // namespace Code
