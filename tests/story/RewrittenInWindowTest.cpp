/*
 * Rewrites, splits, closes and reorders chapters while somebody reads them in the window, and
 * checks where the reader goes on, which bonus comes and what a cup of coffee pays for. The usual
 * course is Begin, some steps with Play, a change to the studio's chapters with Publish, and more
 * steps. A change counts only after Publish, and whether a restart follows it matters: without
 * one, the window still holds what it loaded before. RewrittenInWindow adds the coffee balance,
 * the price on a button and a second device of the same player.
 */
#include "economy/ICurrencyService.h"
#include "reader/StoryReading.h"
#include "save/IResetProgressService.h"
#include "save/ISlotsService.h"
#include "server/IAccountService.h"
#include "story/gameplay/ChapterBonuses.h"
#include "story/model/CatalogueLoader.h"
#include "story/widgets/StoryStatsView.h"
#include "tests/support/FindItem.h"
#include "tests/support/StudioInWindow.h"

using namespace Code;

// The same in the window.
TEST_F(GameTest, ARewrittenStoryIsReadOnFromItsPage)
{
    Studio studio({{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}, {1003, 13}}}});
    // Needed only while the game starts. It is unset right after, so that later tests in this
    // process don't get this studio's folder.
    qputenv("LAMPLIGHT_CONTENT", studio.Folder().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    const QString toPage = "tap Фонарщица\nsee FullDescriptionStoryView\n", leave = "tap topPanel\ntap exit\nmenu\n";
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\n" + toPage +
                     "tap play\ntap beginChapter\nsee Slide 11\nwait 3\ntap story\n"
                     "see Slide 12\nwait 3\n" +
                     leave));
    // The chapter has a new id but its slides keep their points, so the reader is found at slide
    // 12 again.
    studio.chapters[0].id = 999;
    studio.Publish();
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage + "see Сезон 1, серия 1 (1 из 1)\ntap play\nsee Slide 12\n" + leave));
    // Now the slide's id changes and its point, 1002, stays. The place is found by the point:
    // slide 99 opens.
    studio.chapters[0].slides[1].id = 99;
    studio.Publish();
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage + "tap play\nsee Slide 99\n" + leave));
    // A closed chapter that was already begun can still be read on.
    studio.chapters[0].isOpen = false;
    studio.Publish();
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage + "see Читать\ntap play\nsee Slide 99\n"));
}

TEST_F(StudioInWindow, ABonusComesAlsoWhenItsChapterHasANewIdByNow)
{
    Begin({{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}}}});
    // The server leaves the request for the bonus unanswered, so the chapter ends with its bonus
    // still owed.
    ASSERT_TRUE(Play("server fault user/add_chapter_bonus silence times 0\ntap story\nsee Slide 12\nwait 3\n"
                     "tap story\nsee LastSlideScreen\nwait 15\ntap closeChapter\nmenu\n"));
    studio->chapters[0].id = 999;
    studio->Publish();
    EXPECT_TRUE(Play("restart\nserver faults off\nsee Первая серия позади. Это вам за знакомство.\n"));
}

// They were in its second half when the studio made a chapter of that.
TEST_F(StudioInWindow, WhoseBonusWasLostOnItsWayIsGivenNoneForAnotherChapter)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}});
    ASSERT_TRUE(Play("tap story\nsee Slide 12\nwait 3\ntap topPanel\ntap exit\nmenu\n"));
    // The reader stands at point 1002, which now opens chapter 105. They go on there and never
    // reach the end of 101.
    studio->chapters = {{101, 1, true, {{1001, 11}}}, {105, 2, true, {{1002, 12}, {1003, 13}}}};
    studio->Publish();
    ASSERT_TRUE(
        Play("restart\nmenu\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 12\nwait 3\ntap close\nwait 3\n"
             "tap story\nsee Slide 13\nwait 3\n"
             "server fault user/add_chapter_bonus silence times 0\ntap story\nsee LastSlideScreen\nwait 15\n"
             "restart\nserver faults off\nmenu\nwait 15\n"));
    // A set, since the same bonus may be asked for several times. What counts is that 105 is the
    // only chapter ever named.
    std::set<int> chapters;
    for (const auto& request : game->Server().Requests())
        if (request.path.contains("add_chapter_bonus"))
            chapters.insert(Json::Read<ChapterBonusDto>(request.body)->chapterID);
    EXPECT_EQ(chapters, std::set{105});
}

