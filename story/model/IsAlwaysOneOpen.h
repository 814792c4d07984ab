#pragma once

#include "story/model/SlideModel.h"

namespace Code {

// Whether every reader finds one of them open, whatever points they have. "At least 5" and "less than 5" leave nobody
// out, nor do "Lev more than Mira" and "Mira at least as much as Lev". A way that also depends on clothes or on other
// stories can't be relied on, and is left out here.
bool IsAlwaysOneOpen(const std::vector<ChildModel>& ways);
bool IsAlwaysOneOpen(const std::vector<ChoiceModel>& choices);
// Whether any reader can find it open: nobody has "at least 5" and "less than 2" points at once. A condition with an
// unknown operation is passed over here.
bool IsEverOpen(const ChildModel& way);
bool IsEverOpen(const ChoiceModel& choice);

} // namespace Code
