/*
 * Plays a story's page from the catalogue on: opening it, reading on, paying coffee, starting
 * again, and what happens when another device has read further or the server fails. The fixture
 * stops in the catalogue, where ToPage can follow. ReadToSecondChapter writes a usual state of
 * reading through the slots service, SaveElsewhere changes the save on the server behind the
 * game's back, and SetCoffee sets the balance on both sides. Most restart tests go through taps;
 * two call StoryRestart directly to compare its outcome with what the server holds afterwards.
 */
#include "economy/ICurrencyService.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "menu/description/StoryRestart.h"
#include "menu/description/StoryViewService.h"
#include "platform/Button.h"
#include "save/ICatalogueMemory.h"
#include "save/ISlotsService.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/platform/Tap.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

using namespace testing;

namespace Code {

const QString InCatalogue = "tap Все истории\n";
const QString ToPage = "tap Фонарщица\nsee FullDescriptionStoryView\n";
const QString Back = "tap back\ngone FullDescriptionStoryView\n";

const QString Untouched = "Ничего не изменилось: история осталась, как была. Попробуйте ещё раз.";
// Shown when the outcome of a restart isn't known yet; Untouched is for one that has certainly not
// happened.
const QString Uncertain = "Сервер ещё не ответил, начал ли он историю заново. Мы спросим снова, загляните чуть позже.";

const QString SavedOnDevice = "Сохранено на устройстве";

struct StoryPageTest : GameTest
{
    StoryPageTest() { Play(ComeIn + InCatalogue); }