// Whoever goes back to the chapter in which they stand begins with its first half, or with what was put before it.
TEST_F(StudioInWindow, TheQuestionBeforeARestartNamesTheChapterThatWillBegin)
{
    // The reader stands at slide 22, in the second chapter, when it is rewritten. Number and slide
    // say what the question must name and where the restart must lead.
    const Studio::Chapter first{101, 1, true, {{1001, 11}, {1002, 12}}}, second{102, 2, true, {{1003, 21}, {1004, 22}}};
    const struct
    {
        const char* what;
        std::vector<Studio::Chapter> today;
        int number, slide;
    } cases[] = {
        {"as it was", {first, second}, 2, 21},
        {"split", {first, {102, 2, true, {{1003, 21}}}, {105, 3, true, {{1004, 22}}}}, 2, 21},
        {"behind a new one", {first, {106, 2, true, {{1005, 31}, {1006, 32}}}, {102, 3, true, second.slides}}, 2, 31},
    };
    for (const auto& [what, today, number, slide] : cases) {
        SCOPED_TRACE(what);
        Begin({first, second}, "server balance coffee 9\naway 1\n");
        ASSERT_TRUE(Play("tap story\nsee Slide 12\nwait 3\ntap story\ntap Забрать\nwait 5\ntap continue\n"
                         "tap beginChapter\nsee Slide 21\nwait 3\ntap close\nwait 3\ntap story\nsee Slide 22\nwait 3\n"
                         "tap topPanel\ntap exit\nmenu\n"));
        // Changed only after the reader has left for the menu. The restart below makes the game
        // load it.
        studio->chapters = today;
        studio->Publish();
        EXPECT_TRUE(Play(QString("restart\nmenu\ntap Фонарщица\nwait 2\ntap restart\ntap restartChapter\n"
                                 "see Вернуться в начало: сезон 1, серия %1. Всё, что было после, забудется.\n"
                                 "tap confirm\ntap beginChapter\nsee Slide %2\n")
                .arg(number)
                .arg(slide)));
    }
}

// Each slide brings one point. The first half counts for itself, wherever its reader stood when it was split off.
TEST_F(StudioInWindow, AtTheEndOfASplitChapterStandsWhatThatPartHasBrought)
{
    constexpr int courage = 18, curiosity = 19, lev = 12, mira = 13;
    const std::vector<Studio::Slide> slides{{courage, 11}, {curiosity, 12}, {lev, 13}, {mira, 14}};
    // Adds up the changes that the end page shows for its stats. The page must be on the screen,
    // as the item found is used without a check.
    const auto gained = [this] {
        const auto& page = *FindItem(*game->Running().Window().contentItem(), "LastSlideScreen");
        int sum = 0;
        for (const auto& stat : page.findChild<StoryStatsView*>()->property("stats").toList())
            sum += stat.value<StoryStat>().change;
        return sum;
    };
    // With 1 the reader stands in what becomes the first half, with 3 already in the second.
    for (const int readBefore : {1, 3}) {
        SCOPED_TRACE(readBefore);
        Begin({{101, 1, true, slides}});
        QString steps;
        // For 3 this makes two taps, to slides 12 and 13. For 1 it makes none, and slide 11 is
        // where the reader leaves.
        for (int i = 1; i < readBefore; ++i)
            steps += QString("tap story\nsee Slide %1\nwait 3\n").arg(11 + i);
        ASSERT_TRUE(Play(steps + "tap topPanel\ntap exit\nmenu\n"));
        studio->chapters = {{101, 1, true, {slides[0], slides[1]}}, {105, 2, true, {slides[2], slides[3]}}};
        studio->Publish();
        ASSERT_TRUE(Play("restart\nmenu\ntap Фонарщица\ntap play\n"));
        // Only this reader still has the first half to finish. It shows 2, for slides 11 and 12.
        if (readBefore == 1) {
            ASSERT_TRUE(Play("tap beginChapter\nsee Slide 11\nwait 3\ntap story\nsee Slide 12\nwait 3\ntap story\n"
                             "see LastSlideScreen\nwait 5\n"));
            EXPECT_EQ(gained(), 2);
            ASSERT_TRUE(Play("tap Забрать\nwait 5\ntap continue\n"));
        }
        ASSERT_TRUE(Play(
            "tap beginChapter\nsee Slide 13\nwait 3\ntap close\nwait 3\ntap story\nsee Slide 14\nwait 3\ntap story\n"
            "see LastSlideScreen\nwait 5\n"));
        // Again 2, for slides 13 and 14. Whoever had read 11 and 12 before the split must not see
        // 4 here.
        EXPECT_EQ(gained(), 2);
    }
}

