/*
 * Plays the builder's window by script against a local server, with steps that tap, wait and
 * expect texts. The fixture starts the whole program on a temporary folder, and a script line that
 * begins with "server" changes the server's behaviour in the middle of play. After a script the
 * tests look at files, locks or items of the window for what the script can't tell. One test needs
 * no window and checks only the model of the log.
 */
#include "builder/BuilderBindings.h"
#include "builder/ui/JobLogModel.h"
#include "core/AppSettingsConfig.h"
#include "devserver/GameServer.h"
#include "platform/FileLock.h"
#include "platform/Journey.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "start/Game.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/support/Await.h"
#include "tests/support/FindItem.h"
#include "tests/support/SteppedAnimations.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct BuilderWindowTest : Test
{
    BuilderWindowTest()
    {
        Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG"));
        // Set before the builder is bound and the scene starts, so that its files land in the
        // temporary folder, where the tests look for them.
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        BindBuilder(game->Application());
        game->Application().Get<Scenes>().Add("Scenes/BundleDownloaderScene", BindBuilderScene);
        journey.PlayIn(game->Window());
        journey.SetPatience(3min);
        journey.SavePicturesTo(qEnvironmentVariable("LAMPLIGHT_PICTURES"));
        // The rest of such a line goes to the server as it stands, for example "faults off", and
        // the script goes on at once.
        journey.Handle("server", [this](const QString& command) {
            server.Control(command);
            return Finished();
        });
        game->Start("Scenes/BundleDownloaderScene");
    }
    ~BuilderWindowTest() override
    {
        // The journey is declared last and would otherwise be destroyed before the game whose
        // window it plays in. Printing comes back only after the game has closed.
        game.reset();
        Log::SetPrinting(true);
    }
    void Play(const QString& steps) { EXPECT_NO_THROW(Await(journey.Play(steps), server)); }

    FrameLoop loop;
    SteppedAnimations animations{loop};
    QTemporaryDir folder;
    // The order of these members matters: the server needs the content's path, and the game needs
    // the server's addresses.
    OwnContent content;
    GameServer server{{.content = content.Path()}};
    std::optional<Game> game{std::in_place,
        ServerAddresses{server.Url(0), server.Url(1), server.Url(2), server.Url(3), {server.ContentUrl(0)}},
        AppSettingsConfig()};
    Journey journey;
};

// A failure drops the file lines before it. Of four lines written, "a.webp" and "b.webp" go, and
// the failure and the file after it remain.
TEST(JobLogModelTest, FilesGiveWayToWhatIsToBeCorrected)
{
    JobLog log;
    JobLogModel lines;
    lines.Listen(log);
    for (const char* file : {"a.webp", "b.webp"})
        log.Detail(file);
    log.Fail("c.webp is missing");
    log.Detail("d.webp");
    ASSERT_EQ(lines.rowCount({}), 2);
    EXPECT_EQ(lines.index(0).data(Qt::UserRole + 1), "c.webp is missing");
    EXPECT_EQ(lines.index(1).data(Qt::UserRole + 1), "d.webp");
}

TEST_F(BuilderWindowTest, AChapterAndTheMenuAreMadeAndPublished)
{
    // The last tap starts the chapter once more and the script returns after a wait of 0.1, while
    // that job is still running. The lock checks below depend on it.
    Play(R"(
size 1920 1080
see start
picture builder_start
tap catalogue
tap Test
wait 0.5
tap start
see downloadChapter
wait 1
picture builder
tap checks
wait 1
picture builder_checks
tap checkVersions
see История TLT [4] не опубликована
tap downloadChapter
wait 0.3
picture builder_at_work
see Общее: собрано, бандлов 18. Всё на месте.
see Серия 1: собрано, бандлов 14. Всё на месте.
picture builder_job
tap menu
see bundle
wait 1
picture builder_menu
tap deselectAll
tap bundle
tap downloadBundles
see Собрано 1 из 1
picture builder_menu_made
tap closeBundles
tap outfits
see bundle
wait 1
picture builder_outfits
tap closeBundles
tap posters
see Собрано 4 из 4
tap publish
see Опубликовано в «Test»: Фонарщица
see Опубликовано в «Test»: постеры
picture builder_published
tap downloadChapter
wait 0.1
)");
    // A lock that can't be had means a job holds it. The path says Prod although the script has
    // chosen Test, because the tool's own files lie there in either case.
    const auto isAtWork = [this] { return !TryLock(folder.filePath("lamplight/AssetBundles/Prod/TL/TL_Common.lock")); };
    EXPECT_TRUE(isAtWork());
    game.reset(); // somebody closes the window
    EXPECT_FALSE(isAtWork());
}