    template <class T>
    T& InScene()
    {
        return Get<Scenes>().Current()->Get<T>();
    }
    ISlotsService& Slots() { return Get<ISlotsService>(); }
    Shared<ChapterModel> Chapter(int id)
    {
        return FindChapter(*Get<ChaptersModelsStorage>().GetStoryChapters(1), &ChapterModel::id, id);
    }
    // The first chapter is done, the second begun.
    void ReadToSecondChapter()
    {
        Wait(Slots().LoadSlotsAsync(1, SlotsLoadingMode::Default));
        if (Slots().HasRegisteredChapter({1, 1}, 102))
            return;
        Wait(Slots().AddRelationProgressAsync({{1, 1}}, {})); // a save builds on what was read
        if (!Slots().IsChapterDone({1, 1}, 101)) {
            Wait(Slots().SaveNewChapterAsync({1, 1}, Chapter(101), nullptr, 101001));
            Wait(Slots().SaveLastChapterAsync({1, 1}, Chapter(101), 101002));
        }
        Wait(Slots().SaveNewChapterAsync({1, 1}, Chapter(102), Chapter(101), 102001));
        Wait(Slots().LoadSlotsAsync(1, SlotsLoadingMode::ClearCache));
    }
    // Another device saves the last chapter of the first slot.
    void SaveElsewhere(const std::function<void(Json::Value&)>& change)
    {
        auto& requests = Get<IRequestService>();
        const auto address = Get<IAppServerService>().GetBackendURL() + "user/";
        auto save =
            *Json::Read<Json::Value>(Wait(requests.SendRequest(RequestData::Get(address + "load_chapter/1/1"))));
        change(save);
        Wait(requests.SendRequest(RequestData::Post(address + "save_chapter/", Json::Write(save))));
    }
    // Searches the visible descendants at any depth. A hidden item hides everything below it, and
    // the starting item itself isn't compared.
    static bool Shows(const QQuickItem& within, const QString& text)
    {
        return std::ranges::any_of(within.childItems(), [&](const auto* child) {
            return child->isVisible() && (child->property("text").toString() == text || Shows(*child, text));
        });
    }
    // Sets the server's balance and makes the game ask for it, so both agree. A script that says
    // "server balance coffee" changes the server only and leaves the game with the old number.
    void SetCoffee(int amount)
    {
        game->Server().Control(QString("balance coffee %1").arg(amount));
        Wait(Get<IAccountService>().UpdateAccount());
    }
};

// The server is silent from the tap on, about everything.
TEST_F(StoryPageTest, StandsAtOnceAndCanBeLeftWhateverTheServerDoes)
{
    const auto tapped = loop.RealTime();
    // The fault comes before the tap, so all that is seen within the second has to be known to the
    // game already.
    EXPECT_TRUE(Play("server fault / silence times 0\n" + ToPage + "see Безымянный фонарь\nsee ещё пишется"));
    EXPECT_LT(loop.RealTime() - tapped, 1s);
    EXPECT_TRUE(Play("wait 5\n" + Back));
    EXPECT_TRUE(Play("server faults off\n" + ToPage + "tap storyContent1\nsee slot1\n" + Back));
}

TEST_F(StoryPageTest, PointsThatArentKnownYetArentZero)
{
    ReadToSecondChapter();
    // The points come 5 seconds late. After one second no 0 may stand there; it appears only when
    // the answer really says so.
    EXPECT_TRUE(Play("server fault user/load_chapter late times 0 lasts 5\n" + ToPage + "wait 1\ngone 0\nsee 0"));
}

// Another device has begun the chapter anew, and read it with other answers up to the same slide.
TEST_F(StoryPageTest, ShowsThePointsThatWereEarnedElsewhere)
{
    ReadToSecondChapter();
    const auto earnElsewhere = [&](int points) {
        SaveElsewhere([=](Json::Value& save) {
            // The game's data is JSON kept as text inside the save, so it is parsed, changed and
            // written back as a string.
            auto data = *Json::Read<Json::Value>(save["gameData"].Text());
            constexpr int courage = 18;
            data.Edit("RelationProgress").Edit(QString::number(courage)).Set("CharId", courage).Set("Points", points);
            save.Set("gameData", QString(Json::Write(data)));
        });
    };
    earnElsewhere(41);
    EXPECT_TRUE(Play(ToPage + "see 41\n" + Back + "wait 5\n"));
    earnElsewhere(42);
    // The page is opened while nothing can be loaded and stays open for 20 seconds. Once the
    // server answers, 42 must replace the old points without another tap.
    EXPECT_TRUE(Play("server fault user/load_ silence times 0\n" + ToPage + "wait 20\nserver faults off\nsee 42\n"));
}

TEST_F(StoryPageTest, WhoReadsOnFromASaveThatWasRefusedAndIsVoidSinceIsToldAtOnce)
{
    // The refused save stays on the device. Then the chapter is marked as done on the server, so
    // what waits on the device is out of date.
    const QString toAnswer = "server fault save_chapter 400 times 0\nslide 101007\ntap Коснуться стекла\n";
    ASSERT_TRUE(Play(ToPage + "tap play\ntap beginChapter\nsee phrase\nwait 5\n" + toAnswer + "see " + SavedOnDevice +
                     "\ntap Понятно\ngone popup\nserver faults off\n"));
    SaveElsewhere([](Json::Value& save) { save.Set("done", true); });
    // Nothing is tapped here: the message has to come by itself when the server accepts requests
    // again.
    EXPECT_TRUE(
        Play("see Вы уже читали дальше на другом устройстве. Откройте историю заново, чтобы продолжить оттуда.\n"));
}

TEST_F(StoryPageTest, NobodyIsSentToTheStoreForCoffeeThatAnotherDeviceHasGot)
{
    SetCoffee(0);
    // The game believes in 0 cups while the server has 2, so it must ask the server before it
    // sends anybody to the store.
    EXPECT_TRUE(Play(ToPage + "server balance coffee 2\ntap play\ntap beginChapter\nsee phrase"));
}

TEST_F(StoryPageTest, FollowsTheLanguage)
{
    EXPECT_TRUE(Play(ToPage + "language en\nsee Season 1, chapter 1 (1 of 3)\nsee The Nameless Lamp\n"
                              "see The Lamplighter\npicture translated_page\n"));
}

// The sample stories are written in Russian and translated into English. Not every server says in which it answers.
TEST_F(StoryPageTest, TellsBeforeCoffeeIsPaidWhatIsntTranslated)
{
    // Each entry is the language's code followed by the steps to play in it. Where a translation
    // exists, the wait gives a wrong hint time to appear before its absence is checked.
    const QString languages[] = {"en\nwait 3\ngone not translated", "es\nsee sin traducir", "tr\nsee çevirisi yok",
        "ru\nwait 3\ngone нет перевода"};
    EXPECT_TRUE(Play(ToPage));
    for (const QString told : {"on", "off"})
        for (const auto& language : languages)
            EXPECT_TRUE(Play("server languages " + told + "\nlanguage " + language + "\n"));
}

TEST_F(StoryPageTest, NobodyIsBotheredWhenItIsntKnownWhatIsTranslated)
{
    // The answer about the slides is missing in three ways. The minute of waiting shows that
    // neither the hint nor a connection message comes late.
    for (const QString fault : {"silence", "500", "404"})
        EXPECT_TRUE(Play("server faults off\nserver fault Slides " + fault + " times 0\nlanguage es\n" +
                         "tap The Lamplighter\nsee aún se escribe\nwait 60\ngone sin traducir\n"
                         "gone Se ha cortado la conexión\n" +
                         Back + "language en\n"));
}

TEST_F(StoryPageTest, AStoryThatDoesntOpenLeavesThePageAsItWas)
{
    EXPECT_TRUE(
        Play("server fault Slides/101 badjson times 0\n" + ToPage +
             "tap play\nsee История не открылась. Загляните ещё раз чуть позже.\ntap Закрыть\ngone LoadingScreen\n"));
    EXPECT_FALSE(Slots().HasRegisteredChapter({1, 1}, 101)) << "paid for, and not read";
    // The same tap on the same page must work as soon as the slides are readable, and only now is
    // the chapter registered.
    EXPECT_TRUE(Play("server faults off\ntap play\nsee StoryScreen\n"));
    EXPECT_TRUE(Slots().HasRegisteredChapter({1, 1}, 101));
}

TEST_F(StoryPageTest, CoffeeIsAskedForANewChapterOnlyAndBeforeARestart)
{
    // Finds the button anew at each call, since the page is closed and opened between the checks.
    // An empty text means that reading on costs nothing.
    const auto price = [this] {
        return FindItem(*game->Running().Window().contentItem(), "play")->property("price").toString();
    };
    SetCoffee(0);
    EXPECT_TRUE(Play(ToPage));
    EXPECT_EQ(price(), "1");
    EXPECT_TRUE(Play("tap play\nsee CoffeeWidget\ngone FullDescriptionStoryView\ntap close\n"));
    ReadToSecondChapter();
    ASSERT_EQ(Get<ICurrencyService>().softCurrencyProperty(), 0);
    // The second chapter is already begun, so play is free with no coffee at all, while a restart
    // asks for some first.
    EXPECT_TRUE(
        Play(ToPage + "see Вырезанная страница\ntap restart\nsee CoffeeWidget\ntap close\ngone CoffeeWidget\n"));
    EXPECT_EQ(price(), "");
    EXPECT_TRUE(Play("tap play\nsee StoryScreen\n"));
    EXPECT_TRUE(Get<ICatalogueMemory>().GetLaunchData(1));
}

TEST_F(StoryPageTest, WhoWaitsForCoffeeIsToldWhenThereIsACup)
{
    SetCoffee(0);
    // The cup is given on the server only; coming back after 3 seconds makes the game hear of it,
    // and the widget closes by itself.
    EXPECT_TRUE(Play(ToPage + "tap play\nsee CoffeeWidget\nserver balance coffee 1\naway 3\ngone CoffeeWidget\n"));
    SetCoffee(0);
    EXPECT_TRUE(Play(ToPage + "tap play\nsee CoffeeWidget\n"));
    auto& window = game->Running().Window();
    // Pressed and not released: while the finger is down the widget must stay, although the cup
    // has arrived. The release below lets it close.
    SendMouse(window, QEvent::MouseButtonPress, {20, 20});
    SetCoffee(1);
    EXPECT_TRUE(Play("wait 2\nsee CoffeeWidget\n")) << "a finger lies on it";
    SendMouse(window, QEvent::MouseButtonRelease, {20, 20});
    EXPECT_TRUE(Play("gone CoffeeWidget\n"));
}

TEST_F(StoryPageTest, AnAdvertisementComesBeforeANewChapterAndNeverForWhoReadsOn)
{
    ReadToSecondChapter();
    // Closes the second chapter, so the next tap on play begins a new one and the advertisement is
    // due. After the exit the same chapter is only read on, and none may come.
    Wait(Slots().SaveLastChapterAsync({1, 1}, Chapter(102), 102002));
    EXPECT_TRUE(Play("server clock 4000\naway 1\nwait 5\n" + ToPage +
                     "tap play\nsee PracticeAd\nwait 6\ntap closeAd\ntap beginChapter\nsee phrase\n"
                     "tap topPanel\ntap exit\n" +
                     ToPage + "tap play\nwait 2\n"));
    // FindItem gives null for what isn't there. The script has waited 2 seconds, time enough for
    // an advertisement to show.
    EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "PracticeAd"));
}