TEST_F(StudioInWindow, ALateBonusOfOnePlayerTakesNothingFromTheNext)
{
    Begin({{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}}}});
    const QString toItsEnd =
        "tap story\nsee Slide 12\nwait 3\ntap story\nsee LastSlideScreen\nwait 15\ntap closeChapter\n";
    // The fault stays on until the end of the test, so both players finish the chapter with their
    // bonuses held back.
    ASSERT_TRUE(Play("server fault user/add_chapter_bonus silence times 0\n" + toItsEnd +
                     "see SocialWidget\ntap close\ngone SocialWidget\n"));
    // Taken while the bonus is still missing, so that its arrival shows as a higher balance.
    const int donuts = Get<ICurrencyService>().hardCurrencyProperty();
    ASSERT_TRUE(Play(
        "tap settings\ntap link\ntap google\nmenu\nwait 3\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\n"
        "see Slide 11\nwait 3\n" +
        toItsEnd + "wait 5\nrestart\nmenu\nwait 3\n"));
    ASSERT_TRUE(Play("tap settings\ntap logOut\ntap guest\nmenu\nserver faults off\nwait 40\n"));
    EXPECT_GT(Get<ICurrencyService>().hardCurrencyProperty(), donuts);
}

// The next one has finished the same chapter, and closes the game before its bonus was asked for.
TEST_F(GameTest, ABonusThatIsStillOnItsWayToOnePlayerLeavesTheNextOneTheirs)
{
    const ChapterBonusDto bonus{.storyID = 1, .saveSlot = 1, .chapterID = 101, .type = 1};
    ASSERT_TRUE(Play("tap vk\nfollow Log in as Vera\nmenu\nserver fault user/add_chapter_bonus silence times 0\n"));
    // Asked for as the first player and kept, so that it can end after the next one has come in.
    const auto late = Get<ChapterBonuses>().Get(bonus, 101);
    ASSERT_TRUE(Play("tap settings\ntap logOut\ntap vk\nfollow Log in as Lev\nmenu\n"));
    // The same story, slot and chapter as the first player's bonus. Only the player tells the two
    // apart.
    Get<ChapterBonuses>().Expect(bonus, 101);
    // Had it ended already, the two bonuses would not overlap and the test would show nothing.
    ASSERT_FALSE(late.IsDone());
    ASSERT_TRUE(Play("server faults off\n"));
    Wait(late);
    // The first player's answer has arrived by now. The second one's bonus must still be expected
    // after the restart, and so be given.
    EXPECT_TRUE(Play("restart\nsee Первая серия позади. Это вам за знакомство.\n"));
}

TEST_F(StudioInWindow, AChapterThatIsClosedBehindTheLastOneIsToBeContinued)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1003, 21}, {1004, 22}}}});
    ASSERT_TRUE(Play("tap story\nsee Slide 12\nwait 3\n"));
    // The chapter being read gets a new id as well, so its end has to find the next one from a
    // chapter that is no longer called 101.
    studio->chapters[0].id = 999;
    studio->Publish();
    ASSERT_TRUE(Play("tap story\ntap Забрать\nwait 5\nsee Следующая серия\n"));
    // The button already offers the next chapter when that is closed. The tap must lead to the
    // notice, not into the chapter.
    studio->chapters[1].isOpen = false;
    studio->Publish();
    EXPECT_TRUE(Play("tap continue\nsee Продолжение следует\ntap closeChapter\nmenu\n"));
}

