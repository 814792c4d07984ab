#pragma once

#include "tests/support/GameTest.h"
#include "tests/support/Studio.h"

namespace Code {

// A reader of a story that the studio rewrites meanwhile, in the game's own window.
struct StudioInWindow : GameTest
{
    std::optional<Studio> studio;

    // On the first slide, 11. `steps` are done before that, in the menu.
    void Begin(std::vector<Studio::Chapter> chapters, const QString& steps = {})
    {
        studio.emplace(std::move(chapters));
        qputenv("LAMPLIGHT_CONTENT", studio->Folder().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
        ASSERT_TRUE(Play(
            ComeIn + steps + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\nwait 3\n"));
    }
};

} // namespace Code