TEST_F(StoryPageTest, OnlyWhatWasBegunCanBeBegunAgain)
{
    EXPECT_TRUE(Play(ToPage + "see restart\n"));
    // The button is shown but can't be used while nothing has been read.
    EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "restart")->property("interactable").toBool());
    EXPECT_TRUE(Play(Back));
    ReadToSecondChapter();
    EXPECT_TRUE(Play(ToPage + "tap restart\nsee restartChapter\nsee «Вырезанная страница»\nsee restartFromChapter\n"));
}

// The page hears of it by the tap, or before, as when a slot is bought.
TEST_F(StoryPageTest, WhoHasFinishedTheChapterElsewhereIsAskedBeforeTheNextOneTakesACup)
{
    for (const QString hearing :
        {"tap play\n", "tap storyContent1\ntap slot2\ntap Открыть за 30\nsee Начать здесь\ntap close\n", "away 1\n"})
    {
        SCOPED_TRACE(hearing.toStdString());
        // Each way of hearing ends with a chapter paid for, so the next needs a new game and the
        // fixture's steps again.
        BeginAnew();
        ASSERT_TRUE(Play(ComeIn + InCatalogue + "server balance donuts 100\n"));
        ReadToSecondChapter();
        SetCoffee(3);
        ASSERT_TRUE(Play(ToPage + "see Вырезанная страница\nwait 3\n"));
        SaveElsewhere([](Json::Value& save) { save.Set("done", true).Set("progress", 102070); });

        // Asks the server first, so that a cup taken there is seen here as well.
        const auto coffee = [this] {
            Wait(Get<IAccountService>().UpdateAccount());
            return Get<ICurrencyService>().softCurrencyProperty().Value();
        };
        EXPECT_TRUE(Play(hearing + "gone Вырезанная страница\n"));
        // Until it is known which chapter comes next, the button must not invite a tap that could
        // cost a cup.
        EXPECT_FALSE(FindItem<Button>(*game->Running().Window().contentItem(), "play")->IsLit()) << "who has read it?";
        EXPECT_TRUE(Play("gone LoadingScreen\nsee play\n"));
        // Hearing of the other device costs nothing, even where a tap on play brought the news.
        // The next tap pays for the third chapter: 3 - 1 = 2.
        EXPECT_EQ(coffee(), 3);
        EXPECT_TRUE(Play("tap play\nsee StoryScreen\n"));
        EXPECT_EQ(coffee(), 2);
    }
}

