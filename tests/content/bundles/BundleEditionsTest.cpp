/*
 * Publishes a small story and its menu card in numbered editions, makes the server fail in chosen
 * ways, and checks which edition a reader gets to see. The number is the content itself, so a
 * reading tells which text and which picture came through. Publishing writes the files that the
 * server hands out; a game then opens the story, and what it keeps in the cache folder is all that
 * the next game has when the server falls silent. So the order of calls in a test matters: a
 * reading leaves behind what the next one starts from.
 */
#include "content/bundles/AssetBundleService.h"
#include "content/bundles/MenuAssetBundlesService.h"
#include "story/model/SlideDto.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/support/FullDisk.h"
#include "tests/support/SmallDevice.h"

#include <random>

using namespace Code;
using namespace testing;

namespace {

constexpr int First = 101, Second = 102;

// A story of which each text and each picture says in which edition it was made.
struct BundleEditionsTest : BuilderFixture
{
    const QString root = folder.filePath("lamplight/bundles/Prod/Android/");

    AssetBundlesData Pack(const QString& name, int edition, ContentType content, const QString& file,
        const QByteArray& text, BundlePriority priority = BundlePriority::Required) const
    {
        // Edition 2 of texts_101 goes to TL/texts_101/2/texts_101.bundle. An old edition stays on
        // the server beside the new one until Withdraw takes it, and the lists alone say which
        // counts.
        const auto url = QString("TL/%1/%2/%1.bundle").arg(name).arg(edition);
        QDir().mkpath(QFileInfo(root + url).path());
        Bundle::Write(root + url, {{"assets/" + name + '/' + file, text}});
        return {.BundleName = name,
            .BundlePriority = boost::describe::enum_to_string(priority, ""),
            .ContentType = boost::describe::enum_to_string(content, ""),
            .BundleType = "None",
            .LastVersion = uint32_t(edition),
            .Url = url};
    }
    // Each thing in the edition in which it was changed last.
    void Publish(int texts, int pictures) const
    {
        const auto number = [](int edition) { return QByteArray::number(edition); };
        StoryBundlesManifest story{.StoryId = 1,
            .CommonBundles = {Pack("common_texts", texts, ContentType::Text, "items_config.json", "[]"),
                Pack("glossary_articles_icons", pictures, ContentType::Image, "icon.webp", number(pictures),
                    BundlePriority::Optional)}};
        for (const int chapter : {First, Second}) {
            const auto id = number(chapter);
            // Chapter 101 in edition 2 gets a slide with the id 101001 and the text "2".
            // ATextThatTheOriginalLacksIsToldOnce looks for that id in the log.
            const auto slide = R"([{"id": )" + id + R"(001, "text": ")" + number(texts) + R"("}])";
            story.ChapterBundles.push_back({.ChapterId = chapter,
                .AssetBundles = {Pack("texts_" + id, texts, ContentType::Text, "slides_config.json", slide),
                    Pack("places_" + id, pictures, ContentType::Image, "place.webp", number(pictures))}});
        }
        Publish(story);
    }
    void Publish(const StoryBundlesManifest& story) const
    {
        WriteFile(root + "TL/StoryBundlesManifest.json", Json::Write(story));
        WriteFile(root + "AssetBundlesManifest.json",
            Json::Write(
                AssetBundlesManifest{.StoryManifestos = {{.StoryId = 1, .Url = "TL/StoryBundlesManifest.json"}}}));
    }
    void Withdraw(int edition) const
    {
        for (QDirIterator all(root, QDir::Dirs | QDir::NoDotAndDotDot, QDirIterator::Subdirectories); all.hasNext();)
            if (const QFileInfo one(all.next()); one.fileName() == QString::number(edition))
                QDir(one.filePath()).removeRecursively();
    }
    // Lists come, and nothing else does.
    void Silence(const char* bundles = ".bundle") { server.Fail({.path = bundles, .kind = "silence", .times = 0}); }

