/*
 * Plays the game by script from the menu into a story while the server fails, the disk is full or
 * kept files are damaged. The reader has to reach a first line, or be told why not and get there
 * once the trouble is over. The helpers open a story from the page with the play button and lead
 * back to it, so that openings can follow one another. The last test takes its faults from the
 * requests of an undisturbed reading and compares what the server keeps before and after.
 */
#include "content/FileCacheService.h"
#include "platform/Picture.h"
#include "tests/support/FindItem.h"
#include "tests/support/FullDisk.h"
#include "tests/support/GameTest.h"
#include "tests/support/Setting.h"

#include <QDirIterator>

#include <random>

using namespace Code;
using namespace testing;

namespace {

constexpr auto NotOpened = "История не открылась. Загляните ещё раз чуть позже.";
// While it still tries, and the player can leave.
constexpr auto Slow = "Сервер отвечает дольше обычного. Как только ответит, продолжим.";

// A reader opens a story from bundles, on the stepped clock. STORY=1 for a longer one.
struct BundleFaultsTest : GameTest
{
    struct Case
    {
        QString what;
        std::function<void()> spoil;
    };
    const bool isLong = Setting("STORY", 4) == 1;
    const QString toStory =
        InMenu + "tap Все истории\ntap " + (isLong ? "Фонарщица" : "Последний трамвай") + "\nsee play";

    std::optional<FullDisk> fullDisk;

    BundleFaultsTest()
    {
        Play("bundles " + QString(isLong ? "101" : "401"));
        Play(ComeIn + toStory);
    }

    // A few frames a second do.
    template <class T>
    T Wait(const Task<T>& task)
    {
        // Hides the Wait of GameTest to step by 50 ms, 20 frames a second. That one is then called
        // with a finished task, for its result.
        for (; !task.IsDone(); loop.Step(50ms))
            Settle(game->Server());
        return GameTest::Wait(task);
    }
    QString FindFirst(QStringList texts, Seconds longest)
    {
        // With no patience a look fails at once, so several texts can be tried in turn, with half
        // a second between rounds. If two are there, the one earlier in the list wins; null means
        // that the time ran out. The scripts that follow need the minute back.
        game->Journey().SetPatience(0s);
        QString found;
        for (const auto end = loop.RealTime() + longest; found.isNull() && loop.RealTime() < end; Wait(Delay(500ms)))
            for (const auto& text : texts) {
                const auto looking = game->Journey().Play("see " + text);
                Wait(Settled(looking));
                if (!looking.IsFailed()) {
                    found = text;
                    break;
                }
            }
        game->Journey().SetPatience(1min);
        return found;
    }
    // Where an opening comes to within a minute: a first line that can be read, or what the player is told instead.
    QString Open()
    {
        Play("tap play");
        // Slow is looked for only after the 55 s, since it shows while the opening still goes on
        // and a line may yet follow.
        const auto seen = AwaitLine({NotOpened, "Связь прервалась", "Сервер пока отказывает"}, 55s);
        return seen.isNull() ? FindFirst({Slow}, 1s) : seen;
    }
    QString AwaitLine(const QStringList& others, Seconds longest)
    {
        const auto seen = FindFirst(QStringList{"beginChapter", "phrase"} + others, longest);
        // beginChapter isn't a line yet: it is tapped, and a phrase must follow within the same
        // time again. The other texts count only before that.
        if (seen != "beginChapter")
            return seen;
        Play("tap beginChapter");
        return FindFirst({"phrase"}, longest);
    }
    void Leave() { Play("tap topPanel\ntap exit\n" + toStory); }

    // All that the server keeps of the story.
    QByteArray ReadSaves()
    {
        const auto& requests = game->Server().Requests();
        // The newest login that the game has sent. There must be one, so the game has to have come
        // in before.
        const auto login = std::find_if(requests.rbegin(), requests.rend(), [](const auto& request) {
            return request.authorization.startsWith("Bearer");
        })->authorization; // a copy: more requests come
        const QString place = isLong ? "1/101" : "4/401";
        QByteArray saves;
        for (const auto& path : {QString("user/get"), "user/load_story/" + place.section('/', 0, 0) + "/1",
                 "user/load_chapter_by_id/" + place + "/1"})
        {
            const auto answer =
                Wait(Send({.Url = game->Server().Url() + "apiv4/" + path, .Headers = {{"Authorization", login}}}));
            EXPECT_TRUE(answer.IsSuccess()) << answer.Error.toStdString();
            saves += answer.Body + '\n';
        }
        return saves;
    }