TEST_F(StoryPageTest, TheMenuTellsWhoComesBackHowFarTheyHaveReadElsewhere)
{
    ReadToSecondChapter();
    ASSERT_TRUE(Play("restart\n" + InMenu + "see Сезон 1, серия 2 (2 из 3)\nwait 5\n"));
    SaveElsewhere([](Json::Value& save) { save.Set("done", true).Set("progress", 102070); });
    // Chapter 2 is done elsewhere while the menu is open. Going away for 3 seconds and coming back
    // must be enough for the card to move on to chapter 3.
    EXPECT_TRUE(Play("away 3\nsee Сезон 1, серия 3 (3 из 3)\n"));
}

TEST_F(StoryPageTest, WhoReadsWithoutTheServerHearsWhenItIsBackThatTheyHaveReadOnElsewhere)
{
    ASSERT_TRUE(Play(ToPage + "tap play\ntap beginChapter\nsee phrase\nwait 5\n"));
    SaveElsewhere([](Json::Value& save) { save.Set("done", true); });
    EXPECT_TRUE(Play("server stop\nwait 3\ntap story\n"));
    // Sent while the server is stopped, so it fails. What was read meanwhile meets the finished
    // chapter only after the return, and then the reader is led to the menu.
    Forget(Get<IAccountService>().UpdateAccount()); // in vain
    EXPECT_TRUE(Play("wait 20\nserver return\nsee MainMenuScreen\nsee История подождёт\n"));
}

