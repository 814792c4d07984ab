/*
 * Downloads one picture through the tool's downloader while the server's copy is halved, swapped
 * and put back, and compares what lands in the job's folder with the server's bytes. Make takes a
 * fresh temporary folder for each call, so whatever is kept from one call to the next lies outside
 * the job's folder.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/files/RegularDownloaderService.h"

using namespace Code;
using namespace testing;

namespace {

struct RegularDownloaderTest : BuilderFixture
{
    // As a job does, in a folder that goes with it. Null when the file can't be had.
    QByteArray Make(const QString& source)
    {
        const QTemporaryDir job;
        const WantedFile file{.Source = source, .Folder = job.filePath("made"), .Name = "picture.png"};
        const auto missing = Finish(tool->Get<RegularDownloaderService>().Download({file}, 1, {}));
        return missing.empty() ? ReadFile(file.Folder + '/' + file.Name) : QByteArray();
    }
};

TEST_F(RegularDownloaderTest, WhatWasMadeOfAFileCountsAsLongAsTheServerHasTheSame)
{
    const QString source = "/img/icon/heart.webp", path = content.OwnMedia() + source;
    const auto heart = ReadFile(path), other = ReadFile(content.OwnMedia() + "/img/icon/char_12.webp");
    EXPECT_EQ(Make(source), heart);
    EXPECT_EQ(Make(source), heart);
    // Null both times: the whole heart fetched before doesn't stand in for half a picture, and the
    // second call fails as the first did.
    WriteFile(path, heart.left(heart.size() / 2));
    EXPECT_TRUE(Make(source).isNull());
    EXPECT_TRUE(Make(source).isNull()) << "whoever needs it is told";
    WriteFile(path, other);
    EXPECT_EQ(Make(source), other);

    const auto run = tool->Get<RegularDownloaderService>().AskOnce();
    EXPECT_EQ(Make(source), other);
    // Counted after the run's first download, so an equal count below means that no further
    // request went out for this file, not even to ask whether it changed.
    const int asked = server.CountRequests(source);
    WriteFile(path, heart);
    EXPECT_EQ(Make(source), other) << "all chapters of a run have the same";
    EXPECT_EQ(server.CountRequests(source), asked);
}

} // namespace
