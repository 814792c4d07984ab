/*
 * Plays two machines that build the same story and catalogues and publish into one folder, and
 * checks whose build the players end up with. Change and Say edit the sources, which both machines
 * share, and WorkOn switches between the machines. Building and publishing are separate calls, and
 * their order across the machines is what each test is about. The publishing helpers return only
 * the failures told, so an empty string means that nothing was held back or found outdated.
 * Players and Line then read back what was published.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "builder/catalogues/PostersAssetsDownloader.h"
#include "builder/catalogues/PublishedCatalogue.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BuildOrder.h"

using namespace Code;
using namespace testing;

namespace {

// Two who build the same on machines of their own, and publish into one folder.
struct ColleaguesTest : BuilderFixture
{
    ColleaguesTest()
    {
        content.Shorten(401, 3);
        content.AnnounceStories();
    }
    std::vector<ICatalogueSource*> Sources()
    {
        return {&tool->Get<PostersAssetsDownloader>(), &tool->Get<MenuAssetsDownloader>(),
            &tool->Get<OutfitsAssetsDownloader>()};
    }
    void BuildCatalogues()
    {
        for (auto* source : Sources())
            Finish(tool->Get<CatalogueBuilder>().Build(source->Group(), Finish(source->GetItems({})), {}));
    }
    // Collects the lines of kind Failure that are told while work runs, each with a line break.
    // The work has to finish its tasks itself, because listening ends when this returns.
    QString Listen(const std::function<void()>& work)
    {
        QString said;
        const auto listening = tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) {
            if (line.LineKind == JobLog::Kind::Failure)
                said += line.Text + '\n';
        });
        work();
        return said;
    }
    // What stays out.
    QString PublishCatalogues()
    {
        return Listen([this] {
            for (auto* source : Sources())
                Finish(tool->Get<CatalogueBuilder>().Publish(source->Group(), {}));
        });
    }
    QString PublishStory()
    {
        return Listen([this] { Finish(Builder().Publish(Story(4).Story, {})); });
    }
    // Opens the published catalogue anew on each call, so a test sees what lies there now and not
    // what it read before.
    Json::Value Read(const CatalogueKind& kind, int id)
    {
        return PublishedCatalogue(tool->Get<Workplace>().Published(), kind.Group).Read(kind, id);
    }
    // Whether the first poster is seen, and what the first story and its first outfit are called.
    QString Players()
    {
        // Three values joined by spaces: "0 Потом Другой" means that poster 1 is hidden, card 1 is
        // called Потом and the first outfit Другой.
        return QString::number(Read(PosterKind, 1)["Enabled"].Bool()) + ' ' + Read(StoryCardKind, 1)["Name"].Text() +
               ' ' + Read(OutfitSetKind, 1)["OutfitNames"][0]["Value"].Text();
    }
    void Change(const char* list, const char* field, const Json::Value& value) const
    {
        content.Change(list, [=](auto& record) {
            // Some lists spell the key Id and others id, so the record is asked which one it has.
            // Only record 1 is changed.
            if (record[record.Has(u"Id") ? "Id" : "id"].Int() == 1)
                record.Set(field, value);
        });
    }
    void Say(const QString& text) const
    {
        // Changes the first slide of the Russian list, whose text Line reads back as replica
        // 401001.
        auto slides = Json::Read<Json::Value>(ReadFile(content.ListPath("Slides/401"))).value();
        slides.EditItems()[0].Set("text", text);
        WriteFile(content.ListPath("Slides/401"), Json::Write(slides));
    }
    QString Line()
    {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(401));
        return player.Bundles().GetText("replicas", 401001, "ru");
    }
    // As a version of the tool publishes that knows nothing of the order.
    void PublishAsBefore(const CatalogueGroup& group)
    {
        // The notes are kept aside and put back after publishing. What remains is a new catalogue
        // beside notes that still describe the one before it.
        const auto notes = folder.filePath("lamplight/bundles/Prod/Android/" + BuildOrder::NotesOf(ListPathOf(group)));
        const auto before = ReadFile(notes);
        Finish(tool->Get<CatalogueBuilder>().Publish(group, {}));
        WriteFile(notes, before);
    }
};

TEST_F(ColleaguesTest, AnOlderBuildOfPostersCardsAndOutfitsTakesNothingBack)
{
    BuildCatalogues();
    EXPECT_EQ(PublishCatalogues(), "");
    Change("Stories", "name", "Сначала");
    // This build isn't published yet. It becomes the older one as soon as the second machine
    // builds.
    BuildCatalogues();
    WorkOn("second");
    Change("PosterCarousel", "Enabled", false);
    Change("Stories", "name", "Потом");
    Change("WardrobeEntities", "name", "Другой");
    BuildCatalogues();
    EXPECT_EQ(PublishCatalogues(), "");
    EXPECT_EQ(Players(), "0 Потом Другой");

    WorkOn("first");
    const auto said = PublishCatalogues();
    EXPECT_EQ(Players(), "0 Потом Другой");
    for (const char* told : {"постер 1", "карточка истории 1", "наряд 1"})
        EXPECT_TRUE(said.contains(told + QString(": у игроков другая сборка"))) << said.toStdString();
    // One failure for each of the three changed records. Records that are equal in both builds
    // mustn't be told, though they come from the older build as well.
    EXPECT_EQ(said.count('\n'), 3) << "the others are the same: " << said.toStdString();

    Change("Stories", "name", "Наконец");
    // Built after the other's publication, so this time the first machine has the later build and
    // it goes out without a complaint.
    BuildCatalogues();
    EXPECT_EQ(PublishCatalogues(), "");
    EXPECT_EQ(Players(), "0 Наконец Другой");
    WorkOn("second");
    // The second machine still holds its earlier build, which has been replaced by now. Publishing
    // it again must neither complain nor bring the old names back.
    EXPECT_EQ(PublishCatalogues(), "") << "it was published before";
    EXPECT_EQ(Players(), "0 Наконец Другой");
}

TEST_F(ColleaguesTest, WhatAnOlderVersionOfTheToolPublishesGivesWayOnlyToWhoeverHasSeenIt)
{
    auto& posters = tool->Get<PostersAssetsDownloader>();
    const auto build = [&] {
        Finish(tool->Get<CatalogueBuilder>().Build(PostersGroup, Finish(posters.GetItems({})), {}));
    };
    build();
    Finish(tool->Get<CatalogueBuilder>().Publish(PostersGroup, {}));
    const auto isSeen = [&] { return Read(PosterKind, 1)["Enabled"].Bool(); };
    // Gives the first machine a build that differs from what it has published and is older than
    // the other's.
    Change("PosterCarousel", "Order", 7);
    build();
    WorkOn("second");
    Change("PosterCarousel", "Enabled", false);
    build();
    PublishAsBefore(PostersGroup);
    EXPECT_FALSE(isSeen());
    WorkOn("first");
    // The notes tell nothing of the other's publication, and still this build, made before it,
    // mustn't replace it.
    Finish(tool->Get<CatalogueBuilder>().Publish(PostersGroup, {}));
    EXPECT_FALSE(isSeen());
    Change("PosterCarousel", "Enabled", true);
    // Building again after the other has published is what counts as having seen it, so the poster
    // may be shown again.
    build();
    Finish(tool->Get<CatalogueBuilder>().Publish(PostersGroup, {}));
    EXPECT_TRUE(isSeen());
}

// However often the other one has built in the same minute, which makes the version a later one.
TEST_F(ColleaguesTest, OfAChapterWhatWasReadLaterCounts)
{
    Finish(Builder().Build(Story(4), {}));
    // The first machine builds three times more and the second only once, but later. Were the
    // number of builds to decide, "Три" would win over "Потом".
    for (const char* line : {"Раз", "Два", "Три"}) {
        Say(line);
        BuildChapter(Story(4), 401);
    }
    WorkOn("second");
    Say("Потом");
    BuildChapter(Story(4), 401);
    EXPECT_EQ(PublishStory(), "");
    EXPECT_EQ(Line(), "Потом");
    WorkOn("first");
    EXPECT_TRUE(PublishStory().contains("Серия 1, не всё вышло: у игроков другая сборка"));
    EXPECT_EQ(Line(), "Потом");
    // The sources are shared and still say "Потом", so the new build equals what players have and
    // nothing is held back.
    BuildChapter(Story(4), 401);
    EXPECT_EQ(PublishStory(), "") << "the same";
}

TEST_F(ColleaguesTest, WhatWasCorrectedAndNotBuiltIsToldWithItsButton)
{
    Finish(Builder().Build(Story(4), {}));
    EXPECT_EQ(PublishStory(), "");
    Say("Исправлено");
    // The placeholder takes a further button to press. It stays empty when building the chapter is
    // enough.
    const auto told = QString("Серия 1: игроки ещё не видят правок в Slides/401. Поможет %1«Собрать серию 1 (ru)»\n");
    EXPECT_EQ(PublishStory(), told.arg(""));
    // Built without the replica text, the chapter keeps its old lines. The correction remains
    // unseen, and the advice now has to name the button for the text as well.
    BuildChapter(Story(4), 401, {.IsReplicaText = false});
    EXPECT_EQ(PublishStory(), told.arg("«Реплики», "));
    WorkOn("second");
    BuildChapter(Story(4), 401);
    EXPECT_EQ(PublishStory(), "");
    WorkOn("first");
    // The first machine never built the corrected text itself. What counts is that the published
    // chapter has it.
    EXPECT_EQ(PublishStory(), "") << "players have it from somebody else";

    BuildCatalogues();
    EXPECT_EQ(PublishCatalogues(), "");
    Change("PosterCarousel", "Enabled", false);
    auto& posters = tool->Get<PostersAssetsDownloader>();
    const auto tellOld = [&] { Finish(tool->Get<CatalogueBuilder>().TellOld(posters, "Постеры", 4, {})); };
    EXPECT_TRUE(Listen(tellOld).startsWith("Игроки ещё не видят правок: «"));
    BuildCatalogues();
    EXPECT_EQ(PublishCatalogues(), "");
    EXPECT_EQ(Listen(tellOld), "");
}

TEST_F(ColleaguesTest, ACorrectionThatWasTakenBackIsToldAsLongAsPlayersHaveIt)
{
    auto& posters = tool->Get<PostersAssetsDownloader>();
    // With false nothing is built, and the machine publishes what it had from before.
    const auto publish = [&](bool isBuilt) {
        if (isBuilt) {
            BuildChapter(Story(4), 401);
            Finish(tool->Get<CatalogueBuilder>().Build(PostersGroup, Finish(posters.GetItems({})), {}));
        }
        return PublishStory() + Listen([&] {
            Finish(tool->Get<CatalogueBuilder>().Publish(PostersGroup, {}));
            Finish(tool->Get<CatalogueBuilder>().TellOld(posters, "Постеры", 4, {}));
        });
    };
    Finish(Builder().Build(Story(4), {}));
    EXPECT_EQ(publish(true), "");
    WorkOn("second");
    const auto before = ReadFile(content.ListPath("Slides/401"));
    Say("Исправлено");
    Change("PosterCarousel", "Enabled", false);
    EXPECT_EQ(publish(true), "");
    WorkOn("first");
    WriteFile(content.ListPath("Slides/401"), before);
    Change("PosterCarousel", "Enabled", true);
    // The sources are again what the first machine built from, but players have the second's later
    // build. So the difference is told against what is published, not against the machine's own
    // build.
    EXPECT_EQ(publish(false), "Серия 1: игроки ещё не видят правок в Slides/401. Поможет «Собрать серию 1 (ru)»\n"
                              "Игроки ещё не видят правок: «Фонарщица». Поможет «Постеры»\n");
    EXPECT_EQ(publish(true), "");
    EXPECT_NE(Line(), "Исправлено");
}

// Its lines come from the version before the other's.
TEST_F(ColleaguesTest, WhatABuildCopiesIsNoNewerThanWhereItComesFrom)
{
    Finish(Builder().Build(Story(4), {}));
    WorkOn("second");
    Say("Исправлено");
    BuildChapter(Story(4), 401);
    WorkOn("first");
    // The last build of all, but its lines are copied from the first machine's build before the
    // correction, and they keep that age. Otherwise it would count as newer than "Исправлено" and
    // take it back.
    BuildChapter(Story(4), 401, {.IsReplicaText = false});
    WorkOn("second");
    EXPECT_EQ(PublishStory(), "");
    WorkOn("first");
    EXPECT_TRUE(PublishStory().contains("Серия 1, не всё вышло"));
    EXPECT_EQ(Line(), "Исправлено");
}

} // namespace