TEST_F(StoryPageTest, ARestartedStoryIsBegunAgainFromWhereThePlayerSaid)
{
    struct Case
    {
        QString way;
        bool isFirstKept;
    };
    // Restarting the present chapter leaves the first one done. The second way picks chapter 2 and
    // then chapter 1 again, so the last choice must win and both chapters are forgotten.
    const Case cases[] = {
        {"tap restartChapter\ntap confirm\n", true},
        {"tap restartFromChapter\nsee Сезон 1, серия 1\n"
         "see Вернуться в начало: сезон 1, серия 1. Всё, что было после, забудется.\n"
         "tap chapters\ntap Сезон 1, серия 2\n"
         "see Вернуться в начало: сезон 1, серия 2. Всё, что было после, забудется.\n"
         "tap chapters\ntap Сезон 1, серия 1\ntap confirm\n",
            false},
    };
    for (const auto& [way, isFirstKept] : cases) {
        SCOPED_TRACE(way.toStdString());
        // Builds up again what the round before has taken away, or returns at once if it is still
        // there.
        ReadToSecondChapter();
        SetCoffee(2);
        EXPECT_TRUE(Play(ToPage + "tap restart\n" + way + "see StoryScreen\ngone LoadingScreen\n"));
        EXPECT_EQ(Slots().IsChapterDone({1, 1}, 101), isFirstKept);
        EXPECT_EQ(Slots().HasRegisteredChapter({1, 1}, 102), isFirstKept);
        // Goes to the menu directly from the story, because the next round starts from the
        // catalogue.
        Wait(Get<IScenes>().Load("Scenes/MainMenuScene"));
        EXPECT_TRUE(Play(InMenu + InCatalogue));
    }
}

TEST_F(StoryPageTest, WhoIsAskedAboutARestartLosesNoChapterThatWasBegunElsewhereMeanwhile)
{
    ReadToSecondChapter();
    // Coming back with nothing changed must leave the question open; only the news of chapter 103
    // below may close it.
    EXPECT_TRUE(Play(ToPage + "tap restart\ntap restartChapter\nsee confirm\naway 1\nwait 5\nsee confirm\n"));
    SaveElsewhere([](Json::Value& save) { save.Set("chapterID", 103).Set("progress", 103001); });
    EXPECT_TRUE(Play("away 1\ngone RestartProgressWidget\nsee restart\n"));
}