// The page of the outfits covers the log.
TEST_F(BuilderWindowTest, WhatIsToBeCorrectedStaysInSightWhereItWasMade)
{
    Play("size 1920 1080\ntap start\nsee downloadChapter\n");
    // Makes one outfit and returns the text and colour of the page's outcome. Both are read before
    // the page is closed, and "gone" waits until the job can no longer be broken off.
    const auto make = [this](const QString& picture) {
        Play("tap outfits\ntap deselectAll\ntap Алый обход\ntap downloadBundles\nwait 0.3\ngone Прервать\npicture " +
             picture);
        const auto* outcome = FindItem(*game->Window().contentItem(), "outcome");
        const std::pair said(outcome->property("text").toString(), outcome->property("color").value<QColor>());
        Play("tap closeBundles");
        return said;
    };
    const auto [well, green] = make("builder_outfit");
    EXPECT_EQ(well, "Собрано 1 из 1");
    Play("tap publish\nsee Опубликовано в «Prod»: наряды");
    // The outfit is already published, so without its sprites it has to be withdrawn from sale,
    // not merely left out.
    content.Change("outfits/1", [](auto& costume) {
        if (costume["id"].Int() == 11303)
            costume.Set("sprites", Json::Value::Array());
    });
    const auto [badly, red] = make("builder_outfit_withdrawn");
    EXPECT_TRUE(badly.contains("больше его не продают")) << badly.toStdString();
    EXPECT_NE(red, green);

    // Somebody takes it back while the page is open.
    Play("tap outfits\ntap deselectAll\ntap Алый обход\n");
    // The record goes from the main list and from the English one, so that neither names the
    // outfit any more.
    for (const char* table : {"WardrobeEntities", "WardrobeEntities.en"}) {
        auto outfits = Json::Read<Json::Value>(ReadFile(content.ListPath(table))).value();
        std::erase_if(outfits.EditItems(), [](const auto& outfit) { return outfit["id"].Int() == 1; });
        WriteFile(content.ListPath(table), Json::Write(outfits));
    }
    Play("tap downloadBundles\nsee Собрано 0 из 1. Не вошло: Алый обход\npicture builder_outfit_gone\n");
}

// The menu, which is never shown here, would have asked for this table at the start.
TEST_F(BuilderWindowTest, APosterThatIsCorrectedRightAfterTheStartIsBuiltAsItIsNow)
{
    Play("size 1920 1080\ntap start\nsee downloadChapter\nwait 1\n");
    content.Change("PosterCarousel", [](auto& poster) { poster.Set("Name", "Новое имя"); });
    Play("tap posters\nsee Собрано 4 из 4\n");
    const QString made =
        ReadFile(folder.filePath("lamplight/AssetBundles/Prod/MenuPosters/PosterAssets_1/PosterConfig_1.asset"));
    // Each "Value" has to hold the new name. A single old one would make the counts differ.
    EXPECT_EQ(made.count("Новое имя"), made.count("\"Value\"")) << made.toStdString();
}

TEST_F(BuilderWindowTest, PostersArePublishedAlsoWhileTheMenusListIsDamaged)
{
    const QString menu = "lamplight/bundles/Prod/Android/MainMenu";
    QDir(folder.path()).mkpath(menu);
    // The list breaks off in the middle of a key. Publishing has to report the failure and still
    // bring the posters out.
    WriteFile(folder.filePath(menu + "/menu_assets_catalog.json"), "{\"Stor");
    Play("size 1920 1080\ntap start\nsee downloadChapter\ntap posters\nsee Собрано 4 из 4\n");
    Play("tap publish\nsee Опубликовано в «Prod»: постеры\nsee failure\n");
}

TEST_F(BuilderWindowTest, WhoHidesEveryStoryIsToldWhyThereIsNone)
{
    content.Change("Stories", [](auto& story) { story.Set("enabled", false); });
    // The switch is on at the start, so the first tap hides the stories and the second shows them
    // again.
    Play(R"(
size 1920 1080
tap Скрытые истории
tap start
see Все истории скрыты. Включите «Скрытые истории»
picture builder_no_story
tap Скрытые истории
tap start
see downloadChapter
)");
}

TEST_F(BuilderWindowTest, ASilentServerIsToldAndAnyJobCanBeBrokenOff)
{
    // Silence strikes the start, the menu and the common files in turn. Each fault lasts until
    // "server faults off", so it is breaking off that ends the waiting, and the same step has to
    // succeed afterwards.
    Play(R"(
size 1920 1080
server fault Data/Stories silence times 0
tap start
see step
picture builder_silence
tap breakOff
see Попробовать ещё раз
server faults off
tap start
see downloadChapter
server fault ChaptersAll silence times 0
tap menu
wait 12
picture builder_menu_silence
tap loadAgain
see Прервано
server faults off
tap loadAgain
see bundle
tap closeBundles
server fault .webp silence times 0
tap common
wait 12
picture builder_common_silence
tap breakOff
wait 1
picture builder_broken_off
server faults off
tap common
see done
)");
}

} // namespace
