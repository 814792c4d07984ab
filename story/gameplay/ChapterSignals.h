#pragma once

#include <QString>

namespace Code {

struct StartChapterSignal
{
    int StoryId = 0;
    int ChapterId = 0;
    QString ChapterName;
    int IndexChapterFinished = 0; // the chapter's order, here too
};

struct EndChapterSignal
{
    int StoryId = 0;
    int ChapterId = 0;
    QString ChapterName;
    int IndexChapterFinished = 0;
};

// Something in the menu, such as a promotion, leads to a story: the menu opens its page.
struct ReadOnSignal
{
    int StoryId = 0;
};

// The story that is being loaded isn't wanted any more: the player has left its loading screen, or goes on with the
// story that they read before.
struct LoadingCalledOffSignal
{
};

} // namespace Code