// Whatever fails, it is certain afterwards where the story stands, or the player hears that it isn't yet.
TEST_F(StoryPageTest, AfterARestartThatFailedTheStoryIsRestartedOrUntouched)
{
    using enum StoryRestart::Outcome;
    struct Case
    {
        const char* fault;
        StoryRestart::Outcome outcome;
        QString told;
        bool isRestarted; // once the server is itself again
    };
    const Case cases[] = {
        {"fault reset_chapter 409 times 0", Failed, Untouched, false},
        {"balance coffee 0", NoCoffee, "", false},
        {"fault reset_chapter 500 times 1", Restarted, "", true},
    };
    // Called without the taps so that the outcome itself can be compared; nullptr asks for the
    // whole story.
    auto& restart = InScene<StoryRestart>();
    int newCards = 0;
    const auto cards = InScene<StoryViewService>().OnSlotChangedEvent.Subscribe([&](const auto&) { ++newCards; });
    for (const auto& [fault, outcome, told, isRestarted] : cases) {
        SCOPED_TRACE(fault);
        SetCoffee(5);
        ReadToSecondChapter();
        SetCoffee(2);
        const auto story = Get<StoriesModelsStorage>().GetStoryModelById(1);
        const auto card = Wait(InScene<StoryCardDataFactory>().CreateStoryViewModel(story, true));
        // Set to zero after the preparation, which may announce new cards too.
        newCards = 0;
        // For the second case this takes the coffee on the server only, so the game still believes
        // in its 2 cups when the restart begins.
        game->Server().Control(fault);
        const auto begun = loop.RealTime();
        EXPECT_EQ(Wait(restart.Restart(card, nullptr)), outcome);
        EXPECT_LT(loop.RealTime() - begun, 25s);
        if (!told.isEmpty())
            EXPECT_TRUE(Play(QString("see %1\ntap Понятно\ngone %1\n").arg(told)));
        game->Server().EndFaults();
        Wait(WaitUntil([&] { return !restart.IsUncertain({1, 1}); }, {}));
        // The bool counts as 0 or 1: exactly one new card after a success or a failure, none if
        // only coffee was missing.
        EXPECT_EQ(newCards, outcome != NoCoffee);
        Wait(Slots().LoadSlotsAsync(1, SlotsLoadingMode::ClearCache));
        // Chapter 102 is either still registered or the story was restarted, never both and never
        // neither.
        EXPECT_NE(Slots().HasRegisteredChapter({1, 1}, 102), isRestarted);
    }
}

TEST_F(StoryPageTest, TheMenuTellsOfANewSlotWhileThatIsStillBeingSaved)
{
    ReadToSecondChapter();
    int next = 102;
    const auto cards = InScene<StoryViewService>().OnSlotChangedEvent.Subscribe(
        [&](const auto& card) { next = card->NextChapter->id; });
    Play("server balance donuts 100\n" + ToPage +
         "tap storyContent1\ntap slot2\ntap Открыть за 30\nsee Начать здесь\nserver fault save_story silence times 0\n"
         "tap Начать здесь\ngone Начать здесь\n" +
         Back);
    // The new slot starts at chapter 101. The card must say so although save_story hasn't been
    // answered.
    EXPECT_EQ(next, 101);
}

// Once it is back nobody has asked it since.
TEST_F(StoryPageTest, WithoutAConnectionNobodyWaitsForARestart)
{
    const QString again = "tap restart\ntap restartStory\ntap confirm\n", told = "see " + Untouched + "\n";
    ReadToSecondChapter();
    SetCoffee(2);
    ASSERT_TRUE(Play(ToPage + "wait 3\nserver stop\n" + again));
    const auto confirmed = loop.RealTime();
    EXPECT_TRUE(Play(told));
    // A stopped server is noticed quickly, so the limit is far below that for a silent one.
    EXPECT_LT(loop.RealTime() - confirmed, 4s);
    // The failed attempt mustn't stand in the way: the same taps have to work right after the
    // server's return.
    EXPECT_TRUE(Play("tap Понятно\ngone popup\nserver return\n" + again + "see StoryScreen\n"));
}

