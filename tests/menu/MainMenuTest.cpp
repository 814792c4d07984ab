/*
 * Plays the whole game against its own test server with scripted steps and checks how the main
 * menu copes when answers fail, stay away or come late, and what it costs in time and memory. Most
 * tests play ComeIn first, then set faults, restart and play InMenu to see that the menu is
 * reached again. Faults and purchases on the server outlast a single script, so the order of the
 * scripts matters, and "server faults off" has to come before steps that need real answers.
 * Durations are mostly differences of loop.RealTime() around the steps in question.
 */
#include "content/IAsyncSpriteCreateService.h"
#include "economy/ICurrencyService.h"
#include "economy/InGamePurchasesService.h"
#include "economy/SoftCurrencyService.h"
#include "economy/daily_bonus/DailyBonusSaver.h"
#include "economy/promotions/TimeLeft.h"
#include "menu/MainMenuScreen.h"
#include "platform/Picture.h"
#include "story/gameplay/IGameplayService.h"
#include "tests/support/GameTest.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/WidgetQueueService.h"

using namespace testing;

namespace Code {

// From the login into the menu and on, in the whole game with a server of its own.
struct MainMenuTest : GameTest
{
    // Searches depth first and tests the item itself before its children, so the first match in
    // child order wins. It gives nullptr when there is none, and several tests dereference the
    // result at once, so the screen they ask for must be open by then. Inside this fixture the
    // template hides the function of the same name in Code, which has to be called with its
    // namespace.
    template <class T>
    static T* FindItem(QQuickItem& within)
    {
        if (auto* const found = dynamic_cast<T*>(&within))
            return found;
        // These are the visual children, which need not be the QObject children, so findChild
        // would not walk the same tree.
        for (auto* const child : within.childItems())
            if (auto* const found = FindItem<T>(*child))
                return found;
        return nullptr;
    }
    // As after a story.
    void LoadMenuAgain() { Wait(Get<IScenes>().Load("Scenes/MainMenuScene")); }
};

TEST_F(MainMenuTest, WhateverFailsTryAgainLeadsOn)
{
    ASSERT_TRUE(Play(ComeIn));
    for (const QString path : {"account/get", "stories_progress", "user/get", "Data/Stories"}) {
        SCOPED_TRACE(path.toStdString());
        // The fault stays set until the message is up and is lifted just before the tap. The
        // button alone has to bring the start to its end, without another restart, whichever of
        // the four requests failed.
        EXPECT_TRUE(Play("server fault " + path +
                         " badjson times 0\nrestart\nsee Фонари не зажглись. Это бывает.\n"
                         "server faults off\ntap Попробовать ещё раз\n" +
                         InMenu + "see Фонарщица\n"));
    }
}

TEST_F(MainMenuTest, SmallFailuresDontHoldUpTheStart)
{
    // Each entry is an address and a kind of fault together, so one start meets refused,
    // unreadable and unanswered requests at the same time.
    for (const auto fault : {"get_purchases badjson", "timer/check badjson", "set_version 500", "stat_ 404",
             "1/banner.webp 404", "1/title_banner.webp badjson", "2/banner.webp silence"})
        game->Server().Control(QString("fault %1 times 0").arg(fault));
    EXPECT_TRUE(Play(ComeIn + "see Фонарщица\nsee Письма с орбиты\n"));
    // No start time is subtracted here, so the bound also holds whatever the clock had counted
    // before the script.
    EXPECT_LT(loop.RealTime(), 10s);

    BeginAnew();
    // The clock has run through the first half already, so the second start is measured as a
    // difference.
    const auto start = loop.RealTime();
    EXPECT_TRUE(Play("server fault /img/ silence times 0\n" + ComeIn));
    EXPECT_LT(loop.RealTime() - start, 20s);
}

TEST_F(MainMenuTest, WhatTheMenuCanDoWithoutComesLater)
{
    // The account's own purchases among them, and all at once.
    for (const QString fault : {"404", "silence"}) {
        SCOPED_TRACE(fault.toStdString());
        BeginAnew();
        for (const auto* path : {"get_purchases", "set_version", "set_firebase", "timer/check", "data/state",
                 "everyday_reward", "get_offers"})
            game->Server().Control(QString("fault %1 %2 times 0").arg(path, fault));
        // Taken after BeginAnew and the setting of the faults, so that the 20 s are for the way
        // from the login into the menu alone. All seven faults count towards one bound, not one
        // bound each.
        const auto start = loop.RealTime();
        ASSERT_TRUE(Play(ComeIn));
        EXPECT_LT(loop.RealTime() - start, 20s);
    }
}

TEST_F(MainMenuTest, WithoutTheListsOfAllStoriesEachIsStillThereAndRead)
{
    for (const QString fault : {"404", "cut"}) {
        SCOPED_TRACE(fault.toStdString());
        BeginAnew();
        for (const auto* path : {"SeasonsAll", "ChaptersAll"})
            game->Server().Control(QString("fault %1 %2 times 0").arg(path, fault));
        const auto start = loop.RealTime();
        ASSERT_TRUE(Play(ComeIn));
        EXPECT_LT(loop.RealTime() - start, 20s);
        // Both lists are still failing here. The catalogue, the story's page and the first phrase
        // of its chapter therefore have to come without them.
        EXPECT_TRUE(Play("tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
    }
}

TEST_F(MainMenuTest, WhatGreetsKeepsNobodyWaiting)
{
    // Measures one restart up to the moment when the loading screen is gone. The same steps give
    // the usual time and the time under faults, so the speed of the machine largely cancels out.
    const auto open = [this] {
        const auto start = loop.RealTime();
        EXPECT_TRUE(Play("restart\nsee MainMenuScreen\ngone LoadingScreen\n"));
        return loop.RealTime() - start;
    };
    const QStringList greetings = {"data/state", "everyday_reward", "get_offers"}, timer = {"timer/check"};
    const struct
    {
        const char* fault;
        QStringList paths;
        // The extra time allowed over the usual one: if a start usually takes 2 s, one with silent
        // greetings must stay under 5.1 s. Three silent greetings get no more than the one silent
        // timer, so waiting for them in turn would fail.
        Seconds longest;
    } cases[] = {
        {"silence", greetings, 3.1s},
        {"silence", timer, 3.1s},
        {"badjson", greetings + timer, 3.2s},
        {"500", greetings + timer, 3.2s},
    };
    ASSERT_TRUE(Play(ComeIn));
    // Must be measured before any fault is set, as all cases are compared with it.
    const auto usual = open();
    for (const auto& [fault, paths, longest] : cases) {
        // Takes away the faults of the case before; otherwise they would pile up and a slow case
        // could not be told from its predecessors.
        game->Server().Control("faults off");
        for (const auto& path : paths)
            game->Server().Control(QString("fault %1 %2 times 0").arg(path, fault));
        EXPECT_LT(open() - usual, longest) << fault << ' ' << paths.size();
    }
    // The faults of the last case are still on, so this also shows that a failed greeting doesn't
    // turn into a popup later.
    EXPECT_TRUE(Play("wait 15\ngone popup\n")) << "all else is well";
}

TEST_F(MainMenuTest, NothingGreetsOverTheInvitationAfterTheFirstChapter)
{
    ASSERT_TRUE(Play(ComeIn));
    auto& greetings = Get<WidgetQueueService>();
    greetings.Reset(); // as the menu is left
    // Any popup will do as a greeting; what counts is when the queue lets it through.
    const auto greet = [this] {
        return NewSimpleOkPopup(Get<IPopupBuilderService>(), "StoryScreen.Left", "StoryScreen.ReadOnElsewhere",
            "GameUpdateWidget.Ok", "test")
            .CreateAndShow();
    };
    // Queued before the chapter is completed and the menu loaded, so the greeting is already
    // waiting when the invitation appears. In another order the test would not show which of them
    // goes first.
    greetings.EnqueueAndRun<MainMenuTest>(greet, 100);
    Get<IGameplayService>().CompleteFirstChapter();
    LoadMenuAgain();
    ASSERT_TRUE(Play("see SocialWidget\nwait 2"));
    // The queue must have nothing running although the invitation has been up for 2 s. The next
    // step then closes the invitation and expects the greeting, which shows that it was held back
    // and not dropped.
    EXPECT_TRUE(greetings.IsFree());
    EXPECT_TRUE(Play("tap close\nsee История подождёт"));
}

TEST_F(MainMenuTest, APurchaseThatIsReadLateStillCounts)
{
    ASSERT_TRUE(Play(ComeIn));
    Wait(Get<ICurrencyService>().MakeCurrencyDebit(PurchaseObjectType::Choice, 1010522, 101));
    // The list of purchases takes 30 s, yet InMenu has to succeed before it is there. The check
    // for false that follows proves that the menu really didn't wait; without it, the later check
    // for true would say little.
    ASSERT_TRUE(Play("server fault get_purchases late lasts 30\nrestart\n" + InMenu));
    // The service is asked for anew at each call, and the first argument is the leading part of
    // the choice's number: 1010522 / 1'000'000 = 1.
    const auto isThere = [this] { return Get<InGamePurchasesService>().IsChoicePurchased(1, 1010522); };
    EXPECT_FALSE(isThere());
    ASSERT_TRUE(Play("wait 30"));
    EXPECT_TRUE(isThere());
}

TEST_F(MainMenuTest, AServerThatTakesLongForEachAnswerGetsASaveWithinTwoMinutes)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"));
    // Counted after the wait of 3 s, so that saves from the beginning of the chapter don't pass
    // for the one made on leaving.
    const int before = game->Server().CountRequests("save_chapter");
    ASSERT_TRUE(Play("server fault user/ late times 0 lasts 12\nslide 101007\ntap Коснуться стекла\n"
                     "gone Коснуться стекла\nsee phrase\ntap topPanel\ntap exit\n" +
                     InMenu));
    const auto start = loop.RealTime();
    // The clock starts once the menu is back, and the wait ends with the first request beyond
    // those counted before. The player does nothing more in that time: the save has to go out from
    // the menu.
    Wait(WaitUntil([&] { return game->Server().CountRequests("save_chapter") > before; }, {}));
    EXPECT_LT(loop.RealTime() - start, 2min);
    // With the device's own saves damaged, the phrase after the tap on the glass can be shown only
    // if the server has got the save.
    ASSERT_TRUE(Play("server faults off\ndamage saves/\nrestart\n" + InMenu + "tap Фонарщица\ntap play\n"));
    EXPECT_TRUE(Play("see Стекло было тёплым. Не как печка. Как ладонь.\n"));
}

TEST_F(MainMenuTest, AStoryWhoseSaveCantBeReadYetKeepsNoMenuClosed)
{
    ASSERT_TRUE(
        Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"
                      "slide 101007\ntap Коснуться стекла\nsee Стекло было тёплым. Не как печка. Как ладонь.\n"));
    for (const QString address : {"load_story", "load_chapter"}) {
        SCOPED_TRACE(address.toStdString());
        ASSERT_TRUE(Play("wait 5\nserver fault " + address + " silence times 0\n"));
        const auto start = loop.RealTime();
        ASSERT_TRUE(Play("restart\n" + InMenu));
        EXPECT_LT(loop.RealTime() - start, 10s);
        // The fault is lifted 2 s after play was tapped, and nothing is tapped again. The story
        // has to go on from the place that was read once the load gets its answer, and must not
        // begin anew for want of it.
        EXPECT_TRUE(Play("tap Фонарщица\ntap play\nwait 2\nserver faults off\n"
                         "see Стекло было тёплым. Не как печка. Как ладонь.\n"));
    }
}

TEST_F(MainMenuTest, AStoryWhoseSaveComesLateCanBeBegunAnew)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"
                              "slide 101007\ntap Коснуться стекла\ngone Коснуться стекла\nwait 5\n"));
    // The menu is reached while load_story still has up to 12 s to go, so the page of the story
    // opens before its save is known.
    ASSERT_TRUE(Play("server fault load_story late lasts 12\nrestart\n" + InMenu));
    EXPECT_TRUE(Play("tap Фонарщица\ntap restart\ntap restartStory\ntap confirm\ntap beginChapter\nsee phrase\n"));
}

