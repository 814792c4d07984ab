#pragma once

#include "content/StoryCardConfig.h"
#include "story/model/StoryModel.h"

namespace Code {

// A card from bundles has the name in every language, the server's record in the one that was asked for.
inline QString StoryName(const StoryModel& story, const QString& locale)
{
    return story.CardConfig ? story.CardConfig->GetStoryName(locale) : story.name;
}

} // namespace Code
