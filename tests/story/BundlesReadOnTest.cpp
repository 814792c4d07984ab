/*
 * Plays whole reading sessions and checks where a reader comes back to once the studio's lists
 * have changed but the bundles haven't. Most tests point LAMPLIGHT_CONTENT at a copy of their own,
 * call BeginAnew and play a script that makes bundles and reads up to some slide. Then they edit
 * the JSON lists on disk and play on from a restart, some with a publish in between. The files,
 * the variable and the saved place carry over from step to step, so their order matters.
 */
#include "story/gameplay/OpenStory.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/support/GameTest.h"

using namespace Code;

// Until it is published under its new id, it is read under the old one.
TEST_F(GameTest, AChapterFromBundlesIsReadOnBeforeAndAfterItIsPublishedAnew)
{
    const OwnContent content;
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    // Text that isn't found is left as it is, without an error, so the searched string must match
    // the lists' spacing exactly.
    const auto change = [&](const QByteArray& before, const QByteArray& after) {
        for (const char* list : {"Chapters/4", "Chapters/4.en", "ChaptersAll", "ChaptersAll.en"})
            WriteFile(content.ListPath(list), ReadFile(content.ListPath(list)).replace(before, after));
    };
    const QString open = "tap Последний трамвай\ntap play\n", slide = "see Его нет три недели.\n",
                  leave = "wait 3\ntap topPanel\ntap exit\nmenu\n", later = "restart\nmenu\n" + open + slide;
    ASSERT_TRUE(Play("bundles 401\n" + ComeIn + "tap Все истории\n" + open +
                     "tap beginChapter\nsee phrase\nslide 401018\n" + slide + leave));
    // Only the file names change to 402: the slides inside keep ids such as 401018, where the
    // reader stopped.
    for (const char* list : {"Slides/401", "Slides/401.en", "Bodies/401", "Emotions/401"})
        QFile::copy(content.ListPath(list), content.ListPath(QString(list).replace("401", "402")));
    change(R"("id": 401, "order": 1)", R"("id": 402, "order": 1)");
    EXPECT_TRUE(Play(later + leave));
    EXPECT_TRUE(Play("publish 402\n" + later + leave));
    change(R"("id": 402, "order": 1, "enabled": true)", R"("id": 402, "order": 1, "enabled": false)");
    EXPECT_TRUE(Play(later));
}

// The studio has made one chapter of the first and the second, and publishes it later.
TEST_F(GameTest, WhoHasFinishedAChapterFromBundlesWaitsForTheOneThatWasJoinedToIt)
{
    const OwnContent content;
    for (const int chapter : {101, 102, 103})
        content.Shorten(chapter, 2);
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    // Writes the whole list back after the callback, so an edit nested in it must be of another
    // list, or the outer write would undo it.
    const auto edit = [&](const QString& list, const std::function<void(Json::Value&)>& change) {
        auto records = *Json::Read<Json::Value>(ReadFile(content.ListPath(list)));
        change(records);
        WriteFile(content.ListPath(list), Json::Write(records));
    };
    const QString toPage = "tap Фонарщица\nsee FullDescriptionStoryView\n";
    ASSERT_TRUE(Play("bundles 101 102 103\n" + ComeIn + "tap Все истории\n" + toPage +
                     "tap play\ntap beginChapter\nsee phrase\nslide 101002\nwait 6\ntap story\ntap Забрать\nwait 5\n"
                     "tap closeChapter\nsee SocialWidget\ntap close\ngone SocialWidget\n"));
    qunsetenv("LAMPLIGHT_CONTENT"); // else the samples' bundles were taken, which tests share
    // The link to 102001 has to come before the slides of 102 are appended: afterwards back()
    // would be the last slide of 102, and the two halves would stay unconnected.
    edit("Slides/101", [&](Json::Value& first) {
        first.EditItems().back().Edit("childs").Add(Json::Value::Object({{"id", 102001}}));
        edit("Slides/102",
            [&](Json::Value& second) { std::ranges::copy(second.Items(), std::back_inserter(first.EditItems())); });
    });
    // Relies on the order of the list: with 102 erased, index 1 is the chapter behind it, so 101,
    // 102, 103 become 101 and 103 with orders 1 and 2.
    const auto join = [](Json::Value& chapters) {
        std::erase_if(chapters.EditItems(), [](const auto& chapter) { return chapter["id"].Int() == 102; });
        chapters.EditItems()[1].Set("order", 2);
    };
    edit("Chapters/1", join);
    edit("ChaptersAll", [&](Json::Value& stories) { join(stories.Edit("1")); });
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage +
                     "see Читать\ntap play\nsee Продолжение следует\ngone play\n"
                     "publish 101 103\ntap back\ngone FullDescriptionStoryView\naway 30\nwait 5\n" +
                     toPage + "tap play\nsee phrase\nwait 3\npicture read_on\n"));
    // The first slide of the former second chapter: the reader goes on there instead of reading
    // 101 again.
    EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 102001);
}

