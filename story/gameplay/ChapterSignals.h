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

// Somebody in the menu wants to read on: it shows the story.
struct ReadOnSignal
{
    int StoryId = 0;
};

// By a player who waits behind the loading screen no longer.
struct LoadingCalledOffSignal
{
};

// The story screen says so (the key of a text) and goes back to the main menu.
struct ErrorLoadingDataSignal
{
    QString Message;
};

} // namespace Code
