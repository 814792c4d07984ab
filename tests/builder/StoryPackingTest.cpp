/*
 * Publishes a chapter full of large sound files and checks into which bundles they go, in which
 * order the list names them and which ones players have to fetch again. The tests record sounds
 * and edit slides in the source content, call Publish() and compare the addresses that it returns;
 * ExpectMusic() then lets a player look up what the slides name. The published folder carries over
 * from one Publish() to the next, so the versions and numbers expected later in a test depend on
 * the steps before them.
 */
#include "tests/builder/BuilderFixture.h"

#include "content/bundles/AssetBundleService.h"

using namespace Code;
using namespace testing;

namespace {

// A chapter with a piece of music for every other slide, each of a megabyte.
struct StoryPackingTest : BuilderFixture
{
    // First is the index of the first slide that gets a piece of its own. With two slides for each
    // of 12 pieces, slides 12 and 13 name 1.mp3, slides 34 and 35 name 12.mp3, and the chapter
    // needs 36 slides.
    static constexpr int Pieces = 12, First = 12;

    StoryPackingTest()
    {
        content.Shorten(401, First + 2 * Pieces);
        for (int piece = 1; piece <= Pieces; ++piece)
            Record(QString::number(piece), "tram");
        EditSlides([](std::vector<Json::Value>& slides) {
            for (int i = 0; i < 2 * Pieces; ++i)
                slides[size_t(First + i)].Set("music", QString("/audio/music/%1.mp3").arg(i / 2 + 1));
        });
    }
    void Record(const QString& name, const char* like) const
    {
        const auto music = content.OwnMedia() + "/audio/music/";
        WriteFile(music + name + ".mp3", ReadFile(music + like + ".mp3"));
    }
    void EditSlides(const std::function<void(std::vector<Json::Value>&)>& edit) const
    {
        // Both languages get the same edit, or the translated slides would go on naming another
        // piece.
        for (const char* table : {"Slides/401", "Slides/401.en"}) {
            auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath(table))).value();
            edit(slides.EditItems());
            WriteFile(content.ListPath(table), Json::Write(slides));
        }
    }
    QString Published(const QString& path) const { return folder.filePath("lamplight/bundles/Prod/Android/" + path); }
    StoryBundlesManifest List() const
    {
        return Json::Read<StoryBundlesManifest>(ReadFile(Published("TLT/StoryBundlesManifest.json"))).value();
    }
    // Builds the chapter, and returns the addresses of its bundles of music in the order in which players get them.
    QStringList Publish()
    {
        Finish(Builder().Build(Story(4), {}));
        const auto list = List();
        QStringList music;
        // TLT/TLT_1/1/audios_tlt_1.bundle becomes 1/audios_tlt_1, the version and the name. A
        // bundle that players can keep shows the same pair as before, a repacked one another
        // number in front.
        for (const auto& bundle : list.ChapterBundles[0].AssetBundles)
            if (bundle.BundleName.startsWith("audios_tlt"))
                music += bundle.Url.section('/', 2).chopped(int(qstrlen(".bundle")));
        return music;
    }
    // Everything that slides name lies in the very bundle that they name.
    void ExpectMusic()
    {
        BundledGame player(*this);
        // A failed ASSERT_TRUE leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(player.Open(401));
        player.AwaitRest();
        const auto slides = player.Bundles().GetSlidesDto(4);
        for (const auto& slide : *slides)
            EXPECT_EQ(Finish(player.game->Get<AssetBundleService>().FindAsset(slide.music, AssetKind::Sound)).Address,
                slide.music);
    }
    // As it was published when all that the first slides don't need lay in one bundle.
    void PackAsBefore() const
    {
        auto list = List();
        auto& bundles = list.ChapterBundles[0].AssetBundles;
        // The underscore at the end spares audios_tlt_1 itself, and the flag spares what is
        // preloaded.
        const auto isPart = [](const auto& bundle) {
            return bundle.BundleName.startsWith("audios_tlt_1_") && !bundle.PreloadBundle;
        };
        // Digits have to stand before the slash, so audios_tlt_1_3/ becomes audios_tlt_1/ while
        // audios_tlt_1_preload/ stays.
        const QRegularExpression part("audios_tlt_1_[0-9]+/");
        std::map<QString, QByteArray> music;
        for (const auto& bundle : bundles) {
            const auto path = Published(bundle.Url);
            const auto packed = Bundle::Open(ReadFile(path));
            const bool isText = Is(bundle.ContentType, ContentType::Text);
            std::map<QString, QByteArray> texts;
            // Slides name the bundle along with the piece, so the addresses inside the texts have
            // to be rewritten together with those of the music.
            for (const auto& address : packed->GetAllAssetNames())
                if (isText)
                    texts[address] = QString(packed->Read(address)).replace(part, "audios_tlt_1/").toUtf8();
                else if (isPart(bundle) || bundle.BundleName == "audios_tlt_1")
                    music[QString(address).replace(part, "audios_tlt_1/")] = packed->Read(address);
            if (isText)
                Bundle::Write(path, texts);
        }
        // The merged bundle takes the place of version 1 of audios_tlt_1, whose entry stays in the
        // list when those of the other parts are erased.
        Bundle::Write(Published("TLT/TLT_1/1/audios_tlt_1.bundle"), music);
        std::erase_if(bundles, isPart);
        WriteFile(Published("TLT/StoryBundlesManifest.json"), Json::Write(list));
        // What lies beside the published folder goes too, so the next build can't take the split
        // packing from there.
        QDir(folder.filePath("lamplight/AssetBundles")).removeRecursively();
    }
};