// While its end is on the screen.
TEST_F(StudioInWindow, WhoeverGoesOnReadsWhatHasTakenThePlaceOfTheChapterThatHasJustEnded)
{
    Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}}}});
    ASSERT_TRUE(Play("tap story\ntap Забрать\nwait 5\nsee Следующая серия\n"));
    // Chapter 101 keeps its id and place but has none of the slides that were read. What stands
    // there now comes first, so slide 31 opens and not 21.
    studio->chapters[0].slides = {{1011, 31}, {1012, 32}};
    studio->Publish();
    EXPECT_TRUE(Play("tap continue\nsee Slide 31\n"));
}

// The free thing is gone, and the reader can't pay for the other until then.
TEST_F(StudioInWindow, WhoComesIntoMoneyOnASlideFindsWhatItOffers)
{
    Begin({{101, 1, true, {{1001, 11}, {.point = 1002, .id = 12, .things = {1901, 1902}}, {1003, 13}}}});
    // Of the two things on slide 12 only 1902 is left, and that one costs donuts.
    studio->withdrawn = {1901};
    studio->Publish();
    const auto sayHowMany = [](int donuts) { return QString("server balance donuts %1\naway 5\n").arg(donuts); };
    // One donut short of the price: the slide offers nothing to take.
    ASSERT_TRUE(
        Play("restart\nmenu\n" + sayHowMany(Studio::Price - 1) +
             "tap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\nwait 3\ntap story\nsee Slide 12\nwait 3\n"
             "gone takeItem\n"));
    // The balance reaches the price while the slide is open, and the offer appears without leaving
    // it.
    EXPECT_TRUE(Play(sayHowMany(Studio::Price) + "see takeItem\nwait 3\ntap takeItem\nsee Slide 13\n"));
}

namespace {

// In the window, with a cup for the first chapter only.
struct RewrittenInWindow : StudioInWindow
{
    // Hides the fixture's own Begin, so each test here starts with one cup unless it sets the
    // balance later.
    void Begin(std::vector<Studio::Chapter> chapters)
    {
        StudioInWindow::Begin(std::move(chapters), "server balance coffee 1\n");
    }
    int Coffee()
    {
        Wait(Get<IAccountService>().UpdateAccount());
        return Get<ICurrencyService>().softCurrencyProperty();
    }
    // Empty when the button names no price. The button must be on the screen, or there is nothing
    // to read from.
    QString Price(const QString& button)
    {
        return FindItem(*game->Running().Window().contentItem(), button)->property("price").toString();
    }
    // What the same player does on another device.
    void Elsewhere(const std::function<void(StoryReading&)>& act)
    {
        // The login is copied from the file, so what is still waiting to be written has to get
        // there first.
        Preferences::FinishWriting();
        const QTemporaryDir device;
        const auto login = device.filePath("preferences.json");
        QFile::copy(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/preferences.json", login);
        auto& server = game->Server();
        // The same login with a preferences file of its own, so the two devices share only what
        // the server knows. It is declared after the folder and so is gone before the folder is
        // removed.
        StoryReading other({.addresses = {server.Url(), {}, {}, {}, {server.ContentUrl()}}, .preferences = login});
        Wait(other.Enter());
        act(other);
    }
    void BeginAnewElsewhere()
    {
        Elsewhere([this](StoryReading& other) {
            const StorySlot slot{Studio::Story, 1};
            // The slot is prepared before it is reset. The window isn't told of either and goes on
            // with what it knew.
            Wait(other.Services().Get<ISlotsService>().PrepareSlot(slot));
            Wait(other.Services().Get<IResetProgressService>().ResetStoryProgress(slot));
        });
    }
};

// Slowly: what was asked for ahead when the chapter opened counts for a minute.
const QString ReadTo12 = "tap story\nsee Slide 12\nwait 60\n";
const QString FromEndToPage =
    "tap closeChapter\nsee SocialWidget\ntap close\ngone SocialWidget\ntap Фонарщица\nsee play\nwait 3\n";

} // namespace

TEST_F(RewrittenInWindow, TheEndOfAChapterLeadsOnToWhatItsCupHasPaid)
{
    // Once slide 13 becomes a chapter of its own, once it is added to the chapter being read. Both
    // times the reader has already paid for it with the first cup.
    for (const bool isSplit : {true, false}) {
        SCOPED_TRACE(isSplit ? "its end is split off" : "it gets one more slide");
        std::vector<Studio::Slide> slides{{1001, 11}, {1002, 12}};
        if (isSplit)
            slides.push_back({1003, 13});
        Begin({{101, 1, true, slides}});
        ASSERT_TRUE(Play(ReadTo12));
        if (isSplit) {
            studio->chapters[0].slides.pop_back();
            studio->chapters.push_back({102, 2, true, {{1003, 13}}});
        } else {
            studio->chapters[0].slides.push_back({1003, 13});
        }
        studio->Publish();
        if (isSplit)
            ASSERT_TRUE(Play("restart\nmenu\ntap Фонарщица\ntap play\nsee Slide 12\nwait 3\n"));
        // With no coffee left, going on works only if nothing more is charged.
        EXPECT_TRUE(Play(QString("tap story\ntap Забрать\nwait 5\nserver balance coffee 0\ntap continue\n") +
                         (isSplit ? "tap beginChapter\n" : "") + "see Slide 13\n"));
        EXPECT_EQ(Coffee(), 0);
    }
}

// The studio takes back what would have been free, while the page or the chapter's end stands open.
TEST_F(RewrittenInWindow, NobodyPaysACupThatNoButtonHasNamed)
{
    for (const bool isAtEnd : {true, false}) {
        SCOPED_TRACE(isAtEnd ? "at the chapter's end" : "on the story's page");
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1004, 21}, {1005, 22}}}});
        // The open chapter still has two slides, so it ends after slide 12. The third one is then
        // what lies ahead, free of charge, and the button names no price.
        studio->chapters[0].slides.push_back({1003, 13});
        studio->Publish();
        ASSERT_TRUE(Play(ReadTo12 + "server balance coffee 1\ntap story\ntap Забрать\nwait 5\n"));
        const QString button = isAtEnd ? "continue" : "play";
        if (!isAtEnd)
            ASSERT_TRUE(Play(FromEndToPage));
        ASSERT_EQ(Price(button), "");
        // Now the free slide is gone and the next thing is the second chapter, for a cup. The
        // button on the screen still says nothing of that.
        studio->chapters[0].slides.pop_back();
        studio->Publish();
        // The first tap only brings the button up to date: it stays, the cup is still there, and
        // the price reads 1. The second tap pays.
        EXPECT_TRUE(Play("tap " + button + "\ngone LoadingScreen\nwait 5\nsee " + button + "\n"));
        EXPECT_EQ(Coffee(), 1);
        EXPECT_EQ(Price(button), "1");
        EXPECT_TRUE(Play("tap " + button + "\ntap beginChapter\nsee Slide 21\n"));
        EXPECT_EQ(Coffee(), 0);
    }
}