TEST_F(MainMenuTest, AServerThatTakesLongForEachAnswerIsntAskedAgainAndAgainForANewStory)
{
    ASSERT_TRUE(Play(ComeIn + "server fault / late times 0 lasts 4\nrestart\n" + InMenu +
                     "tap Все истории\ntap Фонарщица\nwait 30"));
    // The 30 s before this let the page finish its own requests, so only those caused by play are
    // measured. At 4 s an answer, eleven requests in turn take 44 s and just fit, while a twelfth
    // would make it 48 s and fail.
    const auto start = loop.RealTime();
    ASSERT_TRUE(Play("tap play\nsee beginChapter"));
    EXPECT_LT(loop.RealTime() - start, 45s);
}

// From the device's copies: no save can be asked for.
TEST_F(MainMenuTest, WhoHasReadForYearsSeesAtOnceHowTheirStoriesStand)
{
    // Takes down for each card what a reader sees of their progress, with 0 where there is no next
    // chapter. The slots are copied into a vector, because the view over the map would refer to
    // the card, and the cards are gone after the restart. Comparing the whole lists also catches a
    // missing card or another order.
    const auto stories = [&] {
        std::vector<std::tuple<StorySlot, StoryUserStatusEnum, int, std::vector<QString>>> all;
        for (const auto& card : FindItem<MainMenuScreen>(*game->Running().Window().contentItem())->Cards()) {
            const auto slots_ = card->SeasonAndChapterAllSlots | std::views::values;
            all.emplace_back(card->Slot, card->StoryUserStatus, card->NextChapter ? card->NextChapter->id : 0,
                std::vector<QString>(slots_.begin(), slots_.end()));
        }
        return all;
    };
    // The long wait gives the copies on the device time to be complete before the saves on the
    // server fall silent.
    ASSERT_TRUE(Play(ComeIn + "server begun 20\nrestart\n" + InMenu + "wait 60"));
    for (const QString language : {"ru", "en"}) {
        ASSERT_TRUE(Play("language " + language + "\nwait 9"));
        // Taken while the server still answers, and for each language anew, since what is compared
        // may hold texts.
        const auto known = stories();
        ASSERT_TRUE(Play("server fault user/load silence times 0\nrestart\nsee MainMenuScreen\ngone LoadingScreen"));
        EXPECT_EQ(stories(), known) << language.toStdString();
        ASSERT_TRUE(Play("server faults off\n" + InMenu));
    }
}

