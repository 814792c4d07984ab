/*
 * Drives GalleryWindow with the development server's pictures: it saves screens as files, does so
 * while a request hangs, and counts the memory that opening and closing screens leaves. The
 * fixture listens to the log meanwhile, and its destructor fails a test in which anything but Info
 * was logged.
 */
#include "gallery/GalleryWindow.h"
#include "platform/HttpRequest.h"
#include "platform/Log.h"
#include "ui/kit/Fonts.h"

#include <QTcpServer>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

namespace Code {

struct GalleryTest : testing::Test
{
    GalleryTest() { RegisterFonts(); }
    ~GalleryTest() override { EXPECT_EQ(errors.join('\n').toStdString(), ""); }

    QStringList errors;
    Subscription listening = Log::Listen([this](const Log::Line& line) {
        if (line.level != LogLevel::Info)
            errors << line.text;
    });
    const QDir art{SOURCE_FOLDER "/devserver/content/media/img"};
};

// The pictures stay in build/pictures, for people to look at. lamplight-gallery --pictures makes them with shaders.
TEST_F(GalleryTest, ShowsEveryPieceAndScreenInBothLanguages)
{
    const QDir pictures(SOURCE_FOLDER "/build/pictures");
    QDir(pictures).removeRecursively();
    EXPECT_TRUE(GalleryWindow(art).SavePictures({540, 960}, pictures));
    // Equal pictures would mean that the language changed nothing. A missing pair fails too,
    // because two null images are equal.
    for (const QString name : {"popup", "request_error", "loading"})
        EXPECT_NE(QImage(pictures.filePath(name + "_ru.png")), QImage(pictures.filePath(name + "_en.png")))
            << name.toStdString();
}

TEST_F(GalleryTest, AnAnswerThatNeverComesStopsNoPicture)
{
    GalleryWindow gallery(art);
    QTcpServer silent;
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    // The server listens but nobody ever answers, so this request is still pending while the
    // picture is saved.
    Forget(Send({.Url = QString("http://127.0.0.1:%1/").arg(silent.serverPort())}));
    const QTemporaryDir pictures;
    EXPECT_TRUE(gallery.SavePictures({270, 480}, pictures.path(), "message_short"));
}

#if __has_feature(address_sanitizer)
TEST_F(GalleryTest, ScreensLeaveNothingBehind)
{
    GalleryWindow gallery(art);
    const auto growth = [&] {
        const auto before = long(__sanitizer_get_current_allocated_bytes());
        gallery.OpenAndCloseScreens(10);
        return long(__sanitizer_get_current_allocated_bytes()) - before;
    };
    long least = growth();
    // The smallest growth of up to five rounds counts. If the first gives 4000 bytes and the
    // second 300, the loop stops with 300 and the test passes.
    for (int round = 0; round < 4 && least > 500; ++round) // buffers grow now and then, leaks every time
        least = std::min(least, growth());
    EXPECT_LE(least, 500);
}
#endif

} // namespace Code
