/*
 * Checks that a bundle written to disk gives back its assets by name, kind and key, and that
 * damaged, ambiguous or oversized content is refused. The tests write assets with Bundle::Write
 * into a temporary folder, open the result and question the open bundle. Some delete the file in
 * between, so an open bundle has to go on reading without its path. A refusal shows as
 * ArchiveError, an asset that isn't there as a null byte array.
 */
#include "platform/Bundle.h"
#include "platform/Files.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct BundleTest : Test
{
    QTemporaryDir folder;
    QString path = folder.filePath("a.bundle");
    // The two lamps share a stem, so the bare name "lamp" needs a kind to tell them apart. The
    // 5000 blanks are there to shrink when packed.
    const std::map<QString, QByteArray> assets{{"Assets/Story/Lamp.png", "picture"}, {"Assets/Story/lamp.mp3", "sound"},
        {"Assets/Story/slides_config.json", QByteArray(5000, ' ')}, {"Assets/empty.json", ""}};
};

TEST_F(BundleTest, AssetsAreFoundByEachOfTheirNames)
{
    Bundle::Write(path, assets);
    const auto bundle = Bundle::Open(path);
    QFile::remove(path); // as when a newer one takes its place
    EXPECT_THAT(bundle->GetAllAssetNames(), Contains(QString("assets/story/lamp.png")));
    for (const char* name : {"assets/story/lamp.png", "Assets/Story/Lamp.png", "lamp.PNG"})
        EXPECT_EQ(bundle->Read(name), "picture") << name;
    EXPECT_EQ(bundle->Read("lamp", AssetKind::Picture), "picture");
    EXPECT_EQ(bundle->Read("lamp", AssetKind::Sound), "sound");
    EXPECT_EQ(bundle->Find("", AssetKind::Sound), "assets/story/lamp.mp3");
    EXPECT_TRUE(bundle->Read("lamp", AssetKind::Video).isNull());
    EXPECT_TRUE(bundle->Read("lam").isNull());
    // Empty isn't null: an asset without bytes is found, while an unknown name such as "lam" gives
    // null.
    EXPECT_FALSE(bundle->Read("empty").isNull());
}

TEST_F(BundleTest, AnAssetHasOneKeyInAllBundlesUntilItIsChanged)
{
    const auto keyOf = [](const QString& name, const QByteArray& bytes) {
        const QTemporaryDir other;
        Bundle::Write(other.filePath("b.bundle"), {{name, bytes}, {"a.json", "{}"}});
        return Bundle::Open(other.filePath("b.bundle"))->KeyOf(name);
    };
    // The key follows the bytes: another folder and another bundle leave it as it is, other bytes
    // of the same length change it.
    EXPECT_EQ(keyOf("places/lamp.png", "picture"), keyOf("titles/lamp.png", "picture"));
    EXPECT_NE(keyOf("places/lamp.png", "picture"), keyOf("places/lamp.png", "another"));
}

TEST_F(BundleTest, WhatIsntPackedIsReadWhereItLies)
{
    Bundle::Write(path, assets);
    const auto bundle = Bundle::Open(path);
    QFile::remove(path);
    for (const auto& [name, bytes] : assets) {
        const auto file = bundle->Open(name, AssetKind::Any);
        EXPECT_EQ(QByteArray(file), bytes) << name.toStdString();
        // The slides have to be unpacked and hold 5000 bytes in memory; picture and sound hold
        // none.
        EXPECT_EQ(file.Held(), name.endsWith("json") ? bytes.size() : 0) << name.toStdString();
    }
}

TEST_F(BundleTest, TheSameAssetsGiveTheSameBytes)
{
    Bundle::Write(path, assets);
    const auto first = ReadFile(path);
    Bundle::Write(path, assets);
    EXPECT_EQ(ReadFile(path), first);
    EXPECT_LT(first.size(), 2000) << "texts are packed";
}

TEST_F(BundleTest, WhatIsntAWholeBundleIsRefused)
{
    Bundle::Write(path, assets);
    const auto whole = ReadFile(path);
    auto changed = whole;
    // One byte differs and the length stays, so only a look at the content can tell.
    changed[whole.indexOf("picture")] = 'P';
    for (const auto& bytes : {whole.left(whole.size() / 2), changed, QByteArray("<html>502</html>"), QByteArray()})
        EXPECT_THROW(Bundle::Open(bytes), ArchiveError) << bytes.size();
    EXPECT_THROW(Bundle::Open(folder.filePath("none")), ArchiveError);
    EXPECT_THROW(Bundle::Write(path, {{"A.png", ""}, {"a.png", ""}}), ArchiveError);
}

// Several are read at once.
TEST_F(BundleTest, OnlyAFilmIsLargerThanAFileOnItsOwn)
{
    // 65 MiB and 9 MiB. What is refused as a sound is read whole as a film.
    const QByteArray large(65 << 20, ' '), text(9 << 20, ' ');
    Bundle::Write(path, {{"sound.mp3", large}, {"text.json", text}, {"film.mp4", large}});
    const auto bundle = Bundle::Open(path);
    for (const char* name : {"sound", "text"})
        EXPECT_THROW(bundle->Read(name), ArchiveError) << name;
    EXPECT_EQ(bundle->Read("film").size(), large.size());
}

} // namespace