// The second chapter is offered.
TEST_F(RewrittenInWindow, ACupOpensTheChapterThatItsButtonHasNamedOrNone)
{
    for (const bool isAtEnd : {true, false}) {
        SCOPED_TRACE(isAtEnd ? "at the chapter's end" : "on the story's page");
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1004, 21}}}});
        ASSERT_TRUE(Play(ReadTo12 + "server balance coffee 1\ntap story\ntap Забрать\nwait 5\n"));
        if (!isAtEnd)
            ASSERT_TRUE(Play(FromEndToPage));
        // The button still names the second chapter, but for the server the story begins anew with
        // the first.
        BeginAnewElsewhere();
        const QString button = isAtEnd ? "continue" : "play";
        // The first tap takes no cup, as what would open isn't what the button named. After the
        // second the cup is spent on slide 11.
        EXPECT_TRUE(Play("tap " + button + "\ngone LoadingScreen\nwait 5\nsee " + button + "\n"));
        EXPECT_EQ(Coffee(), 1);
        EXPECT_TRUE(Play("tap " + button + "\ntap beginChapter\nsee Slide 11\n"));
        EXPECT_EQ(Coffee(), 0);
    }
}

// The menu may have heard of it already while its page still names the second one.
TEST_F(RewrittenInWindow, WhatTheStudioPutsBeforeANamedChapterIsNamedBeforeItTakesACup)
{
    for (const QString where : {"at the chapter's end", "on the story's page", "behind the page"}) {
        SCOPED_TRACE(where.toStdString());
        const bool isAtEnd = where.contains("end");
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1004, 21}}}});
        ASSERT_TRUE(Play(ReadTo12 + "server balance coffee 1\ntap story\ntap Забрать\nwait 5\n"));
        if (!isAtEnd)
            ASSERT_TRUE(Play(FromEndToPage));
        // The named chapter moves to the third place to make room for the new one in the second.
        studio->chapters[1].order = 3;
        studio->chapters.push_back({150, 2, true, {{1005, 51}}});
        studio->Publish();
        // Here the catalogue is loaded anew behind the open page, so the game knows the new order
        // while the page still shows the old name.
        if (where.contains("behind"))
            Wait(Get<CatalogueLoader>().LoadTextsAnew({}));
        const QString button = isAtEnd ? "continue" : "play";
        // A chapter's name ends in the point of its first slide, so 1004 is the named one and 1005
        // the new one. At the chapter's end the name stands in quotation marks.
        const auto name = QString(isAtEnd ? "«Chapter of %1»" : "Chapter of %1");
        EXPECT_TRUE(Play("see " + name.arg(1004) + "\ntap " + button + "\ngone LoadingScreen\nsee " + name.arg(1005) +
                         "\nsee " + button));
        EXPECT_EQ(Coffee(), 1);
        EXPECT_TRUE(Play("tap " + button + "\ntap beginChapter\nsee Slide 51\n"));
        EXPECT_EQ(Coffee(), 0);
    }
}

