#pragma once

#include "core/AppSettingsConfig.h"

#include <stop_token>

namespace Code {

// Which story's content is meant, and how it comes.
struct StoryContent
{
    int storyId = 0;
    int chapterId = 0; // slides, faces and bodies belong to a chapter
    ContentDelivery delivery = ContentDelivery::Server;
    QString locale;
    std::stop_token token{};
};

} // namespace Code
