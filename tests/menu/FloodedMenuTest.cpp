/*
 * Gives the game huge lists of content and measures the longest frame while it comes in and opens
 * the screens that show them. Each test first writes its lists into its own copy of the content,
 * since LongestFrame starts the game anew from that folder. The limit is on a single frame, so
 * slow loading is allowed as long as the game doesn't stand still.
 */
#include "platform/ThreadTime.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/support/GameTest.h"

namespace Code {

// A server that somebody has broken into can tell thousands of everything, in letters that take their time.
struct FloodedMenuTest : GameTest
{
    Seconds LongestFrame(const QString& steps)
    {
        // The variable is set only around BeginAnew, which starts the game with this content, so
        // later starts in the same program don't get it.
        qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
        Seconds longest{}, last = ThreadTime();
        const auto frames = loop.LateUpdating.Subscribe([&] {
            const auto now = ThreadTime();
            // Measures from the end of one late update to the end of the next, so the work between
            // two frames counts too.
            longest = std::max(longest, now - std::exchange(last, now));
        });
        EXPECT_TRUE(Play(steps));
        return longest;
    }

    static constexpr Seconds InTime = 5s; // with sanitizers; players wait a fifth of it
    const OwnContent content;
};

TEST_F(FloodedMenuTest, StoriesTagsAndMeters)
{
    auto tags = Json::Value::Array(), meters = Json::Value::Array();
    for (int i = 0; i < 20'000; ++i)
        tags.Add(QString::number(i));
    // Of the 2'000 meters the first 20 have names of 10'000 characters, so both the number and the
    // length of texts are tried.
    for (int i = 0; i < 2'000; ++i)
        meters.Add(Json::Value::Object(
            {{"id", 5000 + i}, {"character", 12}, {"name", i < 20 ? QString(10'000, u'\ue123') : QString("A meter")}}));
    // Story 1 is the one whose page is opened below, so a single page has to cope with all the
    // tags and meters.
    content.Change("Stories", [&](Json::Value& story) {
        if (story["id"].Int() == 1)
            story.Set("card_tags", tags).Set("main_tags", tags).Set("stats", meters);
    });
    // The list for the other language gets the same 5'000 stories, so the two stay in step.
    for (const auto& path : {content.ListPath("Stories"), content.ListPath("Stories.en")}) {
        auto stories = Json::Read<Json::Value>(ReadFile(path)).value();
        for (int i = 0; i < 5'000; ++i)
            stories.Add(Json::Value::Object({{"id", 5000 + i}, {"enabled", true}, {"name", "A story"}}));
        WriteFile(path, Json::Write(stories));
    }
    EXPECT_LT(LongestFrame(ComeIn + "tap Все истории\nwait 1\ntap Фонарщица\nsee play\nwait 3"), InTime);
}

TEST_F(FloodedMenuTest, OutfitsAndPacks)
{
    QStringList outfits, entries;
    for (int id = 1; id <= 15'000; ++id) {
        // The lists are put together as text. All outfits belong to story 1, so one story has to
        // show 15'000 of them.
        outfits << QString(R"({"id":%1,"story":1,"costume":{"file":"/a"},"hairstyles":[{"file":"/a"}]})").arg(id);
        entries << QString(R"({"id":%1,"is_visible_in_shop":true})").arg(id);
    }
    // One pack with 300'001 items: a 0 and then 300'000 times the same outfit, 7.
    entries << QString(R"({"pack":1,"pack_type":2,"pack_items":[0%1]})").arg(QString(",7").repeated(300'000));
    WriteFile(content.ListPath("WardrobeEntities"), '[' + outfits.join(',').toUtf8() + ']');
    WriteFile(content.ListPath("ShopWardrobeEntities"), '[' + entries.join(',').toUtf8() + ']');
    EXPECT_LT(LongestFrame(ComeIn + "tap tileOutfits\nsee outfit0_0\nwait 3"), InTime);
}

} // namespace Code
