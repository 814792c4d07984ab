#pragma once

#include "story/model/SlideModel.h"

namespace Code {

// Whether one of them is open to every reader, whatever points they have: of "at least 5" and "less than 5" one is, and
// of "Lev more than Mira" and "Mira at least as much as Lev". What somebody wears, or has done in other stories, may be
// anything.
bool IsAlwaysOneOpen(const std::vector<ChildModel>& ways);
bool IsAlwaysOneOpen(const std::vector<ChoiceModel>& choices);
// Whether it is open to any reader. Of somebody with "at least 5" and "less than 2" there is none. A condition whose
// word is unknown says nothing here.
bool IsEverOpen(const ChildModel& way);
bool IsEverOpen(const ChoiceModel& choice);

} // namespace Code
