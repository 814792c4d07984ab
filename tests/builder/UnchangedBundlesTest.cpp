/*
 * Compares the published folder byte for byte before and after builds to see that only changed
 * content gets new bundles. Published() takes a snapshot, ChangedSince() names what differs from
 * it, and Texts() looks up a bundle in the list of the story. Tests switch between machines with
 * WorkOn(), while the content and the published folder are shared, so a machine may hold a build
 * that is older than what is published.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/BuildAll.h"
#include "platform/Bundle.h"

using namespace Code;
using namespace testing;

namespace {

// What readers have on their devices, they fetch again only when something in it has changed.
struct UnchangedBundlesTest : BuilderFixture
{
    using Files = std::map<QString, QByteArray>;

    UnchangedBundlesTest()
    {
        content.Shorten(401, 3);
        // Only story 4 stays enabled, which keeps BuildAll() to the story under test.
        content.Change("Stories", [](auto& story) { story.Set("enabled", story["id"].Int() == 4); });
    }
    Files Published() const
    {
        // Paths are kept relative to this folder, in the same form as a bundle's Url, so the two
        // can be compared.
        const auto root = folder.filePath("lamplight/bundles/Prod/Android/");
        Files published;
        for (QDirIterator files(root, {"*.json", "*.bundle"}, QDir::Files, QDirIterator::Subdirectories);
            files.hasNext();)
            if (const auto path = files.next(); true)
                published[path.mid(root.size())] = ReadFile(path);
        return published;
    }
    QStringList ChangedSince(const Files& before) const
    {
        QStringList changed;
        // Looks only at what is there now: a new file or other bytes count, a file that has
        // disappeared doesn't.
        for (const auto& [path, bytes] : Published())
            if (const auto known = before.find(path); known == before.end() || known->second != bytes)
                changed += path;
        return changed;
    }
    AssetBundlesData Texts(ContentType kind = ContentType::Text) const
    {
        const auto list = Json::Read<StoryBundlesManifest>(Published()["TLT/StoryBundlesManifest.json"]).value();
        // The first chapter listed has to have a bundle of this kind, since the result of the
        // search is used as it is.
        return *std::ranges::find(list.ChapterBundles[0].AssetBundles, NameOf(kind), &AssetBundlesData::ContentType);
    }
    void Say(const QString& text) const
    {
        // Changes the first line in the original language only; the translated list stays as it
        // is.
        auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath("Slides/401"))).value();
        slides.EditItems()[0].Set("text", text);
        WriteFile(content.ListPath("Slides/401"), Json::Write(slides));
    }
};

TEST_F(UnchangedBundlesTest, OnlyWhatHasChangedIsPublishedAnew)
{
    const auto build = [this] { Finish(BuildAll(*tool)); };
    build();
    const auto published = Published();
    const auto texts = Texts();
    // Another machine that builds from the same content has to arrive at the same bytes, or
    // readers would fetch everything again each time somebody else builds.
    for (const char* machine : {"first", "second"}) {
        WorkOn(machine);
        build();
        EXPECT_THAT(ChangedSince(published), IsEmpty()) << machine;
    }
    const auto line = Json::Read<Json::Value>(ReadFile(content.ListPath("Slides/401"))).value()[0]["text"].Text();
    Say("Исправлено");
    build();
    EXPECT_THAT(ChangedSince(published), UnorderedElementsAre(QString("TLT/StoryBundlesManifest.json"), Texts().Url,
                                             Texts(ContentType::LocalizedText).Url))
        << "a translation tells from which lines it was made";
    // Kept to show that the address given out next wasn't in use at this point.
    const auto corrected = Published();
    const auto version = Texts().LastVersion;
    EXPECT_GT(version, texts.LastVersion);

    Say(line); // some devices may still have the first version
    build();
    // The words are the old ones, but they come under a higher version and a fresh address. If a
    // number were used twice, a device couldn't tell which text it has.
    EXPECT_GT(Texts().LastVersion, version);
    EXPECT_FALSE(corrected.contains(Texts().Url));
}

TEST_F(UnchangedBundlesTest, PicturesThatSomebodyHasDamagedOrRemovedComeAnew)
{
    const auto build = [this] { Finish(Builder().Build(Story(4), {})); };
    build();
    for (const char* what : {"damaged", "removed"}) {
        WorkOn(what);
        // Taken from the list before the build. Afterwards the address is looked up again, because
        // the new bundle may lie at another one.
        const auto url = Texts(ContentType::Image).Url;
        const auto path = folder.filePath("lamplight/bundles/Prod/Android/" + url);
        // The file is removed in both rounds; only the damaged one is then written again, with two
        // bytes that can't be opened as a bundle.
        if (QFile::remove(path); what == QString("damaged"))
            WriteFile(path, "PK");
        build();
        EXPECT_NO_THROW(Bundle::Open(Published()[Texts(ContentType::Image).Url])) << what;
    }
}

TEST_F(UnchangedBundlesTest, WhoBuildsWithoutAnyChangeTakesNobodysCorrectionBack)
{
    const auto build = [this] { Finish(Builder().Build(Story(4), {})); };
    build();
    build();
    WorkOn("second");
    Say("Исправлено");
    build();
    const auto corrected = Published();
    WorkOn("first");
    // The first machine publishes what it built before the correction. It has changed nothing
    // since its last build, so the corrected text has to stay.
    Finish(Builder().Publish(Story(4).Story, {}));
    EXPECT_THAT(ChangedSince(corrected), IsEmpty());
}

TEST_F(UnchangedBundlesTest, OfTwoMachinesTheOneThatHasReadTheLaterCorrectionsCounts)
{
    Finish(Builder().Build(Story(4), {}));
    const auto buildOn = [this](const char* machine, const char* text) {
        WorkOn(machine);
        Say(text);
        BuildChapter(Story(4), 401);
        BuildChapter(Story(4), 401, {.Locale = "en"});
        // Time passes between the builds, so that it is clear which machine has read its content
        // later.
        Finish(Delay(5min));
    };
    const auto publishOn = [this](const char* machine) {
        WorkOn(machine);
        Finish(Builder().Publish(Story(4).Story, {}));
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(401));
        return player.Bundles().GetText("replicas", 401001, "ru");
    };
    // Both make the same version.
    buildOn("second", "Раньше");
    buildOn("third", "Позже");
    // The later build is published first. The earlier one comes after it and mustn't bring its
    // text back.
    EXPECT_EQ(publishOn("third"), "Позже");
    EXPECT_EQ(publishOn("second"), "Позже");
    buildOn("fourth", "Снова раньше");
    buildOn("fifth", "Снова позже");
    // This time they are published in the order in which they were built, so each text takes
    // effect in turn.
    EXPECT_EQ(publishOn("fourth"), "Снова раньше");
    EXPECT_EQ(publishOn("fifth"), "Снова позже");
    const auto published = Published();
    // Publishing the same build a second time leaves every file as it is.
    publishOn("fifth");
    EXPECT_THAT(ChangedSince(published), IsEmpty());
}

TEST_F(UnchangedBundlesTest, AChapterThatGetsAnotherNumberKeepsItsBundles)
{
    const auto build = [this] {
        Finish(Builder().Build(Story(4), {}));
        const auto list = Json::Read<StoryBundlesManifest>(Published()["TLT/StoryBundlesManifest.json"]).value();
        // Sorted by id and not by number, as the numbers are what the test changes.
        std::map<int, QStringList> addresses;
        for (const auto& chapter : list.ChapterBundles)
            for (const auto& bundle : chapter.AssetBundles)
                addresses[chapter.ChapterId] += bundle.Url;
        return addresses;
    };
    const auto order = [this](const std::map<int, int>& orders) {
        auto chapters = Json::Read<Json::Value>(ReadFile(content.ListPath("Chapters/4"))).value();
        auto ordered = Json::Value::Array();
        // The map is sorted by id, so entries are written in that order, and only their field
        // "order" tells the number. Each is a copy of the first chapter's entry.
        for (const auto& [id, number] : orders)
            ordered.Add(Json::Value(chapters[0]).Set("id", id).Set("order", number));
        WriteFile(content.ListPath("Chapters/4"), Json::Write(ordered));
    };
    auto published = build();
    // Chapter 402 says the same as 401, yet its bundles have to get addresses of their own.
    for (const char* list : {"Slides/%1", "Slides/%1.en", "Emotions/%1", "Bodies/%1"})
        QFile::copy(content.ListPath(QString(list).arg(401)), content.ListPath(QString(list).arg(402)));
    order({{401, 2}, {402, 1}});
    auto moved = build();
    EXPECT_EQ(moved[401], published[401]);
    EXPECT_EQ(moved[402].size(), moved[401].size());
    EXPECT_NE(moved[402], moved[401]);
    // Both chapters change their numbers now, and still no address may change.
    order({{401, 1}, {402, 2}});
    EXPECT_EQ(build(), moved);

    // It is withdrawn, and comes back with another text, from another machine.
    const auto version = Texts().LastVersion;
    order({{402, 1}});
    build();
    WorkOn("second");
    Say("Исправлено");
    Finish(Delay(1min));
    order({{401, 1}, {402, 2}});
    build();
    EXPECT_GT(Texts().LastVersion, version);
}

} // namespace
