/*
 * Lets publications meet a lock held by somebody else, a stop request or a full disk, and checks
 * what players can read afterwards. The fixture publishes a story once; the tests then correct a
 * line, build the chapter and publish again while they hold a lock file or step the loop by hand.
 * They judge by the lines of the log, by the bytes of the shared folder and by what a player reads
 * from it.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "characters/LookItems.h"
#include "platform/FileLock.h"
#include "tests/support/FullDisk.h"

using namespace Code;
using namespace testing;

namespace {

// Several copies of the tool publish at the same time, and some are broken off.
struct TogetherTest : BuilderFixture
{
    TogetherTest()
    {
        content.Shorten(401, 3);
        Finish(Builder().Build(Story(4), {}));
        // Subscribed only after the first publication, so said holds nothing of that one.
        listening =
            tool->Get<JobLog>().Written.Subscribe([this](const JobLog::Line& line) { said += line.Text + '\n'; });
    }
    QString Shared() const { return folder.filePath("lamplight/bundles"); }
    std::unique_ptr<QFile> LockOf(const QString& part) const { return TryLock(Shared() + "/Prod/" + part + ".lock"); }
    void Correct(const QString& text) const
    {
        content.Change("Slides/401", [&](auto& slide) { slide.Set("text", text); });
    }
    // Gives the line and the costume's name, as in Исправлено/Плащ, so that one comparison covers
    // what comes with a chapter and what comes with the common files.
    QString Read()
    {
        BundledGame player(*this);
        EXPECT_TRUE(player.Open(401));
        return player.Bundles().GetText("replicas", 401001, "ru") + '/' +
               player.Bundles().GetCostumesDto(4)->front().name;
    }
    // Everything but locks.
    std::map<QString, QByteArray> Files() const
    {
        std::map<QString, QByteArray> all;
        // builds.json is left out as well, so a change in it alone doesn't count as a publication.
        for (QDirIterator files(Shared(), {"*.bundle", "*.json"}, QDir::Files, QDirIterator::Subdirectories);
            files.hasNext();)
            if (const auto path = files.next(); !path.endsWith("builds.json"))
                all[path] = ReadFile(path);
        return all;
    }
    void Wait(Seconds time) { Finish(Delay(time)); }

    QString said;
    // Declared after said and so destroyed before it, because the callback writes into that
    // string.
    Subscription listening;
};

TEST_F(TogetherTest, OnlyWhoPublishesTheSameStoryWaitsForAnotherAndHearsWhy)
{
    Correct("Исправлено");
    BuildChapter(Story(4), 401);
    // TL is only the beginning of TLT, so this lock belongs to another story and mustn't hold this
    // one up.
    auto other = LockOf("Android/TL");
    Finish(Builder().Publish(Story(4).Story, {}));
    EXPECT_TRUE(Read().startsWith("Исправлено/"));

    Correct("Ещё раз");
    BuildChapter(Story(4), 401);
    other = LockOf("Android/TLT");
    std::stop_source calledOff;
    const auto first = Builder().Publish(Story(4).Story, calledOff.get_token());
    Wait(5s);
    EXPECT_TRUE(said.contains("Другая копия сборщика уже публикует: «Последний трамвай». Жду")) << said.toStdString();
    // The lock is still held here, so the request itself has to end the waiting.
    calledOff.request_stop();
    EXPECT_TRUE(first.IsDone());
    const auto second = Builder().Publish(Story(4).Story, {});
    Wait(5s);
    // The second publication has been waiting for this lock and has to go on by itself once it is
    // free.
    other.reset();
    Finish(second);
    EXPECT_TRUE(Read().startsWith("Ещё раз/"));
}

// It holds the lock that all share as long as it publishes.
TEST_F(TogetherTest, WhatAnOlderVersionOfTheToolPublishesMeanwhileStays)
{
    // Lists replace what is there.
    const auto copy = [](const QString& from, const QString& to) {
        // QFile::copy doesn't overwrite, so a list is removed before its new state is copied. A
        // bundle that is already there stays as it is.
        for (QDirIterator files(from, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
            const auto source = files.next(), target = to + source.mid(from.size());
            QDir().mkpath(QFileInfo(target).path());
            if (!target.endsWith(".bundle"))
                QFile::remove(target);
            QFile::copy(source, target);
        }
    };
    // The folder is set aside as it is now, then a second machine publishes a new costume, and
    // then the folders are swapped. So the result of that publication lies ready to be copied in
    // while the first machine waits.
    const auto shared = Shared(), before = shared + ".before", others = shared + ".others";
    copy(shared, before);
    WorkOn("second");
    content.Change("Costumes/4", [](auto& costume) { costume.Set("name", "Плащ"); });
    Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    Finish(Builder().Publish(Story(4).Story, {}));
    // The first rename has to free the name that the second one needs.
    ASSERT_TRUE(QDir().rename(shared, others) && QDir().rename(before, shared));

    WorkOn("first");
    Correct("Исправлено");
    BuildChapter(Story(4), 401);
    auto older = LockOf("Android");
    const auto publishing = Builder().Publish(Story(4).Story, {});
    Wait(10s);
    EXPECT_TRUE(said.contains("В «Prod» публикует другая копия сборщика")) << said.toStdString();
    EXPECT_FALSE(publishing.IsDone());
    // The lists change while the publication is already waiting. If it went by what it had read
    // before, the costume would be lost; in the end the line comes from this machine and the
    // costume from the other.
    copy(others + "/Prod/Android", shared + "/Prod/Android");
    older.reset();
    Finish(publishing);
    EXPECT_EQ(Read(), "Исправлено/Плащ");
}

// Hundreds of outfits take a slow folder minutes.
TEST_F(TogetherTest, WhileOutfitsAreReadAsPlayersReadThemTheyCanBeBrokenOff)
{
    auto& outfits = tool->Get<OutfitsAssetsDownloader>();
    auto& catalogues = tool->Get<CatalogueBuilder>();
    Finish(catalogues.Build(OutfitsGroup, Finish(outfits.GetItems({})), {}));
    std::stop_source calledOff;
    const auto publishing = catalogues.Publish(OutfitsGroup, calledOff.get_token());
    // Goes on frame by frame until the log tells that the check has begun, so the stop comes
    // during the reading.
    while (!publishing.IsDone() && !said.contains("Проверяю, как игроки увидят наряды"))
        Finish(NextFrame());
    calledOff.request_stop();
    // No frame passes after the request, so the work has to end at once.
    EXPECT_TRUE(publishing.IsDone());
    EXPECT_THROW(Finish(publishing), Cancelled);
}

TEST_F(TogetherTest, WhateverIsBrokenOffLeavesWhatPlayersHadOrGivesThemAll)
{
    std::vector<std::pair<int, int>> progress;
    const auto counting =
        tool->Get<JobLog>().Progressed.Subscribe([&](int done, int count) { progress.emplace_back(done, count); });
    Correct("Исправлено");
    BuildChapter(Story(4), 401);
    const auto story = Story(4).Story;
    const auto before = Files();
    int broken = 0;
    // Round n lets the publication take up to n steps before calling it off, so the break comes a
    // step later each time, until the files differ from those before. Until then they have to stay
    // the same byte for byte, and the log mustn't speak of a publication.
    for (bool isOut = false; !isOut; ++broken) {
        said.clear();
        progress.clear();
        std::stop_source calledOff;
        const auto publishing = Builder().Publish(story, calledOff.get_token());
        for (int step = 0; step < broken && !publishing.IsDone(); ++step) {
            Settle(server);
            loop.Step();
        }
        calledOff.request_stop();
        Finish(Settled(publishing));
        WaitUntilIdle();
        loop.Step();
        isOut = Files() != before;
        EXPECT_EQ(said.contains("Опубликовано в «Prod»"), isOut) << broken << said.toStdString();
    }
    // If it were out after a few steps, hardly a moment in its midst would have been tried.
    EXPECT_GT(broken, 5);
    EXPECT_TRUE(Read().startsWith("Исправлено/"));
    ASSERT_FALSE(progress.empty());
    // The list is emptied in each round, so this is the progress of the one that got through, and
    // it has to reach its total.
    EXPECT_EQ(progress.back().first, progress.back().second);
    EXPECT_GT(progress.back().second, 10) << "bundles";
}

TEST_F(TogetherTest, AFullDiskKeepsNothingOfAPublication)
{
    // With nothing left there the bundles have to be written again, and there isn't room for them.
    ASSERT_TRUE(QDir(Shared() + "/Prod/Android").removeRecursively());
    const auto story = Story(4).Story;
    {
        const FullDisk fullDisk(50'000); // lists still fit
        EXPECT_THROW(Finish(Builder().Publish(story, {})), WriteError);
    }
    EXPECT_THAT(Files(), IsEmpty());
    // The limit ends with the scope. What was built is still there, so it can be published without
    // another build.
    Finish(Builder().Publish(story, {}));
    EXPECT_FALSE(Read().isEmpty());
}

} // namespace
