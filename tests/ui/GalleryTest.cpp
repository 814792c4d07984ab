#include "platform/Log.h"
#include "ui/GalleryWindow.h"
#include "ui/kit/Fonts.h"

#include <gtest/gtest.h>

namespace Code {

// The pictures stay in build/pictures, for people to look at. lamplight-gallery --pictures makes them with shaders.
TEST(GalleryTest, ShowsEveryPieceAndScreenInBothLanguages)
{
    RegisterFonts();
    QStringList errors;
    const auto listening = Log::Listen([&](const Log::Line& line) {
        if (line.level != LogLevel::Info)
            errors << line.text;
    });
    const QDir pictures(SOURCE_FOLDER "/build/pictures");
    QDir(pictures).removeRecursively();
    {
        GalleryWindow gallery(QDir(SOURCE_FOLDER "/devserver/content/media/img"));
        EXPECT_TRUE(gallery.SavePictures({540, 960}, pictures));
    }
    EXPECT_EQ(errors.join('\n').toStdString(), "");
    for (const QString name : {"popup", "request_error", "loading"})
        EXPECT_NE(QImage(pictures.filePath(name + "_ru.png")), QImage(pictures.filePath(name + "_en.png")))
            << name.toStdString();
}

} // namespace Code
