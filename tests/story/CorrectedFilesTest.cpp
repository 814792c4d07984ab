/*
 * Changes two pictures and a piece of music between restarts and checks when the reader sees and
 * hears the new ones. A slide opened right after the restart keeps the old background, and the
 * next slide brings the new background, body and music. All this happens on a temporary copy of
 * the content, since Publish overwrites files in place.
 */
#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/Mixer.h"
#include "platform/Picture.h"
#include "platform/Scenes.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/SlideDisplay.h"
#include "story/stage/Stage.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

#include <filesystem>

using namespace Code;

namespace {

// A writer corrects what the first slides show and play, while somebody reads on.
struct CorrectedFilesTest : GameTest
{
    CorrectedFilesTest()
    {
        std::filesystem::copy(SOURCE_FOLDER "/devserver/content", content.path().toStdString(),
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        // GameTest was constructed before this body runs, so everything is begun anew with the
        // variable set. It is removed again at once and doesn't reach later tests.
        qputenv("LAMPLIGHT_CONTENT", content.path().toUtf8());
        BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
    }
    void Publish(QColor colour, const QString& song)
    {
        const auto media = content.filePath("media");
        for (const char* picture : {"/img/bg/canal_night.webp", "/img/look/vera/body_1.webp"}) {
            auto image = DecodeImage(ReadFile(media + picture));
            image.fill(colour);
            WriteFile(media + picture, EncodeWebp(image));
        }
        WriteFile(media + "/audio/music/canal.mp3", ReadFile(SOURCE_FOLDER "/devserver/content/media/audio/" + song));
    }
    static bool IsNear(QColor one, QColor other)
    {
        // The colours have gone through WebP, so a small difference is allowed. Pure red and pure
        // blue are 510 apart, far above the limit of 30.
        return std::abs(one.red() - other.red()) + std::abs(one.green() - other.green()) +
                   std::abs(one.blue() - other.blue()) <
               30;
    }
    QColor Background()
    {
        const auto sprites =
            FindItem<Stage>(*game->Running().Window().contentItem())->Background().GetSprite().Sprites();
        return sprites.front().Image.pixelColor(5, 5);
    }
    QColor Body()
    {
        const auto figure = FindItem<Picture>(*game->Running().Window().contentItem(), "figure")->Image();
        return figure.pixelColor(5, 5);
    }
    // The length stands for the piece of music, so the sounds in versions must differ in length.
    double Music() { return Get<Scenes>().Current()->Find<SlideDisplay>()->Current()->MusicPrimary->Now->Seconds(); }

    QTemporaryDir content;
};

TEST_F(CorrectedFilesTest, CountFromTheNextSlideOn)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 30\n"
                              "slide 101002\nwait 5"));
    const struct
    {
        QColor colour;
        const char* song;
    } versions[] = {{Qt::red, "sound/bell.mp3"}, {Qt::green, "sound/steps.mp3"}, {Qt::blue, "sound/radio.mp3"}};
    for (const auto& [colour, song] : versions) {
        Publish(colour, song);
        // The fault is set before the restart, so it is in force when the game starts again.
        ASSERT_TRUE(Play("server fault canal_night.webp silence\nrestart\n" + InMenu +
                         "tap Все истории\ntap Фонарщица\ntap play\nsee phrase\nslide 101002\nwait 5"));
        EXPECT_FALSE(IsNear(Background(), colour)) << "nobody waits for it";
        ASSERT_TRUE(Play("wait 40"));
        EXPECT_FALSE(IsNear(Background(), colour)) << "the slide stays as it is";
        ASSERT_TRUE(Play("slide 101003\nwait 8"));
        EXPECT_TRUE(IsNear(Background(), colour));
        EXPECT_TRUE(IsNear(Body(), colour));
        const auto clip = DecodeSound(ReadFile(SOURCE_FOLDER "/devserver/content/media/audio/" + QString(song)), {});
        EXPECT_EQ(Music(), clip->Seconds());
    }
}

} // namespace