    QByteArray See(BundledGame& game, const QString& bundle, const QString& file)
    {
        const auto picture = "assets/" + bundle + '/' + file;
        const auto found = Finish(game.game->Get<AssetBundleService>().FindAsset(picture, AssetKind::Picture));
        return found ? found.Read() : "-";
    }
    // "2 1": the text of the second edition, the picture of the first.
    QString Read(BundledGame& game, int chapter)
    {
        if (!game.Open(chapter))
            return "nothing";
        const auto slides = game.Bundles().GetSlidesDto(1);
        return slides->front().text + ' ' + See(game, QString("places_%1").arg(chapter), "place.webp");
    }
    QString ReadAnew(int chapter = First)
    {
        BundledGame game(*this);
        return Read(game, chapter);
    }
};

TEST_F(BundleEditionsTest, WhatIsSeenNextComesFirstAndAlone)
{
    StoryBundlesManifest story{.StoryId = 1,
        .CommonBundles = {Pack("common_texts", 1, ContentType::Text, "items_config.json", "[]")},
        .ChapterBundles = {
            {.ChapterId = First, .AssetBundles = {Pack("texts", 1, ContentType::Text, "slides_config.json", "[]")}}}};
    for (const char* place : {"attic", "bridge", "canal", "dock", "embankment"})
        story.ChapterBundles[0].AssetBundles.push_back(Pack(place, 1, ContentType::Image, "place.webp", "1"));
    Publish(story);
    BundledGame game(*this);
    ASSERT_TRUE(game.Open(First));
    // Of TL/canal/1/canal.bundle the third part from the end is the name, canal. The chapter's
    // texts are left out by name and the common texts, asked for first, by mid(1); the pictures
    // remain, in the order of their requests.
    const auto asked = [&] {
        QStringList places;
        for (const auto& request : server.Requests())
            if (const auto name = request.path.section('/', -3, -3);
                request.path.contains(".bundle") && name != "texts")
                places += name;
        return places.mid(1).join(' ');
    };
    auto& files = game.game->Get<ILoadImageFromWeb>();
    server.Fail({.path = "/dock/", .kind = "late", .lasts = 6s});
    const QString canal = "assets/canal/place.webp", dock = "assets/dock/place.webp",
                  embankment = "assets/embankment/place.webp", attic = "assets/attic/place.webp";
    // Ends as soon as canal is here. Dock then hangs for 6 s, and embankment isn't asked for until
    // it is done.
    Finish(files.BringAll({canal, dock, embankment}, 1, {}, {}));
    EXPECT_TRUE(files.IsThere(canal));
    Finish(Delay(1s));
    EXPECT_EQ(asked(), "canal dock");
    // Attic doesn't queue behind dock. Canal is here already and isn't asked for again. Bridge,
    // which no call names, comes after all the others.
    files.Want({attic, canal});
    Finish(Delay(1s));
    EXPECT_TRUE(files.IsThere(attic)) << "the reader is there sooner";
    EXPECT_FALSE(files.IsThere(embankment));
    Finish(Delay(6s));
    EXPECT_EQ(asked(), "canal dock attic embankment bridge");
}

TEST_F(BundleEditionsTest, AStoryIsReadInOnePiece)
{
    Publish(1, 1);
    EXPECT_EQ(ReadAnew(), "1 1");
    Publish(2, 1);
    EXPECT_EQ(ReadAnew(), "2 1") << "a correction is there at once";
    // The text of the third edition could be had, but its picture can't, and "3 1" was never
    // published together.
    Publish(3, 3);
    Silence("places_101/3");
    EXPECT_EQ(ReadAnew(), "2 1") << "not without its picture";
    Silence();
    EXPECT_EQ(ReadAnew(), "2 1");
    Publish(4, 4);
    EXPECT_EQ(ReadAnew(), "2 1") << "one more";
    server.EndFaults();
    EXPECT_EQ(ReadAnew(), "4 4");
    // The lists now name lower numbers than those on the device: what they name counts, not the
    // highest number.
    Publish(2, 1);
    EXPECT_EQ(ReadAnew(), "2 1") << "taken back";
    Silence();
    EXPECT_EQ(ReadAnew(), "2 1");
    Publish(5, 5);
    server.EndFaults();
    {
        // The fifth edition can be shown but not kept. So 2 1 must still be whole on the device,
        // for the next reading has nothing else.
        const FullDisk disk;
        EXPECT_EQ(ReadAnew(), "5 5");
    }
    Silence();
    EXPECT_EQ(ReadAnew(), "2 1") << "the disk was full";
}

TEST_F(BundleEditionsTest, NobodyWaitsForALargeCorrectionOnASlowNetwork)
{
    Publish(1, 1);
    EXPECT_EQ(ReadAnew(), "1 1");
    Publish(2, 2);
    server.Fail({.path = "places_101/2", .kind = "slow", .times = 0, .lasts = 30s});
    BundledGame game(*this);
    const auto begin = loop.RealTime();
    EXPECT_EQ(Read(game, First), "1 1");
    EXPECT_LT(loop.RealTime() - begin, 4s);
}

TEST_F(BundleEditionsTest, TheGameMayEndAtAnyMoment)
{
    Publish(1, 1);
    EXPECT_EQ(ReadAnew(), "1 1");
    // Editions 2, 5, 8 and so on to 59, with 1, 2, 4 and up to 29 steps before the game goes: it
    // ends at twenty different points of the opening.
    for (int edition = 2; edition < 60 && !HasFailure(); edition += 3) {
        SCOPED_TRACE(edition);
        Publish(edition, edition);
        {
            BundledGame game(*this);
            const auto opening = game.Bundles().LoadStoryBundles({1, 1}, {});
            for (int steps = edition / 2; steps > 0; --steps)
                Settle(server), loop.Step();
        }
        Silence();
        const auto read = ReadAnew().split(' ');
        // Either edition will do if text and picture agree: "5 5" or an earlier pair, but not "5
        // 2". A chapter that didn't open gives the single word "nothing", whose front and back are
        // equal, hence the second check.
        EXPECT_EQ(read.front(), read.back());
        EXPECT_NE(read.front(), "nothing");
        server.EndFaults();
    }
}

TEST_F(BundleEditionsTest, WhatCantBeHadAnyMoreIsReadInTheNewEditionWhole)
{
    Publish(1, 1);
    EXPECT_EQ(ReadAnew(First), "1 1");
    Publish(2, 2);
    // Chapter 101 is on the device in its first edition and its new picture can't come, so it
    // stays as it was. Chapter 102 hasn't been opened and its first edition is gone from the
    // server, so it has to be read in the second.
    Withdraw(1);
    Silence("places_101");
    EXPECT_EQ(ReadAnew(First), "1 1");
    EXPECT_EQ(ReadAnew(Second), "2 2");
}

// Its bundles here have no tables: a text that a slide names is in none.
TEST_F(BundleEditionsTest, ATextThatTheOriginalLacksIsToldOnce)
{
    std::atomic<int> told = 0;
    const auto log = Log::Listen(
        [&](const Log::Line& line) { told += line.text.contains("no Russian text for 101001 in \"replicas\""); });
    Publish(1, 1);
    BundledGame game(*this);
    for (int opening = 0; opening < 2; ++opening)
        Read(game, First);
    EXPECT_EQ(told, 1);
}

// A story that grows on a device with little room. Both chapters are kept in their first edition
// and dated a week back, beside a file of 100,000 bytes dated yesterday, so by date the bundles
// are the first to go. The Publish here hides those of the base, which is why some calls name the
// base.
struct GrownStoryTest : BundleEditionsTest
{
    GrownStoryTest()
    {
        Publish(1, {1, 1});
        for (const int chapter : {First, Second})
            EXPECT_EQ(ReadAnew(chapter), "1 1");
        for (QDirIterator bundles(cache + "/Bundles", QDir::Files, QDirIterator::Subdirectories); bundles.hasNext();)
            SetDate(bundles.next(), 7);
        WriteFile(yesterdays, QByteArray(100'000, 'x'));
        SetDate(yesterdays, 1);
    }
    // What can't be packed.
    static QByteArray Noise(int size)
    {
        // The default seed gives the same bytes in each run. As they don't shrink, a bundle is at
        // least about as large as the sums in the tests need.
        std::mt19937 random;
        QByteArray noise;
        while (noise.size() < size)
            noise += char(random());
        return noise;
    }
    // With pictures of so many bytes in its chapters.
    void Publish(int edition, std::pair<int, int> sizes) const
    {
        const auto number = QByteArray::number(edition);
        StoryBundlesManifest story{.StoryId = 1,
            .CommonBundles = {Pack("common_texts", edition, ContentType::Text, "items_config.json", "[]")}};
        // A size of 1 gives a picture that is its number alone. With 70,000 that many bytes of
        // noise follow the number, so a reading still begins with "2 2".
        for (const auto& [chapter, size] : {std::pair(First, sizes.first), std::pair(Second, sizes.second)}) {
            const auto id = QByteArray::number(chapter), slide = R"([{"id": 1, "text": ")" + number + R"("}])";
            story.ChapterBundles.push_back({.ChapterId = chapter,
                .AssetBundles = {Pack("texts_" + id, edition, ContentType::Text, "slides_config.json", slide),
                    Pack("places_" + id, edition, ContentType::Image, "place.webp",
                        size > 1 ? number + Noise(size) : number)}});
        }
        BundleEditionsTest::Publish(story);
    }
    static void SetDate(const QString& path, int daysAgo)
    {
        // ReadWrite leaves the content as it is, where WriteOnly would empty the file; setFileTime
        // needs it open.
        QFile file(path);
        file.open(QFile::ReadWrite);
        file.setFileTime(QDateTime::currentDateTime().addDays(-daysAgo), QFile::FileModificationTime);
    }

    const QString cache = tool->Get<FileCacheService>().GetCacheFolderPath(), yesterdays = cache + "/yesterday.webp";
};

TEST_F(GrownStoryTest, CanBeReadAsItWasWhereTheresNoRoomForItAsItIs)
{
    // A picture of 70,000 bytes can't fit into 60,000, whatever is pushed out. The new edition can
    // be read, but the old bundles must not be given up for it: with the server silent they are
    // all there is.
    const SmallDevice device(cache, 60'000);
    Publish(2, {70'000, 70'000});
    EXPECT_TRUE(ReadAnew().startsWith("2 2"));
    Silence();
    for (const int chapter : {First, Second})
        EXPECT_EQ(ReadAnew(chapter), "1 1");
}

TEST_F(GrownStoryTest, FindsNoRoomThoughAPictureThatIsHereIsSeenMeanwhile)
{
    constexpr int third = 103;
    // With canal kept, 60,000 of the 80,000 bytes below are taken. Dock's 50,000 would make it
    // 110,000.
    const auto canal = Pack("canal", 1, ContentType::Image, "place.webp", Noise(60'000)),
               dock = Pack("dock", 1, ContentType::Image, "place.webp", Noise(50'000));
    BundleEditionsTest::Publish({.StoryId = 1,
        .CommonBundles = {Pack("common_texts", 1, ContentType::Text, "items_config.json", "[]")},
        .ChapterBundles = {{.ChapterId = third,
            .AssetBundles = {Pack("texts", 1, ContentType::Text, "slides_config.json", "[]"), canal, dock}}}});
    {
        BundledGame game(*this);
        ASSERT_TRUE(game.Open(third));
        See(game, "canal", "place.webp");
    }
    QFile::remove(yesterdays);
    const SmallDevice device(cache, 80'000);
    BundledGame game(*this);
    ASSERT_TRUE(game.Open(third));
    auto& files = game.game->Get<ILoadImageFromWeb>();
    const QString place = "assets/dock/place.webp";
    // Both calls ask for dock, yet one request goes out, and none follows once there turns out to
    // be no room.
    const auto bringing = files.BringAll({place}, 1, {}, {});
    files.Want({place});
    Finish(bringing);
    Finish(Delay(1s));
    EXPECT_EQ(server.CountRequests("/dock/"), 1);
    EXPECT_FALSE(files.HasRoom());
    // Canal is read from the device. That frees nothing, so HasRoom must not turn true again.
    See(game, "canal", "place.webp");
    EXPECT_FALSE(files.HasRoom());
}

TEST_F(GrownStoryTest, PushesOutNothingThatWasOpenedLaterThanTheChapter)
{
    // The new picture and yesterday's file alone fill the 150,000 bytes, so with the other bundles
    // the second edition would fit only if yesterday's file went. That one is newer than the
    // week-old chapter and has to stay.
    const SmallDevice device(cache, 150'000);
    Publish(2, {1, 50'000});
    // The first request gets no answer, but within the two minutes below it is made again. So it
    // isn't the silence alone that keeps the second edition out.
    server.Fail({.path = "places_102/2", .kind = "silence", .times = 1});
    {
        BundledGame game(*this);
        EXPECT_EQ(Read(game, First), "1 1");
        Finish(game.game->Get<ILoadImageFromWeb>().BringAll({}, 0, {}, {}));
        Finish(Delay(2min));
    }
    EXPECT_GT(server.CountRequests("places_102/2"), 1);
    EXPECT_TRUE(QFile::exists(yesterdays));
    Silence();
    EXPECT_EQ(ReadAnew(), "1 1");
}

TEST_F(BundleEditionsTest, TheWardrobeHasWhatIsSoldAlready)
{
    const auto dress = [this] {
        BundledGame game(*this);
        EXPECT_TRUE(Finish(game.Bundles().LoadStoryBundles({1, 1}, {})));
        EXPECT_TRUE(Finish(game.OpenChapter(First, true)));
        return game.Bundles().GetSlidesDto(1)->front().text;
    };
    Publish(1, 1);
    EXPECT_EQ(ReadAnew(), "1 1");
    Publish(2, 2);
    Silence("places_101/2");
    EXPECT_EQ(dress(), "2");
    EXPECT_EQ(ReadAnew(), "1 1") << "the story is read in one piece";
    // The text of the second edition had come, but not its picture. With nothing more to be had,
    // the wardrobe falls back to the first edition, which is whole.
    Publish(3, 3);
    Silence();
    EXPECT_EQ(dress(), "1");
}

TEST_F(BundleEditionsTest, WhatAnOpenStoryReadsStays)
{
    const auto seeIcon = [this](BundledGame& game) { return See(game, "glossary_articles_icons", "icon.webp"); };
    Publish(1, 1);
    {
        BundledGame game(*this);
        EXPECT_EQ(Read(game, First), "1 1");
        EXPECT_EQ(seeIcon(game), "1");
    }
    BundledGame game(*this);
    auto& bundles = game.Bundles();
    // One game holds two states: this one, and another begun after the second edition is out. The
    // icon isn't looked at until the server is silent, so it can come only from the device, where
    // the game before left it. Opening the second edition must not remove it.
    const auto first = bundles.BeginAnother();
    EXPECT_EQ(Read(game, First), "1 1");
    Publish(2, 2);
    bundles.BeginAnother();
    EXPECT_EQ(Read(game, First), "2 2");
    Silence();
    bundles.Show(first);
    EXPECT_EQ(seeIcon(game), "1");
}

// The card of a story, with its picture. Each edition brings another story.
struct CardEditionsTest : BundleEditionsTest
{
    CardEditionsTest()
    {
        Publish(1, 1);
        QDir(root).mkpath("MainMenu");
        PublishCard(1);
    }
    void PublishCard(int edition) const
    {
        const auto pack = [&](const QString& address, const QByteArray& bytes) {
            // In edition 2 the banner goes into banner_2.bundle with the hash 2. Its address stays
            // the same, so bundle name and hash are what tell editions apart.
            const auto file = address.section('/', -1), version = QString::number(edition);
            const BundleInfo entry{file, address, file.section('.', 0, 0) + '_' + version + ".bundle", version};
            Bundle::Write(root + "MainMenu/" + entry.BundleName, {{address, bytes}});
            return entry;
        };
        const StoryCardConfig card{.Id = 1, .Name = QString::number(edition)};
        // Built anew each time: the second list has the stories 1 and 102, but no longer 101.
        Catalog catalogue;
        catalogue.Configs.insert_or_assign(1, pack(place + "StoryCardConfig_1.asset", Json::Write(card)));
        catalogue.Configs.insert_or_assign(100 + edition, pack("another/StoryCardConfig.asset", Json::Write(card)));
        catalogue.Assets.insert_or_assign(banner, pack(banner, QByteArray::number(edition)));
        WriteFile(root + "MainMenu/menu_assets_catalog.json", Json::Write(catalogue));
    }
    // What the card shows at first; the newer edition comes behind it.
    QString See()
    {
        BundledGame game(*this);
        const auto seen = See(game);
        Finish(Delay(10s));
        return seen;
    }
    QString See(BundledGame& game)
    {
        auto& menu = game.game->Get<MenuAssetBundlesService>();
        const auto card = Finish(menu.GetStoryConfig(1));
        const auto picture = Finish(menu.FindAsset(banner, AssetKind::Picture));
        return (card ? card->Name : "-") + ' ' + (picture ? picture.Read() : "-");
    }

    const QString place = "Assets/AssetBundles/MainMenu/StoryCardAssets_1/", banner = place + "banner.webp";
};

TEST_F(CardEditionsTest, NothingIsLostWhileACorrectionCantBeFetched)
{
    EXPECT_EQ(See(), "1 1");
    PublishCard(2);
    Silence();
    EXPECT_EQ(See(), "1 1");
    server.EndFaults();
    // Too late for the first look, but well within the 10 s that See stays. So this game shows the
    // first edition and keeps the second, which the next one shows with the server silent.
    server.Fail({.path = ".bundle", .kind = "late", .times = 0, .lasts = 3s});
    EXPECT_EQ(See(), "1 1") << "nobody waits for it";
    Silence();
    EXPECT_EQ(See(), "2 2");
    server.EndFaults();
    PublishCard(3);
    EXPECT_EQ(See(), "3 3") << "at once";
}

TEST_F(CardEditionsTest, ANewStoryWaitsForNoCorrection)
{
    EXPECT_EQ(See(), "1 1");
    PublishCard(2);
    // Holds back the correction of story 1 by its picture. Story 102 is only in the new list and
    // has no older edition to show, so it must come without waiting for that.
    Silence("banner_2");
    BundledGame game(*this);
    EXPECT_EQ(See(game), "1 1");
    EXPECT_TRUE(Finish(game.game->Get<MenuAssetBundlesService>().GetStoryConfig(102)));
}

TEST_F(CardEditionsTest, APictureThatCantBeKeptHidesNothingNew)
{
    EXPECT_EQ(See(), "1 1");
    PublishCard(2);
    {
        const FullDisk disk;
        server.Fail({.path = ".bundle", .kind = "late", .times = 0, .lasts = 3s});
        BundledGame game(*this);
        EXPECT_EQ(See(game), "1 1");
        Finish(Delay(20s));
        EXPECT_EQ(See(game), "2 2") << "the disk is full";
        EXPECT_LT(server.CountRequests("banner_2"), 4) << "it is fetched when it is seen, not again and again";
        server.EndFaults();
    }
    // The list stays as it is and only the file is replaced. The new name has to show without a
    // picture, rather than the old card staying.
    WriteFile(root + "MainMenu/banner_2.bundle", "damaged on its way to the content network");
    BundledGame game(*this);
    See(game);
    Finish(Delay(20s));
    EXPECT_EQ(See(game), "2 -");
}

} // namespace