TEST_F(MainMenuTest, OnlyTheFirstLoadTellsWhatItDoes)
{
    // Looks at the loading screen in every frame of the play and collects each different text that
    // was visible, so even a text shown for a single frame is caught. The subscription writes into
    // a local set and must not outlive this call, which is why it is held in a local variable.
    const auto watchLoad = [this] {
        std::set<std::string> shown;
        const auto look = loop.LateUpdating.Subscribe([&] {
            // The screen is missing in some frames, before it is made and after it is gone, so the
            // search may find nothing.
            if (auto* const screen = FindItem<LoadingScreen>(*game->Running().Window().contentItem()))
                for (const auto* text : {&screen->PercentText(), &screen->OperationText()})
                    if (text->isVisible())
                        shown.insert(text->text().toStdString());
        });
        EXPECT_TRUE(Play(InMenu));
        return shown;
    };
    // The login is done by hand instead of with ComeIn, because the watching has to start before
    // the menu is there.
    ASSERT_TRUE(Play("tap Войти как гость\n"));
    const auto first = watchLoad();
    EXPECT_THAT(first, Contains(EndsWith("%")));
    EXPECT_THAT(first, Contains("Loading: creating main menu"));
    LoadMenuAgain();
    EXPECT_THAT(watchLoad(), IsEmpty());
    // Going through the login again brings back the percentage but not the names of the steps,
    // whereas loading the menu from a story shows neither.
    Wait(Get<IScenes>().Load("LoginScene"));
    const auto later = watchLoad();
    EXPECT_THAT(later, Contains(EndsWith("%")));
    EXPECT_THAT(later, Each(Not(HasSubstr("Loading"))));
}