// The studio has made a chapter of its second half, and publishes that later.
TEST_F(GameTest, WhoReadsAChapterFromBundlesThatWasSplitSinceGetsItsOwnBonus)
{
    const OwnContent content;
    for (const int chapter : {101, 102})
        content.Shorten(chapter, 4);
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    ASSERT_TRUE(Play("bundles 101 102\n" + ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\n" +
                     "see phrase\nslide 101002\nwait 6\ntap topPanel\ntap exit\nmenu\n"));
    qunsetenv("LAMPLIGHT_CONTENT"); // else the samples' bundles were taken, which tests share
    const auto edit = [&](const QString& list, const std::function<void(Json::Value&)>& change) {
        auto records = *Json::Read<Json::Value>(ReadFile(content.ListPath(list)));
        change(records);
        WriteFile(content.ListPath(list), Json::Write(records));
    };
    // Copied while 101 still has its four slides, as the cut to 2 below takes the second half
    // away.
    for (const char* list : {"Slides/101", "Bodies/101", "Emotions/101"})
        QFile::copy(content.ListPath(list), content.ListPath(QString(list).replace("101", "105")));
    content.Shorten(101, 2);
    edit("Slides/105", [](Json::Value& slides) {
        auto& items = slides.EditItems();
        items.erase(items.begin(), items.begin() + 2);
    });
    // The comparison adds 1 to the order of each chapter but 101, so 102 goes from 2 to 3 and
    // order 2 is free for 105, which takes its other fields from the first record.
    const auto split = [](Json::Value& chapters) {
        auto& items = chapters.EditItems();
        for (auto& chapter : items)
            chapter.Set("order", chapter["order"].Int() + (chapter["id"].Int() != 101));
        auto second = items.front();
        second.Set("id", 105);
        second.Set("order", 2);
        items.insert(items.begin() + 1, second);
    };
    edit("Chapters/1", split);
    edit("ChaptersAll", [&](Json::Value& stories) { split(stories.Edit("1")); });
    // Nothing is published here, so the reader still gets to 101004 in the old bundle of 101,
    // though the lists now have that slide in 105.
    EXPECT_TRUE(Play("restart\nmenu\ntap Фонарщица\ntap play\nsee phrase\nslide 101004\nwait 6\ntap story\n"
                     "see Первая серия позади. Это вам за знакомство.\n"));
}

// It was one page when they finished it. Then the studio writes it, and publishes that later.
TEST_F(GameTest, WhoHasReadThatAChapterFromBundlesWillFollowReadsItOnceItIsPublished)
{
    const OwnContent content;
    // Kept from before the cut, to be put back once the short chapter has been finished.
    const QByteArray written = ReadFile(content.ListPath("Slides/401"));
    content.Shorten(401, 1);
    // The finished page gets another id than 401001, so the check at the end can tell the newly
    // written first slide from the one already read.
    content.Change("Slides/401", [](auto& slide) { slide.Set("id", 401999); });
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    const QString toPage = "tap Последний трамвай\nsee FullDescriptionStoryView\n";
    ASSERT_TRUE(Play("bundles 401\n" + ComeIn + "tap Все истории\n" + toPage +
                     "tap play\ntap beginChapter\nsee phrase\nwait 6\ntap story\ntap Забрать\nwait 5\n"
                     "tap closeChapter\nsee SocialWidget\ntap close\ngone SocialWidget\n"));
    qunsetenv("LAMPLIGHT_CONTENT"); // else the samples' bundles were taken, which tests share
    WriteFile(content.ListPath("Slides/401"), written);
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage +
                     "see Читать\ntap play\nsee История дочитана\ngone play\n"
                     "publish 401\ntap back\ngone FullDescriptionStoryView\naway 30\nwait 5\n" +
                     toPage + "tap play\nsee phrase\nwait 3\n"));
    EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 401001);
}

// Its later slides still come, and nobody turns the page.
TEST_F(GameTest, AStoryFromBundlesTellsAtOnceHowFarItsReaderIs)
{
    // The second script looks for the percentage straight after play, with no slide command, so it
    // has to come from the saved place.
    const QString toSlide = "tap Фонарщица\ntap play\n", tells = "see Серия 1 · 11 %\n";
    ASSERT_TRUE(
        Play("bundles 101\n" + ComeIn + "tap Все истории\n" + toSlide + "tap beginChapter\nsee phrase\nslide 101008\n" +
             tells + "wait 3\ntap topPanel\ntap exit\nmenu\n"));
    EXPECT_TRUE(Play("restart\nmenu\n" + toSlide + tells));
}