TEST_F(StoryPackingTest, WhatIsLargeComesInTheOrderOfReadingAndStaysWhereItIs)
{
    EXPECT_THAT(Publish(), ElementsAre("1/audios_tlt_1_preload", "1/audios_tlt_1", "1/audios_tlt_1_2",
                               "1/audios_tlt_1_3", "1/audios_tlt_1_4"));
    ExpectMusic();

    Record("new", "ball");
    // Slide 21 is the second one with piece 5. The new piece gets the next free number, 5, and
    // version 2, but it is listed where it is heard, before audios_tlt_1_3.
    EditSlides([](auto& slides) { slides[First + 9].Set("music", "/audio/music/new.mp3"); });
    EXPECT_THAT(Publish(), ElementsAre("1/audios_tlt_1_preload", "1/audios_tlt_1", "1/audios_tlt_1_2",
                               "2/audios_tlt_1_5", "1/audios_tlt_1_3", "1/audios_tlt_1_4"));
    ExpectMusic();

    Record("12", "ball"); // corrected
    // Only the bundle that holds piece 12 gets a new version; it keeps its number and its place.
    EXPECT_THAT(Publish(), ElementsAre("1/audios_tlt_1_preload", "1/audios_tlt_1", "1/audios_tlt_1_2",
                               "2/audios_tlt_1_5", "1/audios_tlt_1_3", "3/audios_tlt_1_4"));

    // The first piece is heard earlier now, and those from the seventh on nowhere.
    EditSlides([](auto& slides) {
        slides[5].Set("music", "/audio/music/1.mp3");
        // Slides 24 to 35 had pieces 7 to 12. The bundles 3 and 4 leave the list, and the others
        // keep their addresses.
        for (int i = First + 12; i < First + 2 * Pieces; ++i)
            slides[size_t(i)].Set("music", "/audio/music/tram.mp3");
    });
    EXPECT_THAT(Publish(), ElementsAre("1/audios_tlt_1_preload", "4/audios_tlt_1_preload_2", "1/audios_tlt_1",
                               "1/audios_tlt_1_2", "2/audios_tlt_1_5"));
    ExpectMusic();
    const auto list = ReadFile(Published("TLT/StoryBundlesManifest.json"));
    Publish();
    // Publishing again without an edit has to give the same list byte for byte.
    EXPECT_EQ(ReadFile(Published("TLT/StoryBundlesManifest.json")), list);
}

TEST_F(StoryPackingTest, WhatLiesInOneBundleIsPackedAnewOnceItHasToBeFetchedAnyway)
{
    Publish();
    PackAsBefore();
    ExpectMusic();
    // The large bundle isn't split for its own sake, since players would have to fetch again what
    // they already have.
    EXPECT_THAT(Publish(), ElementsAre("1/audios_tlt_1_preload", "1/audios_tlt_1"));
    Record("new", "ball");
    EditSlides([](auto& slides) { slides[First + 9].Set("music", "/audio/music/new.mp3"); });
    // The list doesn't name the former parts any more, so number 2 is free for the new piece.
    EXPECT_THAT(Publish(), ElementsAre("1/audios_tlt_1_preload", "1/audios_tlt_1", "3/audios_tlt_1_2"));
    ExpectMusic();
    Record("12", "ball");
    // Piece 12 lies in the large bundle, so that one changes in any case and is split now. Its
    // other parts get 3, 4 and 5, because 2 is taken by the new piece, which stays at version 3.
    EXPECT_THAT(Publish(), ElementsAre("1/audios_tlt_1_preload", "4/audios_tlt_1", "4/audios_tlt_1_3",
                               "3/audios_tlt_1_2", "4/audios_tlt_1_4", "4/audios_tlt_1_5"));
    ExpectMusic();
}

} // namespace
