#include "platform/ThreadTime.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/support/GameTest.h"

namespace Code {

using FloodedMenuTest = GameTest;

// A server that somebody has broken into can tell thousands of everything, in letters that take their time.
TEST_F(FloodedMenuTest, EveryFrameComesInTime)
{
    const OwnContent content;
    auto tags = Json::Value::Array(), meters = Json::Value::Array();
    for (int i = 0; i < 20'000; ++i)
        tags.Add(QString::number(i));
    for (int i = 0; i < 2'000; ++i)
        meters.Add(Json::Value::Object(
            {{"id", 5000 + i}, {"character", 12}, {"name", i < 20 ? QString(10'000, u'\ue123') : QString("A meter")}}));
    content.Change("Stories", [&](Json::Value& story) {
        if (story["id"].Int() == 1)
            story.Set("card_tags", tags).Set("main_tags", tags).Set("stats", meters);
    });
    for (const auto& path : {content.ListPath("Stories"), content.ListPath("Stories.en")}) {
        auto stories = Json::Read<Json::Value>(ReadFile(path)).value();
        for (int i = 0; i < 5'000; ++i)
            stories.Add(Json::Value::Object({{"id", 5000 + i}, {"enabled", true}, {"name", "A story"}}));
        WriteFile(path, Json::Write(stories));
    }
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");

    Seconds longest{}, last = ThreadTime();
    const auto frames = loop.LateUpdating.Subscribe([&] {
        const auto now = ThreadTime();
        longest = std::max(longest, now - std::exchange(last, now));
    });
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\nwait 1\ntap Фонарщица\nsee play\nwait 3"));
    EXPECT_LT(longest, 5s) << "with sanitizers; players wait a fifth of it";
}

} // namespace Code