TEST_F(RewrittenInWindow, WhatCantBeReadAnyMoreOpensNothingElse)
{
    for (const bool isClosed : {true, false}) {
        SCOPED_TRACE(isClosed ? "the studio has closed it" : "it was read on another device");
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1004, 21}}}});
        ASSERT_TRUE(Play(ReadTo12 + "server balance coffee 2\ntap story\ntap Забрать\nwait 5\n" + FromEndToPage));
        // In the second case this leaves the chapter open as it was, and the other device reads it
        // to its end instead.
        studio->chapters[1].isOpen = !isClosed;
        studio->Publish();
        if (!isClosed)
            Elsewhere([this](StoryReading& other) {
                for (const auto& story : other.GetStoriesWithChapters())
                    if (story->id == Studio::Story)
                        ASSERT_TRUE(Wait(other.Open(story)));
                // The second chapter has only one slide, so going on from it reports the end at
                // once.
                EXPECT_FALSE(Wait(other.Chapter().GoOn()));
            });
        // The page still offers play. The tap must find that nothing can be read, and the button
        // goes away.
        EXPECT_TRUE(Play("tap play\ngone LoadingScreen\nsee Продолжение следует\ngone play\n"));
    }
}

// Nothing of it can be begun any more, only read on.
TEST_F(RewrittenInWindow, WhoChoosesAnotherSaveOfAClosedStoryGetsBackToTheirs)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}});
    ASSERT_TRUE(Play("server premium 5000\ntap topPanel\ntap exit\nmenu\n"));
    studio->chapters[0].isOpen = false;
    studio->Publish();
    // The second slot holds nothing of the story, and a closed chapter can't be begun there, so
    // the page says it comes soon, also when it is opened again. In the first slot the chapter was
    // begun at slide 11, and play is back.
    EXPECT_TRUE(Play("restart\nmenu\ntap Фонарщица\nsee play\ntap storyContent1\ntap slot2\ntap Начать здесь\n"
                     "see Скоро\ntap back\ngone FullDescriptionStoryView\ntap Взглянуть\nsee Скоро\n"
                     "tap storyContent1\ntap slot1\nsee play\ntap play\ntap beginChapter\nsee Slide 11\n"));
}

TEST_F(RewrittenInWindow, WhoseStoryWasBegunAnewOnAnotherDeviceHearsThat)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}});
    ASSERT_TRUE(Play(ReadTo12));
    // The window isn't told. It learns of the new beginning only with the next tap, when it tries
    // to go on from slide 12.
    BeginAnewElsewhere();
    EXPECT_TRUE(Play(
        "tap story\nsee Вы начали заново на другом устройстве. Откройте историю ещё раз, чтобы продолжить "
        "оттуда.\nwait 1\npicture begun_anew\ntap Понятно\nmenu\ntap Все истории\ntap Фонарщица\nsee play\nwait 3\n"
        "picture nothing_begun\n"));
    // After the new beginning nothing has been read yet, so there is nothing to restart, although
    // play is offered.
    EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "restart")->property("interactable").toBool());
}
