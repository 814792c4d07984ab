#include "tests/support/GameTest.h"

namespace Code {

using CompositionTest = GameTest;

// Most are made on first use, some by a tap that no other test makes.
TEST_F(CompositionTest, EverythingThatIsBoundCanBeMade)
{
    EXPECT_NO_THROW(game->Running().Application().MakeAll());
    const std::pair<const char*, QString> scenes[] = {{"Scenes/LoginScene", "see guest"},
        {"Scenes/MainMenuScene", ComeIn},
        {"Scenes/StoryScene", "tap Все истории\ntap Фонарщица\ntap play\nsee StoryScreen"}};
    for (const auto& [path, way] : scenes) {
        ASSERT_TRUE(Play(way));
        ASSERT_EQ(Get<IScenes>().CurrentPath(), path);
        EXPECT_NO_THROW(Get<Scenes>().Current()->MakeAll()) << path;
    }
}

} // namespace Code