TEST_F(StoryPageTest, ASlowServerIsGivenTheTimeToBeginAStoryAgain)
{
    ReadToSecondChapter();
    SetCoffee(2);
    // Every single answer takes 4 seconds and a restart needs several of them. Their sum must not
    // be taken for a failure.
    EXPECT_TRUE(Play(ToPage + "server fault user/ late times 0 lasts 4\nserver fault account/ late times 0 lasts 4\n" +
                     "tap restart\ntap restartStory\ntap confirm\nsee StoryScreen\n"));
    EXPECT_FALSE(Slots().HasRegisteredChapter({1, 1}, 102));
}

TEST_F(StoryPageTest, ARestartThatWasAskedForJustBeforeABreakIsntMadeUpForLater)
{
    ReadToSecondChapter();
    SetCoffee(2);
    // The player leaves for a minute while the restart is waiting for its answers. It must be
    // given up and said so, not carried out after the return.
    EXPECT_TRUE(
        Play(ToPage + "server fault account/ late times 0 lasts 3\ntap restart\ntap restartStory\ntap confirm\n" +
             "away 60\nsee " + Untouched + "\n"));
    EXPECT_TRUE(Slots().HasRegisteredChapter({1, 1}, 102));
}

TEST_F(StoryPageTest, WhoHasReadFurtherOnAnotherDeviceChoosesAnewWhereToBegin)
{
    ReadToSecondChapter();
    SetCoffee(2);
    ASSERT_TRUE(Play(ToPage + "tap restart\ntap restartChapter\nsee «Вырезанная страница»\nwait 3\n"));
    // Comes after the choice and before the confirmation, so the player decided without knowing of
    // chapter 103.
    SaveElsewhere(
        [](Json::Value& save) { save.Set("chapterID", 103).Set("chapterNumber", 3).Set("progress", 103001); });
    EXPECT_TRUE(Play("tap confirm\nsee Вы уже читали дальше на другом устройстве, поэтому история осталась, как была. "
                     "Выберите ещё раз, откуда начать.\n"));
    EXPECT_TRUE(Slots().HasRegisteredChapter({1, 1}, 102));
}

TEST_F(StoryPageTest, WhoWasToldThatARestartIsUncertainHearsThatItWasGivenUp)
{
    ReadToSecondChapter();
    SetCoffee(2);
    // Only reset_chapter stays silent, and the script never ends that fault; other requests are
    // answered, so the game can still find out that nothing was reset.
    EXPECT_TRUE(
        Play(ToPage + "server fault reset_chapter silence times 0\ntap restart\ntap restartStory\ntap confirm\n" +
             "see " + Uncertain + "\ntap Понятно\ngone " + Uncertain + "\nsee " + Untouched + "\ntap Понятно\ngone " +
             Untouched + "\nsee Вырезанная страница\n"));
    EXPECT_TRUE(Slots().HasRegisteredChapter({1, 1}, 102));
}

