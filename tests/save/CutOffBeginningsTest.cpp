/*
 * Cuts a phone off while it begins a chapter, lets the same player go on with a tablet, and checks
 * on the server what was paid and where the player stands. BeginOnPhone leaves the phone offline
 * with slide 8 unsent, PlayOnTablet does what the case asks and closes the tablet, and the test
 * then restores the connection and lets time pass. The server's change callback counts the cups.
 * There is a single rule for how calls are answered, so each use of LeavePhoneAlone replaces the
 * last.
 */
#include "tests/save/SaveWorld.h"

using namespace Code;
using namespace testing;

namespace {

// What became of a chapter's first save.
enum Way
{
    Lost,    // it never arrived
    Unheard, // it did, but not the answer
    Answered,
};
// What its player has done on the tablet since. There the chapter is begun anew where the server doesn't have it.
enum Elsewhere
{
    Nothing,
    Opened,
    ReadOn,
    GivenUp,
    BegunAnew, // after that
    ReadAnew,
};

// ReadThere is below ReadHere, so keeping the highest slide instead of the latest would give 8
// where 3 is expected.
constexpr int Nowhere = -1, ReadHere = 8, ReadThere = 3;

// The phone begins a chapter, its player reads on without a connection, and takes the tablet.
struct CutOffBeginningsTest : Test, SaveWorld
{
    const StorySlot slot{7, 1};
    QString player;
    int cups = 0; // that the server has taken

    CutOffBeginningsTest()
    {
        // Only growth counts: a first chapter begun, given up and begun anew takes the slot from 0
        // to 1, back to 0 and to 1 again, which makes 2 cups.
        server.onChange = [this](const RequestData&, const Devserver::Player& before, const Devserver::Player& after) {
            cups += Count(after) > Count(before);
        };
    }
    static size_t Count(const Devserver::Player& player)
    {
        const auto story = player.stories.find(7);
        return story != player.stories.end() && story->second.saved.contains(1)
                   ? story->second.saved.at(1).chapters.size()
                   : 0;
    }
    static ISlotsService& Slots(GameRun& run) { return run.Get<ISlotsService>(); }
    static Shared<ChapterModel> Chapter(int order) { return order > 0 ? FakeChapters::Make(7, order) : nullptr; }