    // On the device; "*.1" for the story's own.
    QStringList KeptBundles(const QString& name)
    {
        QStringList files;
        for (QDirIterator all(Get<FileCacheService>().GetCacheFolderPath() + "/Bundles", {name}, QDir::Files,
                 QDirIterator::Subdirectories);
            all.hasNext();)
            files += all.next();
        files.sort();
        return files;
    }
    static void Damage(const QStringList& files)
    {
        for (const auto& file : files)
            EXPECT_TRUE(QFile::resize(file, QFileInfo(file).size() / 2));
    }
    // A story that was left stays in memory.
    void Restart() { Play("restart\n" + toStory); }
    void ForgetBundles()
    {
        // The files go first, then the restart clears the memory; either alone would leave a copy
        // to read from.
        Get<FileCacheService>().ClearFilesCache();
        Restart();
    }
    // Until all of the chapter has come.
    void ReadOn()
    {
        EXPECT_EQ(Open(), "phrase");
        Wait(Delay(20s));
        Leave();
    }
    // Whatever is asked for then.
    std::vector<QString> FindRequests()
    {
        ForgetBundles();
        // Counted from after the restart, so only what the opening and the reading ask for becomes
        // a case. The set folds requests that differ just in their query, and sorts the paths.
        const size_t first = game->Server().Requests().size();
        ReadOn();
        std::set<QString> paths;
        for (size_t i = first; i < game->Server().Requests().size(); ++i)
            paths.insert(game->Server().Requests()[i].path.section('?', 0, 0));
        return {paths.begin(), paths.end()};
    }
    std::vector<Case> MakeCases()
    {
        std::vector<Case> cases;
        // Four cases for each path, so 10 paths give 40. Nothing is spoilt yet: that happens when
        // the test calls spoil, just before an opening.
        for (const auto& path : FindRequests())
            for (const auto& [kind, name] :
                {std::pair{"status", "refused"}, {"half", "cut off"}, {"silence", "silent"}, {"badjson", "damaged"}})
                cases.push_back({path + ' ' + name, [this, path, kind = kind] {
                                     ForgetBundles();
                                     game->Server().Fail({.path = path, .kind = kind, .times = 0});
                                 }});
        const auto kept = KeptBundles("*.1");
        for (const auto& file : kept)
            cases.push_back({"damaged on the device: " + file.section('/', -1), [=, this] {
                                 // An earlier case may have emptied the cache or left other files.
                                 // Reading on is to bring the same set back, so that the file to
                                 // be damaged exists.
                                 if (KeptBundles("*.1") != kept)
                                     ReadOn();
                                 Damage({file});
                                 Restart();
                             }});
        cases.push_back({"all damaged on the device", [this] {
                             Damage(KeptBundles("*"));
                             Restart();
                         }});
        cases.push_back({"a full disk", [this] {
                             ForgetBundles();
                             fullDisk.emplace();
                         }});
        // The fixed seed gives the same order in each run, so that the number of a failed case
        // finds it again.
        std::ranges::shuffle(cases, std::mt19937(1));
        return cases;
    }
};

} // namespace

TEST_F(BundleFaultsTest, StoriesMayBePublishedBeforeThereAreOutfits)
{
    Play("server fault outfits_assets_catalog.json 404 times 0\nrestart\n" + toStory);
    EXPECT_EQ(FindFirst({"Сервер пока отказывает"}, 10s), QString());
    EXPECT_EQ(Open(), "phrase");
}

TEST_F(BundleFaultsTest, WithoutItsContentNetworkTheGameGoesByTheLastLists)
{
    EXPECT_EQ(Open(), "phrase");
    Wait(Delay(20s)); // until all of the chapter has come
    Play("server fault ftp/ 502 times 0\nrestart\n" + toStory);
    EXPECT_EQ(Open(), "phrase");
}

TEST_F(BundleFaultsTest, AStoryOpensWhereTheContentNetworkTakesLongForEachAnswer)
{
    ForgetBundles();
    // Five answers one after another take 60 s at 12 s each, more than the 55 s for which Open
    // looks for a line. So the message is seen first, and the line within two minutes more.
    Play("server fault ftp/ late times 0 lasts 12");
    EXPECT_EQ(Open(), Slow);
    EXPECT_EQ(AwaitLine({NotOpened}, 2min), "phrase");
}

