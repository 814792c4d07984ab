#include "tests/support/GameTest.h"

using namespace Code;

namespace {

// Walks through the game while the server takes a second for every answer, and looks at each frame as its player would.
struct SignsOfLifeTest : GameTest
{
    static void Look(const QQuickItem& item, std::set<const QQuickItem*>& seen)
    {
        if (!item.isVisible() || item.opacity() < 0.05)
            return;
        seen.insert(&item);
        for (const auto* child : item.childItems())
            Look(*child, seen);
    }
    std::set<const QQuickItem*> Look()
    {
        std::set<const QQuickItem*> seen;
        Look(*game->Running().Window().contentItem(), seen);
        return seen;
    }

    // Taps there, and waits until that can be seen. How long everything stayed as it was.
    Seconds StillnessAfter(const QString& target, const QString& leadsTo)
    {
        Play("see " + target);
        const auto before = Look();
        Play("tap " + target);
        const auto tappedAt = loop.RealTime();
        for (; Look() == before && loop.RealTime() - tappedAt < 10s; loop.Step())
            Settle(game->Server());
        const auto stillness = loop.RealTime() - tappedAt;
        Play("see " + leadsTo + "\ngone LoadingScreen");
        return stillness;
    }
};

} // namespace

TEST_F(SignsOfLifeTest, EachTapHasOneAtOnce)
{
    ASSERT_TRUE(Play("server fault apiv4/ late times 0 lasts 1"));
    const std::pair<const char*, const char*> taps[] = {
        {"guest", "MainMenuScreen"},
        {"close", "settings"}, // the day's gift
        {"settings", "SettingsScreen"},
        {"wayOut", "donuts"},
        {"donuts", "StoreScreen"},
        {"Истории", "Все истории"},
        {"Все истории", "Фонарщица"},
        {"Фонарщица", "play"},
        {"play", "StoryScreen"},
        {"beginChapter", "phrase"},
        {"menu", "Настройки"},
        {"Настройки", "SettingsScreen"},
        {"wayOut", "menu"},
        {"exit", "MainMenuScreen"},
    };
    for (const auto& [target, leadsTo] : taps)
        EXPECT_LE(StillnessAfter(target, leadsTo), 300ms) << target;
}