    GameRun& Open(GameRun& run)
    {
        Wait(Slots(run).PrepareSlot(slot));
        Wait(Slots(run).AddRelationProgressAsync({slot}, {}));
        Wait(Slots(run).SaveStoryAndGameData(slot));
        return run;
    }
    // The new chapter starts at slide 0, which is the slide expected after "begun anew". For order
    // 1 there is no chapter before it and null is passed.
    Task<ChapterSaveResult> Begin(GameRun& run, int order)
    {
        return Slots(run).SaveNewChapterAsync(slot, Chapter(order), Chapter(order - 1), 0);
    }
    // An empty address matches every call of the phone, so Fate::Lost with it cuts the phone off
    // and Fate::Answered reconnects it. The tablet is always answered.
    void LeavePhoneAlone(const QString& address, Fate fate)
    {
        server.fate = [=, this](const RequestData& call) {
            // Looked up at each call, because the rule stays in place while the phone is killed
            // and started again.
            const bool isPhones = phone.run && server.sender == &phone.run->queue;
            return isPhones && call.Url.contains(address) ? fate : Fate::Answered;
        };
    }
    void BeginOnPhone(int order, Way way)
    {
        auto& run = Open(Play(phone, player));
        if (order > 1) {
            Wait(Begin(run, 1));
            Wait(Slots(run).SaveLastChapterAsync(slot, Chapter(1), 9));
            Pass(10s);
        }
        // Drops the cup for chapter 1 and those of earlier players, so that 1 means the tested
        // beginning.
        cups = 0;
        // Way is the index here, so its order must match the array's.
        LeavePhoneAlone("save_chapter", std::array{Fate::Lost, Fate::AnswerLost, Fate::Answered}[way]);
        Forget(Begin(run, order));
        Pass(3s);
        LeavePhoneAlone("", Fate::Lost);
        Forget(Slots(run).SaveCurrentChapterAsync(slot, Chapter(order), ReadHere));
        Pass(1s);
    }
    // The comparisons with >= rest on the order of Elsewhere: ReadAnew comes after GivenUp and
    // BegunAnew, so it also gives up and begins again before it reads to slide 3.
    void PlayOnTablet(int order, Elsewhere what)
    {
        if (what == Nothing)
            return;
        auto& run = Open(Play(tablet, player));
        const auto begin = [&] {
            // After Lost the server has no chapter, so the tablet begins it and pays the cup. The
            // phone's late beginning must then not cost a second one.
            if (!Slots(run).HasRegisteredChapter(slot, Chapter(order)->id))
                Wait(Begin(run, order));
            Pass(5s);
        };
        begin();
        if (what >= GivenUp)
            Wait(run.Get<IResetProgressService>().ResetProgressToChapter(slot, Chapter(order)));
        if (what >= BegunAnew)
            begin();
        if (what == ReadOn || what == ReadAnew)
            Wait(Slots(run).SaveCurrentChapterAsync(slot, Chapter(order), ReadThere));
        Pass(10s);
        Kill(tablet);
    }
    int SavedSlide(int order)
    {
        const auto& chapters = server.PlayerOf(player).stories[7].saved[1].chapters;
        const auto chapter = chapters.find(Chapter(order)->id);
        return chapter == chapters.end() ? Nowhere
                                         : Json::Read<ChapterGameData>(chapter->second["gameData"].Text())->LastSlideId;
    }
};

// Each time that the player begins it costs one cup, and a menu that only opens costs none. What was read last counts.
TEST_F(CutOffBeginningsTest, AChapterIsPaidOnceAndStandsWhereItsPlayerHasLeftIt)
{
    constexpr struct
    {
        const char* what;
        Elsewhere elsewhere;
        int cups, slide;
    } cases[] = {
        {"nothing", Nothing, 1, ReadHere},
        {"opened", Opened, 1, ReadHere},
        {"read on", ReadOn, 1, ReadThere},
        {"given up", GivenUp, 1, Nowhere},
        {"begun anew", BegunAnew, 2, 0},
        {"read anew", ReadAnew, 2, ReadThere},
    };
    for (const auto& [what, elsewhere, paid, slide] : cases)
        for (const auto way : {Lost, Unheard, Answered})
            for (const int order : {1, 2})
                for (const bool isClosed : {true, false}) {
                    // The name differs for each combination, so each starts on an account without
                    // saves though they share one server.
                    player = QString("%1 elsewhere, %2, chapter %3, %4")
                                 .arg(what, QStringList{"lost", "unheard", "answered"}[way])
                                 .arg(order)
                                 .arg(isClosed ? "closed" : "open");
                    SCOPED_TRACE(player.toStdString());
                    BeginOnPhone(order, way);
                    if (isClosed)
                        Kill(phone);
                    PlayOnTablet(order, elsewhere);
                    LeavePhoneAlone("", Fate::Answered);
                    if (isClosed)
                        Play(phone, player);
                    // The results are checked first with the story unopened, and again after Open,
                    // which itself begins no chapter.
                    Pass(1min);
                    EXPECT_EQ(cups, paid);
                    EXPECT_EQ(SavedSlide(order), slide);
                    Open(*phone.run);
                    Pass(10s);
                    const bool isThere = Slots(*phone.run).HasRegisteredChapter(slot, Chapter(order)->id);
                    EXPECT_EQ(isThere ? Slots(*phone.run).GetLastSavedSlide(slot, Chapter(order)->id) : Nowhere, slide)
                        << "in the story";
                    EXPECT_EQ(cups, paid) << "in the story";
                    Kill(phone);
                }
}

// None of the two had reached the server.
TEST_F(CutOffBeginningsTest, WhoBeginsTheSecondChapterAnewKeepsTheFirst)
{
    player = "vera";
    auto& run = Open(Play(phone, player));
    LeavePhoneAlone("save_chapter", Fate::Lost);
    Forget(Begin(run, 1));
    Pass(3s);
    Forget(Slots(run).SaveLastChapterAsync(slot, Chapter(1), ReadHere));
    Pass(3s);
    Forget(Begin(run, 2));
    Pass(30s); // else the second would arrive first, and cost its cup
    LeavePhoneAlone("", Fate::Answered);
    // The phone holds both beginnings unsent. Giving up the second must let the first through with
    // its slide 8 and hold back the other, so one cup is paid.
    Wait(run.Get<IResetProgressService>().ResetProgressToChapter(slot, Chapter(2)));
    Pass(1min);
    EXPECT_EQ(SavedSlide(1), ReadHere);
    EXPECT_EQ(SavedSlide(2), Nowhere);
    EXPECT_EQ(cups, 1);
}

// It goes by when chapters were begun and given up, by whichever device's clock.
TEST_F(CutOffBeginningsTest, AClockThatIsAheadGivesUpNothingAndBringsNothingBack)
{
    const auto comeBack = [&] {
        Kill(phone);
        LeavePhoneAlone("", Fate::Answered);
        Play(phone, player);
        Pass(1min);
    };
    player = "begun by a clock that is ahead";
    // By the clock the chapter is begun an hour after it is given up, though the giving up really
    // comes later and has to count.
    loop.MoveClock(1h);
    BeginOnPhone(1, Unheard);
    loop.MoveClock(-1h);
    PlayOnTablet(1, GivenUp);
    comeBack();
    EXPECT_EQ(cups, 1);
    EXPECT_EQ(SavedSlide(1), Nowhere);
    Kill(phone);

    player = "given up before by a clock that is ahead";
    // The other way round: the tablet's giving up bears a time an hour ahead of the phone's later
    // beginning, which must still arrive with slide 8.
    loop.MoveClock(1h);
    PlayOnTablet(1, GivenUp);
    loop.MoveClock(-1h);
    BeginOnPhone(1, Lost);
    comeBack();
    EXPECT_EQ(cups, 1);
    EXPECT_EQ(SavedSlide(1), ReadHere);
}

} // namespace