TEST_F(BundleFaultsTest, AStoryWhoseTranslationIsRefusedIsReadInTheOriginal)
{
    ForgetBundles();
    Play("server fault localized_texts 404 times 0\nlanguage en");
    EXPECT_EQ(Open(), "phrase");
}

TEST_F(BundleFaultsTest, OutfitsWhoseListIsRefusedComeIntoTheOpenShopLater)
{
    // The shop is opened while the list is refused and stays open; the outfit has to appear in it
    // without a restart.
    Play("bundles 401\nserver fault outfits_assets_catalog.json 500 times 0\n" + ComeIn +
         "tap tileOutfits\nwait 40\nserver faults off\nsee outfit0_0");
}

TEST_F(BundleFaultsTest, PostersThatWereRefusedComeIntoTheOpenMenuLater)
{
    // First the list is refused, then the pictures. In both cases the menu says nothing of it and
    // fills in once the server answers.
    for (const auto* refused : {"posters_assets_catalog.json", "/MenuPosters/"}) {
        SCOPED_TRACE(refused);
        Play("bundles 401\nserver fault " + QString(refused) + " 500 times 0\n" + ComeIn);
        Play("wait 40\ngone poster\ngone Сервер пока отказывает\nserver faults off\nsee poster");
    }
}

// Its name, and all that it takes to read it, come from the server.
TEST_F(BundleFaultsTest, AStoryWhoseCardIsRefusedIsInTheMenuAllTheSameAndItsPictureComesLater)
{
    const auto countPictures = [this] {
        const auto& catalogue = *FindItem(*game->Running().Window().contentItem(), "CatalogScreen");
        std::function<int(const QQuickItem&)> count = [&](const QQuickItem& within) {
            const auto* picture = dynamic_cast<const Picture*>(&within);
            // A picture counts only with a width of its own, so an empty frame adds 0.
            int found = picture && picture->implicitWidth() > 0;
            for (const auto* child : within.childItems())
                found += count(*child);
            return found;
        };
        return count(catalogue);
    };
    for (const QString refused : {"404", "cut", "silence"}) {
        SCOPED_TRACE(refused.toStdString());
        Play("bundles 101 401\nserver fault storycardconfig " + refused + " times 0\n" + ComeIn);
        Play("tap Все истории\nsee Фонарщица\nsee Последний трамвай\nwait 5");
        EXPECT_EQ(countPictures(), 0);
        Play("server faults off\nwait 40");
        EXPECT_EQ(countPictures(), 2);
    }
}

// FAULTS=9999 for each request with each fault, and each file; FAULT=17 FAULTS=1 for one again.
TEST_F(BundleFaultsTest, TheStoryOpensOrTellsWhyNotAndNoSaveChanges)
{
    const auto cases = MakeCases();
    // Taken after MakeCases, which reads the chapter itself and may change the saves by that.
    const auto saves = ReadSaves();
    const size_t first = Setting("FAULT", 0);
    // With nothing set these are the cases 0 and 1. FAULT=17 with FAULTS=1 ends before 18, and too
    // large a number stops at the last case.
    const size_t end = std::min(cases.size(), first + Setting("FAULTS", 2));
    for (size_t i = first; i < end; ++i) {
        SCOPED_TRACE(std::to_string(i) + ": " + cases[i].what.toStdString());
        cases[i].spoil();
        const auto start = loop.RealTime();
        const auto seen = Open();
        const auto time = loop.RealTime() - start;
        EXPECT_FALSE(seen.isNull()) << "nothing is told within a minute";
        if (seen == NotOpened)
            Play("gone LoadingScreen");
        // The trouble ends before the saves are read, since they are asked of the same server.
        game->Server().EndFaults();
        fullDisk.reset();
        EXPECT_EQ(ReadSaves(), saves);
        if (seen == NotOpened)
            Play("tap Попробовать ещё раз\ngone " + QString(NotOpened));
        // Whatever the player was told, the line has to come now without a restart.
        if (seen != "phrase")
            EXPECT_EQ(AwaitLine({}, 1min), "phrase") << seen.toStdString();
        Leave();
        if (end - first > 10)
            std::cout << i << ' ' << cases[i].what.toStdString() << ": " << seen.toStdString() << " after "
                      << time.count() << " s\n";
        // The next case starts from the page that this one leaves, which can't be counted on after
        // a failure.
        if (HasFailure())
            break;
    }
}