TEST_F(MainMenuTest, BehindTheListOfAllStoriesItsCardsKeepTheirPictures)
{
    ASSERT_TRUE(Play(ComeIn + "wait 2"));
    // Found once and kept, so the second look is at the same row while it lies behind the list.
    // The namespace is needed because the fixture's own FindItem hides this one.
    const auto* row = Code::FindItem(*game->Running().Window().contentItem(), "rowAll");
    // A width above zero is taken as the sign that the picture has its image. Just the first
    // picture in the row is looked at.
    const auto hasPicture = [row] { return Code::FindItem<Picture>(*row)->implicitWidth() > 0; };
    EXPECT_TRUE(hasPicture());
    ASSERT_TRUE(Play("tap Все истории\nwait 2"));
    EXPECT_TRUE(hasPicture());
}

TEST_F(MainMenuTest, TenLoadsLeaveNothingBehind)
{
    ASSERT_TRUE(Play(ComeIn));
    const auto load = [this] {
        LoadMenuAgain();
        EXPECT_TRUE(Play(InMenu + "wait 2\n"));
        return Memory();
    };
    // Measured after a load and not before it, so what the first load keeps for good is in both
    // readings.
    const auto before = load();
    for (int i = 0; i < 9; ++i)
        load();
    // Ten loads lie between the two readings, nine in the loop and this one, so anything above
    // about 50'000 bytes left behind by each load is noticed.
    EXPECT_LT(load(), before + 500'000) << "one menu without its pictures is more";
}

TEST_F(MainMenuTest, WhatTheBarsOpenLeavesNothingBehind)
{
    ASSERT_TRUE(Play(ComeIn));
    auto& screens = Get<IMainMenuScreensManager>();
    for (const auto name : {ScreenName::Store, ScreenName::Mail, ScreenName::Profile, ScreenName::OutfitGallery}) {
        SCOPED_TRACE(int(name));
        // Memory is read while the screen is open, so each reading includes one open screen and
        // they can be compared. The short wait after closing lets the screen go before the next
        // opening.
        const auto open = [&] {
            screens.OpenScreen(name);
            EXPECT_TRUE(Play("wait 3"));  // all has come
            const auto memory = Memory(); // when it is closed, its last picture may not have been drawn over yet
            screens.CloseAllScreens();
            EXPECT_TRUE(Play("wait 0.5"));
            return memory;
        };
        open(); // what it keeps for the next time is there now
        const auto before = open();
        for (int i = 0; i < 8; ++i)
            open();
        // Nine openings lie between the readings, so about 55'000 bytes each would be enough to
        // fail.
        EXPECT_LT(open(), before + 500'000);
    }
}

TEST_F(MainMenuTest, WhatIsBoughtIsPaidOnce)
{
    constexpr auto Paid = RequestProcessStatus::Completed, Refused = RequestProcessStatus::Error;
    struct Case
    {
        const char* server;
        int choice;
        RequestProcessStatus status;
        const char* shown;
    };
    // The cases build on each other and must keep their order: each starts with the balance that
    // the one before has left. First the server has 14 and refuses, while the game goes on showing
    // 100. Then 100 - 15 = 85, and the same choice bought again stays at 85. A refusal with 500
    // takes nothing, but a hangup or a late answer still ends as paid, with 85 - 20 = 65 and 65 -
    // 10 = 55.
    const Case cases[] = {
        {"balance donuts 14", 1010522, Refused, "100"}, // it costs 15
        {"balance donuts 100", 1010522, Paid, "85"},
        {"faults off", 1010522, Paid, "85"},
        {"fault decrease_new 500", 1020502, Refused, "85"},
        {"fault decrease_new hangup", 1020502, Paid, "65"},
        {"fault decrease_new late lasts 60", 2010332, Paid, "55"},
    };
    ASSERT_TRUE(Play(ComeIn));
    const auto buy = [this](int choice) {
        // The chapter is the choice's number without its last four digits: 1010522 gives 101.
        return Get<ICurrencyService>().MakeCurrencyDebit(PurchaseObjectType::Choice, choice, choice / 10'000);
    };
    for (const auto& [server, choice, status, shown] : cases) {
        SCOPED_TRACE(server);
        game->Server().Control(server);
        EXPECT_EQ(Wait(buy(choice))->Status, status);
        EXPECT_TRUE(Play(QString("see %1\n").arg(shown)));
    }
    // The list is built before the loop begins, so the second purchase is asked for before the
    // first is awaited, as with a double tap. Both report success, but 25 is taken once: 55 - 25 =
    // 30, where paying twice would leave 5.
    for (const auto& tap : {buy(1030472), buy(1030472)})
        EXPECT_EQ(Wait(tap)->Status, Paid);
    EXPECT_TRUE(Play("see 30\n"));
    // The purchases may be read before it is known whose they are.
    ASSERT_TRUE(Play("server fault account/get badjson\nrestart\n" + InMenu));
    for (const int choice : {1010522, 1020502, 2010332})
        EXPECT_TRUE(Get<InGamePurchasesService>().IsChoicePurchased(choice / 1'000'000, choice));
}

TEST_F(MainMenuTest, CoffeeCountsDownToTheNextCup)
{
    ASSERT_TRUE(Play(ComeIn + "server balance coffee 2\nserver fault timer/check badjson times 0\nrestart\n" + InMenu));
    // Without an answer about the timer there is no countdown, and the remaining time is 0 and not
    // some leftover value.
    EXPECT_EQ(Get<SoftCurrencyService>().RemainMilliSeconds(), 0);
    EXPECT_TRUE(Play("server faults off\nsee 00:00:20\nsee 3\n"));
    // After the third cup the countdown must start again by itself, with more than 40 s to go.
    Wait(WaitUntil([this] { return Get<SoftCurrencyService>().RemainMilliSeconds() > 40'000; }, {}));
    // 90'061'999 ms are 25 hours (90'000'000), one minute (60'000), one second (1'000) and 999 ms,
    // which are cut off and not rounded up. Hours go on past 24.
    EXPECT_EQ(FormatHours(90'061'999), "25:01:01");
}

TEST_F(MainMenuTest, AnotherLanguageReachesEveryCard)
{
    ASSERT_TRUE(Play(ComeIn));
    EXPECT_TRUE(Play("language en\nsee The Lamplighter\nsee Season 1, chapter 1 (1 of 3)\nsee Soon\ngone Фонарщица\n"));
}

TEST_F(MainMenuTest, OfTwoLanguagesChosenQuicklyTheLastIsShownOnce)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\n"));
    auto& menu = *FindItem<MainMenuScreen>(*game->Running().Window().contentItem());
    int completed = 0;
    const auto completions = menu.LocaleChangeCompleted.Subscribe([&] { ++completed; });
    // Reads the list through the property at each call, so it sees the present tags and not a copy
    // from before the change.
    const auto tags = [&menu] { return menu.property("_catalogScreen").value<CatalogScreen*>()->property("tags"); };
    const auto before = tags().toStringList().size();
    // The stories come 0.2 s late. Without a pause, or with one of 0.05 s, the second language is
    // chosen while the answer for the first is still out, and that answer must not win.
    for (const QString between : {"", "wait 0.05\n"}) {
        completed = 0;
        ASSERT_TRUE(
            Play("server fault Data/Stories late lasts 0.2\nlanguage en\n" + between + "language ru\nwait 3\n"));
        EXPECT_EQ(completed, 1);
        // The same number as before means that the tags were replaced; adding those of both
        // languages would give more.
        EXPECT_EQ(tags().toStringList().size(), before);
        EXPECT_TRUE(Play("see Фонарщица\ngone The Lamplighter\ngone Supernatural, Romance\n"
                         "tap wayOut\nsee Новинки\ngone The Lamplighter\ntap Все истории\n"));
    }
    // Without an answer the settings can be used and left all the same.
    ASSERT_TRUE(Play("tap wayOut\ntap settings\nserver fault / silence times 0\ntap language\ntap English\nwait 12\n"
                     "tap wayOut\ngone SettingsScreen\nsee Season 1, chapter 1 (1 of 3)\n"));
    // The menu's own texts were already English without the server. The titles come from it, so
    // they follow once it answers again, without another choice of language.
    EXPECT_TRUE(Play("server faults off\nwait 60\nsee The Lamplighter\ngone Фонарщица\n"));
}

// For pictures of the game a tester hides whatever players don't have.
TEST_F(MainMenuTest, BuildsWithCheatsHaveAPanelForTesters)
{
    BeginAnew(R"({"EnableCheatsPanel": true, "EnableDebugConsole": true})");
    // 2.9 s is still a tap and opens the panel, while 3.1 s hides the button and the debug output,
    // or brings them back.
    ASSERT_TRUE(Play(ComeIn + "see requests\nhold cheats 2.9\nsee Daily bonus\ntap closeCheats\ngone Daily bonus\n"));
    ASSERT_TRUE(Play("hold cheats 3.1\ngone requests\nwait 1\ngone Daily bonus\ngone cheatsButton\n"));
    ASSERT_TRUE(Play("hold cheats 3.1\nsee requests\nsee cheatsButton\ntap cheats\nsee Daily bonus\n"));

    const auto& saved = Get<DailyBonusSaver>();
    ASSERT_TRUE(Play("tap dailyBonusAlways\ntap dailyBonusOffset\ntype 3\n"));
    EXPECT_TRUE(saved.IsForcedShowingWidget());
    EXPECT_EQ(saved.GetOffset(), 3);
    // The text in the field can't be read as a number, so the offset saved before has to stay.
    EXPECT_TRUE(Play("type x\nsee Can't parse [03x]\n"));
    EXPECT_EQ(saved.GetOffset(), 3);
}

} // namespace Code