// Each request of each way to begin again is refused, cut off or left without an answer, in turns, until the player
// hears what came of it.
TEST_F(StoryPageTest, ARestartIsCertainInTheEndWhicheverRequestFails)
{
    auto& restart = InScene<StoryRestart>();
    auto& server = game->Server();
    // An ASSERT inside this lambda leaves the lambda only; the test itself goes on.
    const auto prepare = [&] {
        SetCoffee(5);
        ReadToSecondChapter();
        ASSERT_TRUE(Slots().HasRegisteredChapter({1, 1}, 102));
    };
    const auto beginAgain = [&](int from) {
        const auto story = Get<StoriesModelsStorage>().GetStoryModelById(1);
        const auto card = Wait(InScene<StoryCardDataFactory>().CreateStoryViewModel(story, true));
        return Wait(restart.Restart(card, from ? Chapter(from) : nullptr)) == StoryRestart::Outcome::Restarted;
    };
    const QStringList faults{"400", "hangup", "silence"};
    for (const int from : {0, 101, 102}) { // the whole story, a chapter read before, the present one
        prepare();
        // The first restart runs without faults, and the requests from here on show which paths it
        // uses. Each of them is then broken in turn.
        const auto before = server.Requests().size();
        ASSERT_TRUE(beginAgain(from));
        std::set<QString> paths;
        // Cuts off the query, so that requests which differ only in their parameters count as one
        // path.
        for (size_t i = before; i < server.Requests().size(); ++i)
            paths.insert(server.Requests()[i].path.section('?', 0, 0));
        paths.erase(QString()); // whether the server is there, because of an earlier silence
        ASSERT_GT(paths.size(), 3);

        // Starting at the chapter's number shifts the faults: 0 and 102 begin with "400", 101
        // begins with "silence" as 101 % 3 = 2. So a path can meet another fault on another way.
        for (int turn = from; const auto& path : paths) {
            const auto fault = path + ' ' + faults[turn++ % faults.size()];
            SCOPED_TRACE(QString("from %1, %2").arg(from).arg(fault).toStdString());
            prepare();
            server.Control("fault " + fault + " times 0");
            // The second value is asked after the restart is over, because declarators are
            // evaluated from left to right.
            const bool isRestarted = beginAgain(from), isCertain = !restart.IsUncertain({1, 1});
            server.EndFaults();
            // This message covers the one about the restart, so it has to be closed before that
            // can be awaited.
            if (Shows(*game->Running().Window().contentItem(), SavedOnDevice)) // told once, above all else
                EXPECT_TRUE(Play("tap Понятно\ngone " + SavedOnDevice));
            if (!isRestarted)
                EXPECT_TRUE(Play(QString("see %1\ntap Понятно\ngone %1").arg(isCertain ? Untouched : Uncertain)));
            Wait(WaitUntil([&] { return !restart.IsUncertain({1, 1}); }, {}));
            Wait(Slots().LoadSlotsAsync(1, SlotsLoadingMode::ClearCache));
            // Each of the three ways removes 102, the restart of 102 itself included, so its
            // absence tells that a restart took place.
            const bool isForgotten = !Slots().HasRegisteredChapter({1, 1}, 102);
            // If the player was told something certain, the server must agree. After an uncertain
            // answer either result is right, as long as the uncertainty has ended.
            if (isCertain)
                EXPECT_EQ(isForgotten, isRestarted);
            // A restart of 102 leaves the first chapter done in any case; on the other ways it is
            // forgotten together with 102.
            EXPECT_EQ(Slots().IsChapterDone({1, 1}, 101), from == 102 || !isForgotten);
        }
    }
}

TEST_F(StoryPageTest, WhatWasReadUnderAWrongClockDoesNotStayFirst)
{
    const QString read = "tap play\ntap beginChapter\nsee phrase\nwait 2\ntap topPanel\ntap exit\n" + InMenu;
    // The other story is read with the device's clock set by 86400 seconds, a day, and story 1
    // afterwards with -86400.
    ASSERT_TRUE(Play("server deviceclock 86400\ntap Письма с орбиты\n" + read + "server deviceclock -86400\n" +
                     InCatalogue + "tap Фонарщица\n" + read));
    const auto& memory = Get<ICatalogueMemory>();
    // What was read last must come first, even though the device's clock showed an earlier time
    // then.
    EXPECT_GT(memory.GetLaunchData(1), memory.GetLaunchData(2));
}

} // namespace Code
