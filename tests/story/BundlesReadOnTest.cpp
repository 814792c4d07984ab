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
    const auto change = [&](const QByteArray& before, const QByteArray& after) {
        for (const char* list : {"Chapters/4", "Chapters/4.en", "ChaptersAll", "ChaptersAll.en"})
            WriteFile(content.ListPath(list), ReadFile(content.ListPath(list)).replace(before, after));
    };
    const QString open = "tap Последний трамвай\ntap play\n", slide = "see Его нет три недели.\n",
                  leave = "wait 3\ntap topPanel\ntap exit\nmenu\n", later = "restart\nmenu\n" + open + slide;
    ASSERT_TRUE(Play("bundles 401\n" + ComeIn + "tap Все истории\n" + open +
                     "tap beginChapter\nsee phrase\nslide 401018\n" + slide + leave));
    for (const char* list : {"Slides/401", "Slides/401.en", "Bodies/401", "Emotions/401"})
        QFile::copy(content.ListPath(list), content.ListPath(QString(list).replace("401", "402")));
    change(R"("id": 401, "order": 1)", R"("id": 402, "order": 1)");
    EXPECT_TRUE(Play(later + leave));
    EXPECT_TRUE(Play("publish 402\n" + later + leave));
    change(R"("id": 402, "order": 1, "enabled": true)", R"("id": 402, "order": 1, "enabled": false)");
    EXPECT_TRUE(Play(later));
}
