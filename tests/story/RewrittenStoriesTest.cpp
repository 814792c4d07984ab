#include "characters/LookLists.h"
#include "devserver/GameServer.h"
#include "economy/ICurrencyService.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/Log.h"
#include "reader/StoryReading.h"
#include "save/INewChapters.h"
#include "save/IResetProgressService.h"
#include "save/ISlotsService.h"
#include "save/SaveLanes.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/log/StoryChronicleService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/IStatsCostumesService.h"
#include "story/widgets/items/ItemModel.h"
#include "tests/support/FindItem.h"
#include "tests/support/StudioInWindow.h"
#include "wardrobe/panels/WardrobeController.h"

#include <gmock/gmock.h>

#include <random>
#include <ranges>

using namespace Code;
using namespace testing;

namespace {

using Points = std::map<int, int>; // of the slides

// A reader of a story that the studio rewrites meanwhile, on one device or on two.
struct RewrittenStoriesTest : Test
{
    static constexpr int Coffee = 100, Donuts = 1000;

    struct Device
    {
        QTemporaryDir folder{};
        std::optional<StoryReading> game{};
        bool isAmid = false; // a chapter is open there
        bool isAtEnd = false;
    };

    FrameLoop loop;
    std::optional<Studio> studio;
    std::optional<GameServer> server;
    std::array<Device, 2> devices;
    Device* device = &devices[0];

    RewrittenStoriesTest() { Log::SetPrinting(qEnvironmentVariableIsSet("LAMPLIGHT_LOG")); }
    ~RewrittenStoriesTest() override
    {
        End();
        Log::SetPrinting(true);
    }
    void Begin(std::vector<Studio::Chapter> chapters)
    {
        End();
        for (auto& one : devices)
            one = Device();
        device = &devices[0];
        studio.emplace(std::move(chapters));
        server.emplace(GameServer::Options{.content = studio->Folder()});
        Start();
        server->Control(QString("balance coffee %1").arg(Coffee));
        server->Control(QString("balance donuts %1").arg(Donuts));
    }
    void End()
    {
        if (!server)
            return;
        for (auto& one : devices)
            Leave(one);
        server.reset();
    }
    // Once it has nothing more to say to the server.
    void Leave(Device& left)
    {
        if (!left.game)
            return;
        Pass(SaveLanes::TimeUntilSafe + 10s);
        left.game.reset();
        left.isAmid = left.isAtEnd = false;
        Pass(10s);
    }
    template <class T>
    T Finish(const Task<T>& task)
    {
        return Await(task, *server);
    }
    void Pass(Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; loop.Step(500ms))
            Settle(*server);
    }
    template <class T>
    T& Get()
    {
        return device->game->Services().Get<T>();
    }

    void Start()
    {
        Leave(*device);
        qputenv("XDG_DATA_HOME", device->folder.path().toUtf8());
        device->game.emplace(StoryReading::Options{.addresses = {server->Url(), {}, {}, {}, {server->ContentUrl()}},
            .preferences = device->folder.filePath("preferences.json")});
        Finish(device->game->Enter());
    }
    // The same player goes on there.
    void TakeOtherDevice()
    {
        Preferences::FinishWriting();
        const auto login = device->folder.filePath("preferences.json");
        device = device == &devices[0] ? &devices[1] : &devices[0];
        if (device->game)
            return;
        QFile::copy(login, device->folder.filePath("preferences.json"));
        Start();
    }
    // Back to the menu, and into the story again. False when it has nothing to read.
    bool Open()
    {
        Pass(5s); // all is saved
        Finish(Get<IInGamePurchasesService>().FetchPurchases());
        Finish(device->game->FetchCatalogue());
        Pass(1s); // outfits are read anew behind it
        for (const auto& story : device->game->GetStoriesWithChapters())
            if (story->id == Studio::Story)
                return Finish(device->game->Open(story));
        return false;
    }
    void BeginAnewFrom(int chapterId)
    {
        const StorySlot slot{Studio::Story, 1};
        Pass(5s);
        Finish(device->game->FetchCatalogue());
        Finish(Get<ISlotsService>().PrepareSlot(slot));
        Finish(Get<ISlotsService>().AddRelationProgressAsync({slot}, {}));
        for (const auto& chapter : Get<ChaptersModelsStorage>().GetReachedChapters(slot))
            if (chapter->ContentId() == chapterId)
                Finish(Get<IResetProgressService>().ResetProgressToChapter(slot, chapter));
    }
    // What is saved, as by a game that knows only the number that the chapter has in the story.
    void SaveAsOldGame(int order)
    {
        Pass(5s);
        auto& requests = Get<IRequestService>();
        const auto address = Get<IAppServerService>().GetBackendURL() + "user/";
        auto save =
            *Json::Read<Json::Value>(Finish(requests.SendRequest(RequestData::Get(address + "load_chapter/1/1"))));
        const auto data = Json::Read<Json::Value>(save["gameData"].Text())->Set("BegunAt", 0);
        save.Set("gameData", QString(Json::Write(data))).Set("chapterNumber", order);
        Finish(requests.SendRequest(RequestData::Post(address + "save_chapter/", Json::Write(save))));
    }
    int Slide() { return device->game->Chapter().Slide().id; }
    // A tap, or the answer of that number. False at the chapter's end.
    bool Read(int answer = 0)
    {
        auto& chapter = device->game->Chapter();
        const auto slide = chapter.Slide();
        if (const auto choices = chapter.GetChoices(); !choices.empty())
            return Finish(chapter.Choose(choices[answer % choices.size()])).Result == PaymentResult::Owned;
        if (const auto things = GetThings(); !things.empty())
            return Finish(chapter.Choose(things[answer % things.size()])).Result == PaymentResult::Owned;
        if (Finish(device->game->OpenWardrobe()))
            Dress(answer);
        return Finish(chapter.GoOn());
    }
    // To be chosen from: those that are in the catalogue.
    std::vector<ItemChoiceModel> GetThings()
    {
        auto things = device->game->Chapter().Slide().items_choices;
        std::erase_if(
            things, [&](const auto& one) { return !FindById(ListOf(device->game->Story().ItemsModels), one.ItemId); });
        return things;
    }
    virtual void Dress(int answer)
    {
        auto& clothes = *device->game->Wardrobe().CurrentWardrobePanel();
        for (; answer > 0; --answer)
            clothes.GoToNextItem();
        Finish(clothes.Confirm());
    }
    int WornDress() // 0: nothing was ever put on
    {
        const auto worn = Get<ISlotsService>().GetSaveCostumes({Studio::Story, 1}, false);
        return worn ? worn->CurrentCostumeId : 0;
    }
    void ReadTo(int slide)
    {
        while (Slide() != slide)
            ASSERT_TRUE(Read());
    }
    Points Earned()
    {
        Points points;
        if (const auto* known =
                Get<IRelationController>().GetAllCharactersRelations(device->game->Story().currentChapterId))
            for (const auto& [slide, relation] : *known)
                if (relation.Points != 0)
                    points[slide] = relation.Points;
        return points;
    }
    std::pair<int, int> Spent()
    {
        Finish(Get<IAccountService>().UpdateAccount());
        auto& balances = Get<ICurrencyService>();
        return {Coffee - balances.softCurrencyProperty(), Donuts - balances.hardCurrencyProperty()};
    }
};

std::vector<Studio::Chapter> TwoChapters()
{
    return {{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}}},
        {.id = 102,
            .order = 2,
            .isOpen = true,
            .slides = {{1003, 21}, {.point = 1004, .id = 22, .answers = 2}, {1005, 23}, {1006, 24}, {1007, 25}}}};
}

const Points AtBeginning = {{1001, 1}, {1002, 1}};
const Points At24 = {{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}};

} // namespace

// Each reader stands on slide 24 of the second chapter; one answer has cost donuts.
TEST_F(RewrittenStoriesTest, WhosePlaceIsGoneGoesOnWithItsPoints)
{
    struct Case
    {
        const char* what;
        std::function<void(Studio&)> change;
        int slide;
        Points points;
        bool isElsewhere = false;
    };
    const auto second = [](Studio& studio) -> auto& { return studio.chapters[1]; };
    const Case cases[] = {
        {"the chapter has a new id", [&](auto& studio) { second(studio).id = 999; }, 24, At24},
        {"the chapter is closed", [&](auto& studio) { second(studio).isOpen = false; }, 24, At24},
        {"the chapter is gone, another has its number",
            [&](auto& studio) { second(studio) = {999, 2, true, {{1011, 31}, {1012, 32}}}; }, 31, AtBeginning},
        {"the chapter is gone, the next has another number",
            [&](auto& studio) { second(studio) = {999, 3, true, {{1011, 31}, {1012, 32}}}; }, 31, AtBeginning},
        {"the slide has a new id", [&](auto& studio) { second(studio).slides[3].id = 99; }, 99, At24},
        {"so has the one before, whose point is taken back",
            [&](auto& studio) {
                second(studio).slides[3].id = 99;
                second(studio).slides[2].id = 98;
            },
            98, {{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}}},
        {"the answer that led there is gone, too",
            [&](auto& studio) {
                second(studio).slides[3].id = 99;
                second(studio).slides[2].id = 98;
                second(studio).slides[1].answers = 1;
            },
            22, {{1001, 1}, {1002, 1}, {1003, 1}}},
        {"chapter and slide have new ids",
            [&](auto& studio) { second(studio).id = 999, second(studio).slides[3].id = 99; }, 99, At24},
        {"a chapter of its own begins there",
            [&](auto& studio) {
                auto& slides = second(studio).slides;
                const std::vector half(slides.begin() + 3, slides.end());
                slides.resize(3);
                studio.chapters.push_back({103, 3, true, half});
            },
            24, At24},
        {"it is closed, and a chapter of its own begins there",
            [&](auto& studio) {
                auto& slides = second(studio).slides;
                const std::vector half(slides.begin() + 3, slides.end());
                slides.resize(3);
                studio.chapters.push_back({103, 3, false, half});
            },
            24, At24},
        {"the slide is gone, and this device hasn't seen the way there",
            [&](auto& studio) { second(studio).slides.erase(second(studio).slides.begin() + 3); }, 21, AtBeginning,
            true},
    };
    for (const auto& [what, change, slide, points, isElsewhere] : cases) {
        SCOPED_TRACE(what);
        Begin(TwoChapters());
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        ASSERT_TRUE(Finish(device->game->OpenNext()));
        ReadTo(22);
        ASSERT_TRUE(Read(1));
        ReadTo(24);
        ASSERT_EQ(Earned(), At24);
        const auto spent = Spent();
        EXPECT_EQ(spent, std::pair(2, Studio::Price));

        change(*studio);
        studio->Publish();
        if (isElsewhere)
            TakeOtherDevice();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), slide);
        EXPECT_EQ(Earned(), points);
        ASSERT_TRUE(Open()) << "saved";
        EXPECT_EQ(Slide(), slide);
        EXPECT_EQ(Earned(), points);
        while (Read(1)) {
        }
        for (const auto& [point, times] : Earned())
            EXPECT_EQ(times, 1) << point;
        EXPECT_EQ(Spent(), spent) << "what was paid for is free";
    }
}

// The reader asks first, then goes on; or another device has read a part of the way.
TEST_F(RewrittenStoriesTest, TheWayBackIsTheOneThatWasRead)
{
    for (const bool isElsewhere : {false, true}) {
        SCOPED_TRACE(isElsewhere ? "with another device" : "with a detour");
        Begin({{.id = 101,
            .order = 1,
            .isOpen = true,
            .slides = {{1001, 11}, {.point = 1002, .id = 12, .answers = 1, .detour = 19}, {1003, 13}, {1004, 14},
                {1005, 15}}}});
        ASSERT_TRUE(Open());
        ReadTo(12);
        ASSERT_TRUE(Read(1));
        EXPECT_EQ(Slide(), 19);
        ReadTo(13);
        if (isElsewhere) {
            TakeOtherDevice();
            ASSERT_TRUE(Open());
            ReadTo(14);
            TakeOtherDevice();
            ASSERT_TRUE(Open());
            ReadTo(15);
        }
        auto& slides = studio->chapters[0].slides;
        slides[isElsewhere ? 4 : 2].id = 99;
        slides[3].id = 98;
        studio->Publish();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), isElsewhere ? 11 : 99);
        EXPECT_EQ(Earned(), isElsewhere ? Points() : (Points{{1001, 1}, {1002, 1}}));
        while (Read()) {
        }
        EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}}));
    }
}

TEST_F(RewrittenStoriesTest, WhoHasFinishedAChapterThatIsGoneReadsTheNext)
{
    Begin(TwoChapters());
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    studio->chapters[0].id = 999;
    studio->chapters[1].isOpen = false;
    studio->Publish();
    EXPECT_FALSE(Open()) << "it isn't out yet";
    studio->chapters[1].isOpen = true;
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 21);
    EXPECT_EQ(Earned(), AtBeginning);
}

TEST_F(RewrittenStoriesTest, AChapterIsBegunAnewAlsoWhenItHasAnotherNumberByNow)
{
    const Points first = {{1001, 1}, {1002, 1}}, both = {{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}};
    const auto insert = [](Studio& studio) {
        for (auto& chapter : studio.chapters)
            ++chapter.order;
        studio.chapters.insert(studio.chapters.begin(), {150, 1, true, {{1050, 51}}});
    };
    const auto withdraw = [](Studio& studio) {
        studio.chapters.erase(studio.chapters.begin());
        for (auto& chapter : studio.chapters)
            --chapter.order;
    };
    struct Case
    {
        const char* what;
        std::function<void(Studio&)> change;
        int chapter, slide;
        Points points;
    };
    const auto rename = [](Studio& studio) { studio.chapters[2].id = 903, studio.chapters[2].order = 4; };
    const Case cases[] = {
        {"another id, too", rename, 903, 31, both},
        {"inserted, the present one", insert, 103, 31, both},
        {"inserted, the one before", insert, 102, 21, first},
        {"withdrawn, the present one", withdraw, 103, 31, both},
        {"withdrawn, the first that is left", withdraw, 102, 21, {}},
    };
    for (const auto& [what, change, id, slide, points] : cases) {
        SCOPED_TRACE(what);
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1003, 21}, {1004, 22}}},
            {103, 3, true, {{1005, 31}, {1006, 32}}}});
        ASSERT_TRUE(Open());
        for (int chapter = 2; chapter <= 3; ++chapter) {
            while (Read()) {
            }
            ASSERT_TRUE(Finish(device->game->OpenNext()));
        }
        ReadTo(32);
        change(*studio);
        studio->Publish();
        BeginAnewFrom(id);
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), slide);
        EXPECT_EQ(Earned(), points);
    }
}

// The fourth is being read. Where a part of a chapter is asked for, it begins with the chapter that it was a part of.
TEST_F(RewrittenStoriesTest, WhoBeginsAChapterAnewThatTheStudioHasMadeOfOthersReadsItFromItsBeginning)
{
    const auto join = [](auto& chapters) {
        std::ranges::copy(chapters[2].slides, std::back_inserter(chapters[1].slides));
        chapters[1].id = 103;
        chapters.erase(chapters.begin() + 2);
    };
    const auto split = [](auto& chapters) {
        chapters.push_back({150, 3, true, {chapters[1].slides.back()}});
        chapters[1].slides.pop_back();
        ++chapters[2].order, ++chapters[3].order;
    };
    const auto add = [](auto& chapters) {
        for (auto& chapter : chapters)
            ++chapter.order;
        chapters.push_back({150, 1, true, {{1050, 51}}});
        chapters.push_back({160, 5, true, {{1060, 61}}});
        ++chapters[3].order;
    };
    const Points first = {{1001, 1}}, three = {{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}};
    const struct
    {
        const char* what;
        std::function<void(std::vector<Studio::Chapter>&)> change;
        int chapter, slide;
        Points points;
    } cases[] = {
        {"joined to the next one", join, 103, 21, first},
        {"split, its first half", split, 102, 21, first},
        {"split, its second half", split, 150, 21, first},
        {"added since", add, 160, 61, three},
    };
    for (const auto& [what, change, id, slide, points] : cases) {
        SCOPED_TRACE(what);
        Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}, {1003, 22}}},
            {103, 3, true, {{1004, 31}, {1005, 32}}}, {104, 4, true, {{1006, 41}, {1007, 42}}}});
        ASSERT_TRUE(Open());
        for (int chapter = 2; chapter <= 4; ++chapter) {
            while (Read()) {
            }
            ASSERT_TRUE(Finish(device->game->OpenNext()));
        }
        change(studio->chapters);
        studio->Publish();
        BeginAnewFrom(id);
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), slide);
        EXPECT_EQ(Earned(), points);
    }
}

// Two are finished when the studio renumbers them; the third is begun after that.
TEST_F(RewrittenStoriesTest, AChapterIsBegunAnewWithoutThoseThatHaveItsNumberInTheSaves)
{
    for (const auto& [isWithdrawn, isOldGame] : {std::pair(true, false), {false, false}, {true, true}}) {
        SCOPED_TRACE(isWithdrawn ? "the first is withdrawn" : "the second and the third change places");
        Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}}}, {103, 3, true, {{1003, 31}, {1004, 32}}},
            {104, 4, true, {{1005, 41}}}});
        ASSERT_TRUE(Open());
        ASSERT_FALSE(Read());
        ASSERT_TRUE(Finish(device->game->OpenNext()));
        ASSERT_FALSE(Read());
        auto& chapters = studio->chapters;
        if (isWithdrawn) {
            chapters.erase(chapters.begin());
            for (auto& chapter : chapters)
                --chapter.order;
        } else {
            std::swap(chapters[1].order, chapters[2].order);
        }
        studio->Publish();
        ASSERT_TRUE(Open());
        ReadTo(32);
        if (isOldGame) {
            SaveAsOldGame(2);
            Start();
        }
        BeginAnewFrom(103);
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), 31);
        EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}}));
        while (Read()) {
        }
        EXPECT_TRUE(Finish(device->game->OpenNext()));
        EXPECT_EQ(Slide(), 41);
    }
}

// The second is being read when it changes places with the third.
TEST_F(RewrittenStoriesTest, WhatADressHasBroughtIsForgottenWithItsOwnChapter)
{
    constexpr StorySlot slot{Studio::Story, 1};
    Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}, {1003, 22}}},
        {103, 3, true, {{1004, 31}, {1005, 32}}}});
    ASSERT_TRUE(Open());
    ASSERT_FALSE(Read());
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    Finish(Get<IStatsCostumesService>().AddStatsForCostume(slot, 1, 102, 1002, 1));
    std::swap(studio->chapters[1].order, studio->chapters[2].order);
    studio->Publish();
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    ASSERT_EQ(Slide(), 31);
    Finish(Get<IStatsCostumesService>().AddStatsForCostume(slot, 2, 103, 1004, 1));
    BeginAnewFrom(103);
    EXPECT_TRUE(Finish(Get<IStatsCostumesService>().IsAlreadyHasStatsForCostume(slot, 1)));
    EXPECT_FALSE(Finish(Get<IStatsCostumesService>().IsAlreadyHasStatsForCostume(slot, 2)));
}

// This run of the game has seen only the last chapter's save.
TEST_F(RewrittenStoriesTest, AChapterIsBegunAnewByItsOwnNumberAlsoWhereOneIsMissing)
{
    Begin({{101, 1, true, {{1001, 11}}}, {102, 3, true, {{1002, 21}}}, {103, 4, true, {{1003, 31}}},
        {104, 5, true, {{1004, 41}}}});
    ASSERT_TRUE(Open());
    for (int chapter = 2; chapter <= 4; ++chapter) {
        while (Read()) {
        }
        ASSERT_TRUE(Finish(device->game->OpenNext()));
    }
    Start();
    BeginAnewFrom(103);
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 31);
    EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}}));
}

// A dress is put on in the third chapter of five. Then one is withdrawn, and those behind it move up.
TEST_F(RewrittenStoriesTest, WhoeverReadsRenumberedChaptersSkipsNoneAndKeepsTheirDress)
{
    constexpr int dress = 11305;
    const struct
    {
        const char* what;
        size_t withdrawn;
        bool isAtEnd;
        int chapter; // read next
    } cases[] = {
        {"the first, amid the third", 0, false, 103},
        {"the first, behind the third", 0, true, 104},
        {"the third, behind it", 2, true, 104},
    };
    for (const auto& [what, withdrawn, isAtEnd, chapter] : cases) {
        SCOPED_TRACE(what);
        std::vector<Studio::Chapter> chapters;
        for (int order = 1; order <= 5; ++order)
            chapters.push_back(
                {100 + order, order, true, {{1000 + 10 * order, 10 * order}, {1001 + 10 * order, 10 * order + 1}}});
        chapters[2].slides[0].dresses = {dress};
        Begin(std::move(chapters));
        ASSERT_TRUE(Open());
        while (device->game->Story().currentChapterId < 103) {
            while (Read()) {
            }
            ASSERT_TRUE(Finish(device->game->OpenNext()));
        }
        ASSERT_TRUE(Read());
        while (isAtEnd && Read()) {
        }
        studio->chapters.erase(studio->chapters.begin() + long(withdrawn));
        for (size_t i = withdrawn; i < studio->chapters.size(); ++i)
            --studio->chapters[i].order;
        studio->Publish();
        TakeOtherDevice();
        ASSERT_TRUE(Open());
        for (int next = chapter; next <= 105; ++next) {
            EXPECT_EQ(device->game->Story().currentChapter->ContentId(), next);
            EXPECT_EQ(WornDress(), dress);
            while (Read()) {
            }
            EXPECT_EQ(Finish(device->game->OpenNext()), next < 105);
        }
    }
}

// The second and the third have swapped their places, in a run that knows only what it reads.
TEST_F(RewrittenStoriesTest, ReorderedChaptersAreReadOnceEach)
{
    const struct
    {
        const char* what;
        int last;
        bool isDone, isBegunAnew;
        int third; // its new id
        int slide;
        Points points;
    } cases[] = {
        {"two are finished", 102, true, false, 103, 31, {{1001, 1}, {1002, 1}}},
        {"two are finished, and the third has a new id", 102, true, false, 903, 31, {{1001, 1}, {1002, 1}}},
        {"the third is begun anew", 103, false, true, 103, 31, {{1001, 1}, {1002, 1}}},
        {"the third is finished", 103, true, false, 103, 41, {{1001, 1}, {1002, 1}, {1003, 1}, {1005, 1}}},
    };
    for (const auto& [what, last, isDone, isBegunAnew, third, slide, points] : cases) {
        SCOPED_TRACE(what);
        Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}}}, {103, 3, true, {{1003, 31}, {1005, 32}}},
            {104, 4, true, {{1004, 41}}}});
        ASSERT_TRUE(Open());
        while (device->game->Story().currentChapterId < last) {
            ASSERT_FALSE(Read());
            ASSERT_TRUE(Finish(device->game->OpenNext()));
        }
        while (Read() && isDone) {
        }
        std::swap(studio->chapters[1].order, studio->chapters[2].order);
        studio->chapters[2].id = third;
        studio->Publish();
        Start();
        if (isBegunAnew)
            BeginAnewFrom(last);
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), slide);
        EXPECT_EQ(Earned(), points);
        if (slide == 41)
            continue;
        while (Read()) {
        }
        EXPECT_TRUE(Finish(device->game->OpenNext()));
        EXPECT_EQ(Slide(), 41);
    }
}

// Their ids are unique only within a chapter.
TEST_F(RewrittenStoriesTest, ChaptersThatNumberTheirSlidesAlikeAreReadOneAfterTheOther)
{
    for (const bool isAnotherRun : {false, true}) {
        SCOPED_TRACE(isAnotherRun);
        Begin({{101, 1, true, {{1001, 1}, {1002, 2}, {1003, 3}, {1004, 4}}}, {102, 2, true, {{1005, 1}}},
            {103, 3, true, {{1006, 1}, {1007, 2}, {1008, 3}}}});
        ASSERT_TRUE(Open());
        for (int chapter = 101; chapter <= 103; ++chapter) {
            EXPECT_EQ(device->game->Story().currentChapter->ContentId(), chapter);
            while (Read()) {
            }
            if (isAnotherRun)
                Start();
            ASSERT_EQ(isAnotherRun ? Open() : Finish(device->game->OpenNext()), chapter < 103 || isAnotherRun);
        }
        EXPECT_EQ(Spent().first, 3);
    }
}

TEST_F(RewrittenStoriesTest, AChapterWithoutSlidesIsntOutYet)
{
    auto chapters = TwoChapters();
    const auto second = std::exchange(chapters[1].slides, {});
    Begin(chapters);
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    EXPECT_FALSE(Finish(device->game->OpenNext()));
    EXPECT_EQ(device->game->Story().nextChapter, nullptr) << "it is to be continued";
    EXPECT_FALSE(Open());
    EXPECT_TRUE(Get<ChaptersModelsStorage>().FindPlace({Studio::Story, 1}).IsAllRead);
    EXPECT_EQ(Spent().first, 1);

    studio->chapters[1].slides = second;
    studio->chapters.push_back({103, 3, true, {{1011, 31}}});
    studio->Publish();
    ASSERT_TRUE(Open());
    ReadTo(23);
    studio->chapters[1].slides.clear();
    studio->Publish();
    ASSERT_TRUE(Open()) << "whose chapter has lost them goes on";
    EXPECT_EQ(Slide(), 31);
    EXPECT_EQ(Earned(), AtBeginning);
    EXPECT_EQ(Spent().first, 2);
}

TEST_F(RewrittenStoriesTest, WhoHasFinishedAChapterThatWasSplitReadsOnBehindIt)
{
    const struct
    {
        const char* what;
        std::vector<Studio::Chapter> chapters; // behind its first slide
        int cups = 2;
    } cases[] = {
        {"in two", {{150, 2, true, {{1002, 12}, {1003, 13}}}, {102, 3, true, {{1004, 21}}}}},
        {"in three", {{150, 2, true, {{1002, 12}}}, {160, 3, true, {{1003, 13}}}, {102, 4, true, {{1004, 21}}}}},
        {"in two, and its last slide is another",
            {{150, 2, true, {{1002, 12}, {1003, 99}}}, {102, 3, true, {{1004, 21}}}}},
        {"its end begins the next one", {{102, 2, true, {{1003, 13}, {1004, 21}, {1005, 22}}}}, 1},
    };
    for (const auto& [what, chapters, cups] : cases) {
        SCOPED_TRACE(what);
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}, {102, 2, true, {{1004, 21}}}});
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        studio->chapters = {{101, 1, true, {{1001, 11}}}};
        std::ranges::copy(chapters, std::back_inserter(studio->chapters));
        studio->Publish();
        TakeOtherDevice();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), 21);
        EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}, {1003, 1}}));
        EXPECT_EQ(Spent().first, cups);
    }
}

// The studio makes one chapter of the first and the second, under either id. Then the first one's readers have the
// pages of both.
TEST_F(RewrittenStoriesTest, WhoHasReadAPartOfWhatIsOneChapterNowReadsTheRestOfIt)
{
    const struct
    {
        const char* what;
        int readTo; // 12: the first chapter is finished
        int slide;
        Points points;
    } cases[] = {
        {"the first", 12, 21, AtBeginning},
        {"a part of the second", 24, 24, At24},
    };
    for (const auto& [what, readTo, slide, points] : cases)
        for (const int id : {101, 102, 999})
            for (const bool isLast : {true, false}) {
                SCOPED_TRACE(testing::Message() << what << ", as " << id << ", " << isLast);
                Begin(TwoChapters());
                ASSERT_TRUE(Open());
                while (Read()) {
                }
                if (readTo != 12) {
                    ASSERT_TRUE(Finish(device->game->OpenNext()));
                    ReadTo(readTo);
                }
                const auto spent = Spent();
                auto slides = studio->chapters[0].slides;
                std::ranges::copy(studio->chapters[1].slides, std::back_inserter(slides));
                studio->chapters = {{id, 1, true, slides}};
                if (!isLast)
                    studio->chapters.push_back({103, 2, true, {{1011, 31}}});
                studio->Publish();
                TakeOtherDevice();
                ASSERT_TRUE(Open());
                EXPECT_EQ(Slide(), slide);
                EXPECT_EQ(Earned(), points);
                ASSERT_TRUE(Read());
                TakeOtherDevice();
                ASSERT_TRUE(Open());
                while (Read()) {
                }
                EXPECT_EQ(Earned().size(), 7);
                for (const auto& [point, times] : Earned())
                    EXPECT_EQ(times, 1) << point;
                EXPECT_EQ(Spent(), spent) << "it is the old cup";
                EXPECT_EQ(Finish(device->game->OpenNext()), !isLast);
                if (!isLast)
                    EXPECT_EQ(Slide(), 31);
            }
}

// The old ones are closed then, and may have other numbers.
TEST_F(RewrittenStoriesTest, WhoseChapterIsClosedBecauseItWasJoinedToAnotherReadsOnInTheNewOne)
{
    for (const auto& [number, isAmid] : {std::pair(1, false), {11, false}, {11, true}}) {
        SCOPED_TRACE(testing::Message() << number << isAmid);
        auto chapters = TwoChapters();
        chapters.push_back({103, 3, true, {{1011, 31}}});
        Begin(chapters);
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        if (isAmid) {
            ASSERT_TRUE(Finish(device->game->OpenNext()));
            ReadTo(24);
        }
        auto slides = chapters[0].slides;
        std::ranges::copy(chapters[1].slides, std::back_inserter(slides));
        studio->chapters = {{101, number, false, chapters[0].slides}, {102, number + 1, false, chapters[1].slides},
            {103, 2, true, chapters[2].slides}, {999, 1, true, slides}};
        studio->Publish();
        const int cups = Spent().first;
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), isAmid ? 24 : 21);
        while (Read()) {
        }
        EXPECT_EQ(Earned().size(), 7);
        EXPECT_EQ(Spent().first, cups);
        ASSERT_TRUE(Finish(device->game->OpenNext()));
        EXPECT_EQ(Slide(), 31);
    }
}

TEST_F(RewrittenStoriesTest, WhatAFinishedChapterHasBroughtStaysAlsoWhenAllOfItIsWrittenAnew)
{
    for (const bool isElsewhere : {false, true}) {
        SCOPED_TRACE(isElsewhere);
        Begin(TwoChapters());
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        std::ranges::copy(studio->chapters[1].slides, std::back_inserter(studio->chapters[0].slides));
        studio->chapters.pop_back();
        studio->Publish();
        ASSERT_TRUE(Open());
        ReadTo(22);
        studio->chapters[0].slides = {{1011, 31}};
        studio->Publish();
        if (isElsewhere)
            TakeOtherDevice();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), 31);
        EXPECT_EQ(Earned(), AtBeginning);
    }
}

// Its first half is being read. The next chapter costs a cup again.
TEST_F(RewrittenStoriesTest, WhatWasSplitOffAChapterBelongsToItsCup)
{
    for (const bool isFromMenu : {false, true}) {
        SCOPED_TRACE(isFromMenu);
        Begin(TwoChapters());
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        ASSERT_TRUE(Finish(device->game->OpenNext()));
        ReadTo(22);
        auto& slides = studio->chapters[1].slides;
        const std::vector half(slides.begin() + 3, slides.end());
        slides.resize(3);
        studio->chapters.push_back({103, 3, true, half});
        studio->chapters.push_back({104, 4, true, {{1011, 31}}});
        studio->Publish();
        ASSERT_TRUE(Open());
        for (const auto& [slide, cups] : {std::pair(24, 2), {31, 3}}) {
            while (Read()) {
            }
            if (isFromMenu)
                TakeOtherDevice();
            ASSERT_TRUE(isFromMenu ? Open() : Finish(device->game->OpenNext()));
            EXPECT_EQ(Slide(), slide);
            EXPECT_EQ(Spent().first, cups);
        }
        EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}, {1006, 1}, {1007, 1}}));
    }
}

// The third chapter is being read when the second one is moved behind it, and both are made one.
TEST_F(RewrittenStoriesTest, AFinishedChapterThatIsJoinedToTheOneBeingReadBringsNothingAgain)
{
    Begin({{101, 1, true, {{1001, 11}}},
        {102, 2, true, {{1002, 21}, {.point = 1003, .id = 22, .answers = 1}, {1004, 23}}},
        {103, 3, true, {{1005, 31}, {1006, 32}}}});
    ASSERT_TRUE(Open());
    for (int chapter = 2; chapter <= 3; ++chapter) {
        while (Read()) {
        }
        ASSERT_TRUE(Finish(device->game->OpenNext()));
    }
    std::ranges::copy(studio->chapters[1].slides, std::back_inserter(studio->chapters[2].slides));
    studio->chapters[2].slides.push_back({1007, 33});
    studio->chapters.erase(studio->chapters.begin() + 1);
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 31);
    while (Read()) {
    }
    EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}, {1006, 1}, {1007, 1}}));
}

TEST_F(RewrittenStoriesTest, WhoseChapterIsWithdrawnWaitsForTheNextOneAndReadsItWithTheOldCup)
{
    auto chapters = TwoChapters();
    chapters.push_back({103, 3, false, {{1011, 31}, {1012, 32}}});
    Begin(chapters);
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    ReadTo(23);
    studio->chapters.erase(studio->chapters.begin() + 1);
    studio->chapters[1].order = 2;
    studio->Publish();
    EXPECT_FALSE(Open()) << "it isn't out yet";
    studio->chapters[1].isOpen = true;
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 31);
    EXPECT_EQ(Earned(), AtBeginning);
    EXPECT_EQ(Spent().first, 2);
}

// On a device that has seen only the last chapter's save.
TEST_F(RewrittenStoriesTest, AChapterThatBeginsWithAnEarlierOnesLastSceneIsANewOne)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1003, 21}}}});
    ASSERT_TRUE(Open());
    ASSERT_TRUE(Read());
    ASSERT_FALSE(Read());
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    ASSERT_FALSE(Read());
    studio->chapters[0].slides.pop_back();
    studio->chapters.push_back({103, 3, true, {{1002, 12}, {1004, 31}, {1005, 32}}});
    studio->Publish();
    TakeOtherDevice();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 12);
}

TEST_F(RewrittenStoriesTest, AChapterThatAnotherDeviceHasBegunAnewCountsAsReadOnlyAsFarAsItWas)
{
    Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}, {1003, 22}}}});
    ASSERT_TRUE(Open());
    ASSERT_FALSE(Read());
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    ASSERT_TRUE(Read());
    ASSERT_FALSE(Read());
    studio->chapters[1].slides.pop_back();
    studio->chapters.push_back({103, 3, true, {{1003, 22}}});
    studio->Publish();
    TakeOtherDevice();
    BeginAnewFrom(102);
    ASSERT_TRUE(Open());
    ASSERT_EQ(Slide(), 21);
    ASSERT_FALSE(Read());
    TakeOtherDevice();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 22);
    EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}}));
}

TEST_F(RewrittenStoriesTest, AStoryThatWasBegunAnewOpensAlsoWhereNobodyHeardOfThat)
{
    const StorySlot slot{Studio::Story, 1};
    for (const bool isElsewhere : {true, false}) {
        SCOPED_TRACE(isElsewhere ? "on another device, which reads nothing" : "the game ends before the answer");
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}});
        ASSERT_TRUE(Open());
        ReadTo(13);
        Pass(10s);
        if (isElsewhere) {
            TakeOtherDevice();
            Finish(Get<ISlotsService>().PrepareSlot(slot));
            Finish(Get<IResetProgressService>().ResetStoryProgress(slot));
            TakeOtherDevice();
        } else {
            server->Control("fault user/reset_chapter late lasts 30");
            Forget(Get<IResetProgressService>().ResetStoryProgress(slot));
            Pass(3s);
            device->game.reset();
            Start();
        }
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), 11);
        EXPECT_THAT(Earned(), IsEmpty());
        EXPECT_EQ(Get<StoryChronicleService>().GetCache(slot, 101).size(), 1) << "the log tells of what was forgotten";
        EXPECT_TRUE(Read());
        EXPECT_EQ(Spent().first, 2);
    }
}

// Another device goes on in the same chapter, perhaps with an older game, or begins it anew first.
TEST_F(RewrittenStoriesTest, TheLogKeepsWhatWasReadUntilItIsForgotten)
{
    const StorySlot slot{Studio::Story, 1};
    for (const auto& [isBegunAnew, isOldGame] : {std::pair(false, false), {true, false}, {false, true}}) {
        SCOPED_TRACE(testing::Message() << isBegunAnew << isOldGame);
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}});
        ASSERT_TRUE(Open());
        ReadTo(12);
        TakeOtherDevice();
        if (isBegunAnew) {
            Finish(Get<ISlotsService>().PrepareSlot(slot));
            Finish(Get<IResetProgressService>().ResetStoryProgress(slot));
        }
        ASSERT_TRUE(Open());
        ReadTo(13);
        if (isOldGame)
            SaveAsOldGame(1);
        TakeOtherDevice();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), 13);
        EXPECT_EQ(Get<StoryChronicleService>().GetCache(slot, 101).size(), isBegunAnew ? 1 : 3);
    }
}

TEST_F(RewrittenStoriesTest, AChapterThatTwoDevicesBeginAtOnceCostsOneCupAndIsReadOnBoth)
{
    auto chapters = TwoChapters();
    chapters[0].slides.push_back({1008, 13});
    Begin(chapters);
    TakeOtherDevice();
    for (const int cups : {1, 2}) {
        SCOPED_TRACE(cups);
        for (int i = 0; i < 2; ++i, TakeOtherDevice()) {
            Pass(5s);
            Finish(device->game->FetchCatalogue());
        }
        std::vector<Task<bool>> opening;
        for (auto& one : devices)
            for (const auto& story : one.game->GetStoriesWithChapters())
                if (story->id == Studio::Story)
                    opening.push_back(one.game->Open(story));
        ASSERT_EQ(opening.size(), 2);
        EXPECT_TRUE(Finish(opening[0]) || Finish(opening[1]));
        Finish(Settled(opening[1]));
        EXPECT_EQ(Spent(), std::pair(cups, 0));
        for (int i = 0; i < 2; ++i, TakeOtherDevice()) {
            ASSERT_TRUE(Open());
            ASSERT_TRUE(Read()) << "on each";
        }
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        EXPECT_EQ(Spent(), std::pair(cups, 0));
    }
    EXPECT_EQ(
        Earned(), (Points{{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}, {1006, 1}, {1007, 1}, {1008, 1}}));
}

TEST_F(RewrittenStoriesTest, WhatAnotherDeviceReadsWhileTheChapterOpensHereStays)
{
    auto chapters = TwoChapters();
    chapters[0].slides[0].answers = 2;
    Begin(chapters);
    TakeOtherDevice();
    TakeOtherDevice();
    Finish(device->game->FetchCatalogue());
    server->Control("fault Data/Slides late times 1 lasts 20"); // it is asked for again after three seconds
    Task<bool> opening = Finished(false);
    for (const auto& story : device->game->GetStoriesWithChapters())
        if (story->id == Studio::Story)
            opening = device->game->Open(story);
    Pass(0.5s);
    TakeOtherDevice();
    ASSERT_TRUE(Open());
    ASSERT_TRUE(Read());
    ASSERT_EQ(Slide(), 12);
    Pass(1s);
    ASSERT_FALSE(opening.IsDone()) << "else it was there before";
    TakeOtherDevice();
    Get<INewChapters>().ReadForNewChapter({Studio::Story, 1}); // as when the last of a chapter's files come
    Finish(Settled(opening));
    if (opening.IsFailed() || !opening.Result())
        ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 12);
    EXPECT_EQ(Spent(), std::pair(1, 0));
}

TEST_F(RewrittenStoriesTest, WhatAnotherDeviceHasReadIsBegunAnewAtTheFirstTry)
{
    const StorySlot slot{Studio::Story, 1};
    Begin(TwoChapters());
    ASSERT_TRUE(Open());
    TakeOtherDevice();
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    ReadTo(22);
    Pass(10s);
    TakeOtherDevice();
    Start();
    Finish(device->game->FetchCatalogue());
    const auto shown = Get<ChaptersModelsStorage>().GetReachedChapters(slot);
    ASSERT_EQ(shown.size(), 2);
    Finish(Get<IResetProgressService>().ResetProgressToChapter(slot, shown[1]));
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 21);
    EXPECT_EQ(Earned(), AtBeginning);
}

TEST_F(RewrittenStoriesTest, AClosedChapterHidesNoOtherOfItsNumber)
{
    auto chapters = TwoChapters();
    chapters[1].isOpen = false;
    chapters.push_back({902, 2, true, {{1011, 31}}});
    Begin(chapters);
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    EXPECT_EQ(Slide(), 31);
}

TEST_F(RewrittenStoriesTest, AStoryThatIsClosedIsOnlyForWhoHasBegunIt)
{
    auto chapters = TwoChapters();
    chapters[0].isOpen = chapters[1].isOpen = false;
    Begin(chapters);
    EXPECT_FALSE(Open());
    EXPECT_EQ(Spent().first, 0);
}

// None is taken, and none of their points are given. The points of other slides count as usual.
TEST_F(RewrittenStoriesTest, ASlideWithoutItsThingsLeadsOn)
{
    const struct
    {
        const char* what;
        std::set<int> withdrawn;
        int donuts, spent;
        Points points;
    } cases[] = {
        {"both", {1901, 1902}, Donuts, 0, {{1002, 1}}},
        {"the free one, and the other is too dear", {1901}, Studio::Price - 1, 0, {{1002, 1}}},
        {"the free one, and the other can be paid for", {1901}, Studio::Price, Studio::Price, {{1001, 1}, {1002, 1}}},
    };
    for (const auto& [what, withdrawn, donuts, spent, points] : cases) {
        SCOPED_TRACE(what);
        Begin({{.id = 101,
            .order = 1,
            .isOpen = true,
            .slides = {{.point = 1001, .id = 11, .things = {1901, 1902}}, {1002, 12}, {1003, 13}}}});
        studio->withdrawn = withdrawn;
        studio->Publish();
        server->Control(QString("balance donuts %1").arg(donuts));
        const int before = Spent().second;
        ASSERT_TRUE(Open());
        ASSERT_TRUE(Read());
        EXPECT_EQ(Slide(), 12);
        ASSERT_TRUE(Read());
        EXPECT_EQ(Earned(), points);
        EXPECT_EQ(Spent().second - before, spent);
    }
}

// What is left costs 25.
TEST_F(RewrittenStoriesTest, ASlideWhoseGiftIsGoneAsksNobodyToPay)
{
    Begin({{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11, 0, {}, {11304, 11305}}, {1002, 12}}}});
    studio->withdrawn = {11301, 11304}; // the default dress, too
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_FALSE(Finish(device->game->OpenWardrobe()));
    EXPECT_TRUE(Read());
    EXPECT_EQ(Spent().second, 0);
}

// The same in the window.
TEST_F(GameTest, ARewrittenStoryIsReadOnFromItsPage)
{
    Studio studio({{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}, {1003, 13}}}});
    qputenv("LAMPLIGHT_CONTENT", studio.Folder().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    const QString toPage = "tap Фонарщица\nsee FullDescriptionStoryView\n", leave = "tap topPanel\ntap exit\nmenu\n";
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\n" + toPage +
                     "tap play\ntap beginChapter\nsee Slide 11\nwait 3\ntap story\n"
                     "see Slide 12\nwait 3\n" +
                     leave));
    studio.chapters[0].id = 999;
    studio.Publish();
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage + "see Сезон 1, серия 1 (1 из 1)\ntap play\nsee Slide 12\n" + leave));
    studio.chapters[0].slides[1].id = 99;
    studio.Publish();
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage + "tap play\nsee Slide 99\n" + leave));
    studio.chapters[0].isOpen = false;
    studio.Publish();
    EXPECT_TRUE(Play("restart\nmenu\n" + toPage + "see Читать\ntap play\nsee Slide 99\n"));
}

TEST_F(StudioInWindow, ABonusComesAlsoWhenItsChapterHasANewIdByNow)
{
    Begin({{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}}}});
    ASSERT_TRUE(Play("server fault user/add_chapter_bonus silence times 0\ntap story\nsee Slide 12\nwait 3\n"
                     "tap story\nsee LastSlideScreen\nwait 15\ntap closeChapter\nmenu\n"));
    studio->chapters[0].id = 999;
    studio->Publish();
    EXPECT_TRUE(Play("restart\nserver faults off\nsee Первая серия позади. Это вам за знакомство.\n"));
}

TEST_F(StudioInWindow, AChapterThatIsClosedBehindTheLastOneIsToBeContinued)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1003, 21}, {1004, 22}}}});
    ASSERT_TRUE(Play("tap story\nsee Slide 12\nwait 3\n"));
    studio->chapters[0].id = 999;
    studio->Publish();
    ASSERT_TRUE(Play("tap story\ntap Забрать\nwait 5\nsee Следующая серия\n"));
    studio->chapters[1].isOpen = false;
    studio->Publish();
    EXPECT_TRUE(Play("tap continue\nsee Продолжение следует\ntap closeChapter\nmenu\n"));
}

namespace {

// In the window, with a cup for the first chapter only.
struct RewrittenInWindow : StudioInWindow
{
    void Begin(std::vector<Studio::Chapter> chapters)
    {
        StudioInWindow::Begin(std::move(chapters), "server balance coffee 1\n");
    }
    int Coffee()
    {
        Wait(Get<IAccountService>().UpdateAccount());
        return Get<ICurrencyService>().softCurrencyProperty();
    }
    QString Price(const QString& button)
    {
        return FindItem(*game->Running().Window().contentItem(), button)->property("price").toString();
    }
    // What the same player does on another device.
    void Elsewhere(const std::function<void(StoryReading&)>& act)
    {
        Preferences::FinishWriting();
        const QTemporaryDir device;
        const auto login = device.filePath("preferences.json");
        QFile::copy(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/preferences.json", login);
        auto& server = game->Server();
        StoryReading other({.addresses = {server.Url(), {}, {}, {}, {server.ContentUrl()}}, .preferences = login});
        Wait(other.Enter());
        act(other);
    }
    void BeginAnewElsewhere()
    {
        Elsewhere([this](StoryReading& other) {
            const StorySlot slot{Studio::Story, 1};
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
        studio->chapters[0].slides.push_back({1003, 13});
        studio->Publish();
        ASSERT_TRUE(Play(ReadTo12 + "server balance coffee 1\ntap story\ntap Забрать\nwait 5\n"));
        const QString button = isAtEnd ? "continue" : "play";
        if (!isAtEnd)
            ASSERT_TRUE(Play(FromEndToPage));
        ASSERT_EQ(Price(button), "");
        studio->chapters[0].slides.pop_back();
        studio->Publish();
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
        BeginAnewElsewhere();
        const QString button = isAtEnd ? "continue" : "play";
        EXPECT_TRUE(Play("tap " + button + "\ngone LoadingScreen\nwait 5\nsee " + button + "\n"));
        EXPECT_EQ(Coffee(), 1);
        EXPECT_TRUE(Play("tap " + button + "\ntap beginChapter\nsee Slide 11\n"));
        EXPECT_EQ(Coffee(), 0);
    }
}

TEST_F(RewrittenInWindow, WhatCantBeReadAnyMoreOpensNothingElse)
{
    for (const bool isClosed : {true, false}) {
        SCOPED_TRACE(isClosed ? "the studio has closed it" : "it was read on another device");
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1004, 21}}}});
        ASSERT_TRUE(Play(ReadTo12 + "server balance coffee 2\ntap story\ntap Забрать\nwait 5\n" + FromEndToPage));
        studio->chapters[1].isOpen = !isClosed;
        studio->Publish();
        if (!isClosed)
            Elsewhere([this](StoryReading& other) {
                for (const auto& story : other.GetStoriesWithChapters())
                    if (story->id == Studio::Story)
                        ASSERT_TRUE(Wait(other.Open(story)));
                EXPECT_FALSE(Wait(other.Chapter().GoOn()));
            });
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
    EXPECT_TRUE(Play("restart\nmenu\ntap Фонарщица\nsee play\ntap storyContent1\ntap slot2\ntap Начать здесь\n"
                     "see Скоро\ntap back\ngone FullDescriptionStoryView\ntap Взглянуть\nsee Скоро\n"
                     "tap storyContent1\ntap slot1\nsee play\ntap play\ntap beginChapter\nsee Slide 11\n"));
}

TEST_F(RewrittenInWindow, WhoseStoryWasBegunAnewOnAnotherDeviceHearsThat)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}});
    ASSERT_TRUE(Play(ReadTo12));
    BeginAnewElsewhere();
    EXPECT_TRUE(Play(
        "tap story\nsee Вы начали заново на другом устройстве. Откройте историю ещё раз, чтобы продолжить "
        "оттуда.\nwait 1\npicture begun_anew\ntap Понятно\nmenu\ntap Все истории\ntap Фонарщица\nsee play\nwait 3\n"
        "picture nothing_begun\n"));
    EXPECT_FALSE(FindItem(*game->Running().Window().contentItem(), "restart")->property("interactable").toBool());
}

namespace {

// The studio changes anything between two readings, and the reader may go on on the other device.
struct RandomRewriting : RewrittenStoriesTest
{
    // An outfit that the shop sells, and its dress.
    static constexpr int Outfit = 1, OutfitDress = 11303;

    std::mt19937 dice;
    int lastName = 0;
    std::map<int, int> since;  // the points of slides, by the round in which they were written
    std::map<int, int> points; // by the ids that their slides have had
    std::set<int> missed;      // where there was nothing to take
    int round = 0;
    int begun = 0; // the round in which the reader has begun the chapter
    // Points that are theirs for good, by chapters in the order in which they were read.
    std::vector<std::pair<int, std::set<int>>> finished;
    std::set<int> bought;
    std::map<int, int> prices;  // of dresses, by the ids that they have had
    std::set<int> ownDresses;   // paid for, by themselves or with the outfit
    std::optional<int> outfit;  // owned under that id
    int worn = 0;               // 0: what they wore before the story began anew
    std::map<int, int> origins; // of chapters: the ids that they began with, by those that they have had
    // The slides of finished chapters, by the ids that they had then, with the chapter's place among these.
    std::map<int, size_t> known;
    std::set<int> again;  // points of slides that nobody could know again
    std::set<int> seen;   // points of slides that were on show
    std::set<int> joined; // those to which another chapter was added: its readers may never have seen them
    int lastEnded = 0, lastNumber = 0, next = 0;
    std::set<int> paid;          // slides that a chapter had when its cup was paid, by the ids that they had then
    int cups = 0;                // that were paid
    bool isCupNew = false;       // one for what is being read
    bool isCatalogueNew = false; // since the last chapter was opened
    bool isOutdated = false;     // what is open: nothing is sold under a chapter's old id
    std::ostringstream diary;

    int Roll(int sides) { return int(dice() % unsigned(sides)); }
    template <class T>
    T& Any(std::vector<T>& list)
    {
        return list[size_t(Roll(int(list.size())))];
    }

    Studio::Slide Write()
    {
        Studio::Slide slide{.point = 1000 + ++lastName, .id = 1000 + lastName};
        since[slide.point] = round;
        points[slide.id] = slide.point;
        switch (Roll(6)) {
        case 0:
            slide.answers = 1 + Roll(2);
            slide.currency = Roll(3) ? 1 : 7;
            slide.detour = Roll(2) ? 1000 + ++lastName : 0;
            break;
        case 1: slide.things = {1901, 1902}; break;
        case 2: slide.dresses = {11304, std::array{11305, 11307, OutfitDress}[size_t(Roll(3))]};
        }
        return slide;
    }
    Studio::Chapter WriteChapter(int order)
    {
        Studio::Chapter chapter{.id = 1000 + ++lastName, .order = order, .isOpen = true, .slides = {}};
        origins[chapter.id] = chapter.id;
        for (int i = 2 + Roll(6); i > 0; --i)
            chapter.slides.push_back(Write());
        return chapter;
    }
    void Rewrite()
    {
        auto& chapters = studio->chapters;
        auto& chapter = Any(chapters);
        auto& slides = chapter.slides;
        if (slides.empty())
            slides = WriteChapter(0).slides;
        const auto place = slides.begin() + Roll(int(slides.size()));
        const auto makeRoom = [&](int order) {
            for (auto& one : chapters)
                one.order += one.order >= order;
        };
        const int kind = std::min(16, Roll(20));
        isCatalogueNew |= kind == 16;
        diary << "\n  "
              << std::array{"renames slide", "withdraws slide", "adds to slide", "withdraws answers of",
                     "renames chapter", "closes or opens chapter", "withdraws chapter",
                     "withdraws and renumbers chapter", "adds a chapter", "swaps chapter", "inserts a chapter before",
                     "splits before", "empties chapter", "renames chapter and slide", "joins the next chapter to",
                     "withdraws, and closes the next of", "changes the catalogue"}[size_t(kind)]
              << ' ' << place->id << " in " << chapter.id;
        switch (kind) {
        case 0:
            place->id = 1000 + ++lastName;
            points[place->id] = place->point;
            break;
        case 1:
            if (slides.size() > 1)
                slides.erase(place);
            break;
        case 2: {
            const auto added = slides.insert(place, Write());
            if (joined.contains(std::next(added)->point))
                joined.insert(added->point);
            break;
        }
        case 3: place->answers = std::min(place->answers, 1); break;
        case 4:
            origins[1000 + ++lastName] = origins[chapter.id];
            chapter.id = 1000 + lastName;
            break;
        case 5: chapter.isOpen = !chapter.isOpen; break;
        case 6:
        case 7: {
            if (chapters.size() == 1)
                break;
            const int order = chapter.order;
            std::erase_if(chapters, [=](const auto& one) { return one.order == order; });
            for (auto& one : chapters)
                if (kind == 7 && one.order > order)
                    --one.order;
            break;
        }
        case 8:
            chapters.push_back(WriteChapter(chapters.back().order + 1));
            chapters.back().isOpen = Roll(2) == 0; // else it comes out later
            break;
        case 9: {
            auto& other = Any(chapters);
            diary << " and " << other.id;
            std::swap(chapter.order, other.order);
            std::ranges::sort(chapters, {}, &Studio::Chapter::order);
            break;
        }
        case 10:
            makeRoom(chapter.order);
            chapters.insert(chapters.begin() + (&chapter - chapters.data()), WriteChapter(chapter.order - 1));
            break;
        case 11: {
            auto half = WriteChapter(chapter.order + 1);
            half.slides.assign(place, slides.end());
            slides.erase(place, slides.end());
            if (slides.empty())
                slides.push_back(Write());
            if (Roll(3) == 0)
                std::swap(chapter.id, half.id);
            makeRoom(half.order);
            chapters.insert(chapters.begin() + (&chapter - chapters.data()) + 1, half);
            break;
        }
        case 12: slides.clear(); break;
        case 13:
            place->id = 1000 + ++lastName;
            points[place->id] = place->point;
            origins[1000 + ++lastName] = origins[chapter.id];
            chapter.id = 1000 + lastName;
            break;
        case 14:
        case 15: {
            const auto next =
                std::ranges::find_if(chapters, [&](const auto& one) { return one.order > chapter.order; });
            if (next == chapters.end())
                break;
            const int order = next->order;
            if (kind == 14) {
                for (const auto& slide : slides)
                    joined.insert(slide.point);
                again.insert(slides.back().point); // with it the chapter has ended, and now it may ask something
                std::ranges::copy(next->slides, std::back_inserter(slides));
            } else {
                std::swap(chapter, *next);
                chapter.isOpen = false;
            }
            chapters.erase(next);
            for (auto& one : chapters)
                one.order -= one.order > order || (kind == 15 && one.order == order);
            break;
        }
        default: ChangeCatalogue();
        }
    }
    void Tell()
    {
        for (const auto& chapter : studio->chapters) {
            diary << "\n    " << chapter.order << (chapter.isOpen ? ". " : ". closed ") << chapter.id << ':';
            for (const auto& slide : chapter.slides)
                diary << ' ' << slide.id;
        }
    }
    // Things, clothes, the default dress and hair among them, and the outfit.
    void ChangeCatalogue()
    {
        std::vector ids{1901, 1902, 11301, 11304, OutfitDress, 11305, 11307, 11601, Outfit};
        const int id = Any(ids);
        const int kind = Roll(3);
        diary << ": " << std::array{"withdraws or returns ", "closes or opens ", "renames "}[size_t(kind)] << id;
        if (kind == 2) {
            const int name = 20000 + ++lastName;
            if (const auto price = prices.find(studio->NameOf(id)); price != prices.end())
                prices[name] = price->second;
            studio->names[id] = name;
        } else if (auto& changed = kind == 0 ? studio->withdrawn : studio->closed; !changed.erase(id)) {
            changed.insert(id);
        }
    }
    void BuyOutfit()
    {
        if (outfit || studio->withdrawn.contains(Outfit))
            return;
        outfit = studio->NameOf(Outfit);
        ownDresses.insert(studio->NameOf(OutfitDress));
        server->Control(QString("outfit %1").arg(*outfit));
        diary << ", buys the outfit";
    }
    bool IsPaidFor(int dress) const
    {
        const bool isInOutfit = dress == studio->NameOf(OutfitDress) && outfit == studio->NameOf(Outfit) &&
                                !studio->withdrawn.contains(Outfit);
        return isInOutfit || ownDresses.contains(dress);
    }
    // Each slide has been written with a gift.
    void Dress(int answer) override
    {
        auto& panel = *device->game->Wardrobe().CurrentWardrobePanel();
        const auto show = [&](int index) {
            while (panel.Piece().Index != index)
                panel.GoToNextItem();
        };
        std::vector<WardrobePiece> pieces;
        for (int i = 0; i < panel.Piece().Count; ++i) {
            show(i);
            pieces.push_back(panel.Piece());
            if (IsPaidFor(pieces.back().Model->Id) && !isOutdated)
                EXPECT_EQ(pieces.back().Offer, WardrobeOffer::Wear) << pieces.back().Model->Id << " is paid for";
        }
        EXPECT_THAT(pieces, Contains(Field(&WardrobePiece::Offer, WardrobeOffer::Wear))) << "only who pays can go on";
        std::erase_if(pieces, [this](const auto& one) {
            return one.Offer != WardrobeOffer::Wear && (isOutdated || one.Offer != WardrobeOffer::Buy);
        });
        if (pieces.empty())
            return;
        const auto& taken = pieces[size_t(answer) % pieces.size()];
        show(taken.Index);
        Finish(panel.Confirm());
        EXPECT_EQ(WornDress(), taken.Model->Id);
        if (taken.Offer == WardrobeOffer::Buy)
            ownDresses.insert(taken.Model->Id);
    }

    void Check()
    {
        const auto earned = Earned();
        for (const auto& [point, times] : earned)
            if (since.contains(point) && !again.contains(point))
                ASSERT_EQ(times, 1) << "slide " << point;
        for (const auto& [_, brought] : finished)
            for (const int point : brought)
                ASSERT_TRUE(earned.contains(point)) << "what slide " << point << " had brought is lost";
    }
    // False at the chapter's end.
    bool Step()
    {
        auto& chapter = device->game->Chapter();
        const auto slide = chapter.Slide();
        seen.insert(points[slide.id]);
        if (IsFinished({.point = points[slide.id]}) && !known.contains(slide.id)) // nobody knows it by its new id
            again.insert(points[slide.id]);
        const int answer = Roll(3) * !isOutdated;
        diary << ' ' << slide.id << std::array{"", "b", "c"}[size_t(answer)];
        if (slide.relationChanges.empty())
            missed.insert(points[slide.id]);
        const auto choices = chapter.GetChoices();
        const auto paid = [&](int id, int price, StoryCurrencyPanel::CurrencyType currency) {
            if (price > 0 && currency == StoryCurrencyPanel::CurrencyType::Donut)
                bought.insert(id);
        };
        if (!choices.empty()) {
            const auto& taken = choices[size_t(answer) % choices.size()];
            paid(taken.id, taken.price.value_or(0), taken.currencyType);
        } else if (const auto things = GetThings(); !things.empty()) {
            EXPECT_TRUE(std::ranges::any_of(things, [&](const auto& one) {
                return bought.contains(-one.Id) || one.Price <= Get<ICurrencyService>().hardCurrencyProperty();
            })) << "nobody can go on";
            const auto& taken = things[size_t(answer) % things.size()];
            if (isOutdated && taken.Price > 0)
                return true; // nobody can go on
            paid(-taken.Id, taken.Price, taken.CurrencyType);
        }
        return Read(answer);
    }
    bool IsFinished(const Studio::Slide& slide) const
    {
        return std::ranges::any_of(
            finished | std::views::values, [&](const auto& brought) { return brought.contains(slide.point); });
    }
    // What was split off a finished chapter and has hardly a slide left that was read with it is a new one.
    void NoteUnknown()
    {
        const auto chapter = std::ranges::find(
            studio->chapters, device->game->Story().currentChapter->ContentId(), &Studio::Chapter::id);
        if (chapter == studio->chapters.end())
            return;
        const auto& slides = *device->game->Story().slides; // with the detours
        const auto isKnown = [&](const auto& slide) { return known.contains(slide->id); };
        if (2 * std::ranges::count_if(slides, isKnown) < std::ssize(slides))
            for (const auto& slide : chapter->slides)
                if (IsFinished(slide))
                    again.insert(slide.point);
    }
    void EndChapter()
    {
        const auto earned = Earned();
        for (const auto& slide : *device->game->Story().slides)
            known.try_emplace(slide->id, finished.size());
        for (const auto& slide : *device->game->Story().slides)
            if (const int point = points[slide->id];
                since[point] < begun && !missed.contains(point) && !joined.contains(point))
                ASSERT_TRUE(earned.contains(point)) << "slide " << slide->id << " has brought nothing";
        const auto& chapter = *device->game->Story().currentChapter;
        auto& brought = finished.emplace_back(chapter.id, std::set<int>()).second;
        for (const auto& [point, _] : earned)
            brought.insert(point);
        lastEnded = chapter.ContentId();
        lastNumber = chapter.order;
        const auto following = std::ranges::find_if(studio->chapters, [&](const auto& one) {
            return one.order > chapter.order &&
                   std::ranges::none_of(one.slides, [&](auto& slide) { return IsFinished(slide); }) &&
                   !Get<ISlotsService>().HasRegisteredChapter({Studio::Story, 1}, one.id);
        });
        next = following == studio->chapters.end() ? 0 : following->id;
    }
    // Where both have new ids, or the next has one and lies before them now, nobody can tell any more what came next.
    void CheckNothingIsSkipped()
    {
        const auto find = [&](int id) { return std::ranges::find(studio->chapters, id, &Studio::Chapter::id); };
        const auto following =
            std::ranges::find(studio->chapters, origins[next], [&](const auto& one) { return origins[one.id]; });
        if (next == 0 || following == studio->chapters.end())
            return;
        if (!isCupNew) // the rest of what was paid comes first
            return;
        const int named = Get<ISlotsService>().GetFollowingChapter({Studio::Story, 1}, finished.back().first);
        if (IsFinished(following->slides.back())) // that lies there now, and what comes behind it is next
            return;
        const bool isRenamed = find(named) == studio->chapters.end();
        if (isRenamed && (find(lastEnded) == studio->chapters.end() || following->order < lastNumber))
            return;
        ASSERT_LE(device->game->Story().currentChapter->order, following->order) << "a chapter was skipped";
    }
    bool IsSeen(const Studio::Chapter& chapter) const
    {
        return std::ranges::any_of(chapter.slides, [this](const auto& slide) { return seen.contains(slide.point); });
    }
    // Where one of them isn't out, all behind it may wait for that. Whoever has finished a chapter isn't sold it again
    // because the studio has written it anew, nor what it has put before it.
    void CheckAllIsRead()
    {
        const auto& chapters = studio->chapters;
        if (!std::ranges::all_of(chapters, [](const auto& one) { return one.isOpen && !one.slides.empty(); }))
            return;
        const auto& last = *std::ranges::max_element(chapters, {}, &Studio::Chapter::order);
        const StorySlot slot{Studio::Story, 1};
        const auto& saves = Get<ISlotsService>();
        const int number = saves.GetChapterNumber(slot, saves.GetLastChapter(slot));
        // Parts of a finished chapter count as read.
        const auto isKnown = [&](const auto& slide) { return known.contains(slide.id); };
        ASSERT_TRUE(last.order < number || IsSeen(last) || saves.IsChapterDone(slot, last.id) ||
                    std::ranges::any_of(last.slides, isKnown))
            << "there is something to read";
    }
    void CheckIsOut(int contentId)
    {
        const auto chapter = std::ranges::find(studio->chapters, contentId, &Studio::Chapter::id);
        ASSERT_TRUE(chapter == studio->chapters.end() || chapter->isOpen || IsSeen(*chapter) ||
                    Get<ISlotsService>().HasRegisteredChapter({Studio::Story, 1}, contentId))
            << "it isn't out yet";
    }
    void BeginAnew(bool isUnheard)
    {
        const StorySlot slot{Studio::Story, 1};
        auto& slots_ = Get<ISlotsService>();
        for (auto& one : devices)
            one.isAmid = false;
        device->isAtEnd = false;
        Pass(SaveLanes::TimeUntilSafe); // nothing else is on its way
        Finish(device->game->FetchCatalogue());
        Finish(slots_.PrepareSlot(slot));
        Finish(slots_.AddRelationProgressAsync({slot}, {}));
        const auto reached = Get<ChaptersModelsStorage>().GetReachedChapters(slot);
        if (slots_.GetLastChapter(slot) == 0 || reached.empty())
            return;
        const auto& chapter = reached[size_t(Roll(int(reached.size())))];
        diary << ", begins anew from " << chapter->id;
        const auto reset = Get<IResetProgressService>().ResetProgressToChapter(slot, chapter);
        if (isUnheard) {
            diary << ", and hears nothing of it";
            server->Control("fault user/reset_chapter late lasts 30");
            const auto isAsked = [&, before = server->Requests().size()] {
                return std::ranges::any_of(server->Requests() | std::views::drop(before),
                    [](const auto& request) { return request.path.contains("reset_chapter"); });
            };
            Forget(reset);
            for (int i = 0; i < 40 && !isAsked(); ++i)
                Pass(500ms);
            Pass(1s);
        } else {
            Finish(reset);
        }
        if (isUnheard) {
            device->game.reset();
            server->Control("faults off");
            Start();
        }
        std::erase_if(
            finished, [&](const auto& one) { return !Get<ISlotsService>().HasRegisteredChapter(slot, one.first); });
        std::erase_if(known, [this](const auto& one) { return one.second >= finished.size(); });
        begun = round;
        worn = next = 0;
        paid.clear();
    }
    // What was a part of a chapter when its cup was paid costs none, wherever it stands now.
    void CheckCup()
    {
        const int cost = Spent().first - std::exchange(cups, Spent().first);
        isCupNew = cost != 0;
        if (!isCupNew)
            return;
        const auto& slides = *device->game->Story().slides;
        const auto known = std::ranges::count_if(slides, [&](const auto& slide) { return paid.contains(slide->id); });
        ASSERT_EQ(cost, 1);
        ASSERT_TRUE(known == 0 || 2 * known < std::ssize(slides)) << "it was paid for already";
        for (const auto& slide : slides)
            paid.insert(slide->id);
    }
    void ReadOn(int steps)
    {
        // With nothing new the last chapter opens again, and nothing counts there.
        const bool isAgain =
            Get<ISlotsService>().IsChapterDone({Studio::Story, 1}, device->game->Story().currentChapterId);
        const auto& chapter = *device->game->Story().currentChapter;
        diary << ", reads " << chapter.ContentId() << " as number " << chapter.order << ':';
        ASSERT_NO_FATAL_FAILURE(CheckCup());
        ASSERT_NO_FATAL_FAILURE(isAgain ? CheckAllIsRead() : CheckIsOut(chapter.ContentId()));
        seen.insert(points[Slide()]);
        if (Slide() == device->game->Story().slides->front()->id) {
            begun = steps > 0 ? round : begun;
            if (!isAgain)
                NoteUnknown();
        }
        ASSERT_NO_FATAL_FAILURE(Check());
        if (!isAgain)
            ASSERT_NO_FATAL_FAILURE(CheckNothingIsSkipped());
        if (worn != 0)
            ASSERT_EQ(WornDress(), worn) << "the dress isn't on any more";
        if (!isAgain)
            next = 0;
        isCatalogueNew = false;
        for (auto& one : devices)
            one.isAmid = false;
        GoOn(steps, isAgain);
    }
    void GoOn(int steps, bool isAgain)
    {
        bool goesOn = true;
        while (steps-- > 0 && goesOn && !HasFailure()) {
            goesOn = Step();
            ASSERT_NO_FATAL_FAILURE(Check());
        }
        if (!isAgain ||
            worn != 0) // only the next chapter begins in what they wore before a restart that nobody heard of
            worn = WornDress();
        device->isAmid = goesOn && !isAgain;
        device->isAtEnd = !goesOn;
        if (!goesOn && !isAgain)
            EndChapter();
    }
    void CheckMoney()
    {
        const auto [coffee, donuts] = Spent();
        ASSERT_EQ(coffee, cups) << "nobody pays for what doesn't open";
        auto& purchases = Get<IInGamePurchasesService>();
        Finish(purchases.FetchPurchases());
        int paid = int(bought.size()) * Studio::Price;
        for (const auto& [dress, price] : prices)
            paid += purchases.IsCostumesPurchased(Studio::Story, dress) ? price : 0;
        ASSERT_EQ(donuts, paid) << "each answer, thing and dress is paid for once";
    }

    void Play(int seed)
    {
        dice.seed(unsigned(seed));
        lastName = round = begun = cups = 0;
        since.clear();
        points.clear();
        missed = {0}; // detours
        known.clear();
        again.clear();
        seen.clear();
        joined.clear();
        paid.clear();
        finished.clear();
        bought.clear();
        prices = {{11305, 25}, {11307, 15}};
        ownDresses.clear();
        outfit.reset();
        worn = lastEnded = lastNumber = next = 0;
        origins.clear();
        diary = {};
        std::vector<Studio::Chapter> chapters;
        for (int order = 1; order <= 3; ++order)
            chapters.push_back(WriteChapter(order));
        Begin(chapters);
        Tell();
        for (round = 1; round <= 8; ++round) {
            diary << "\nround " << round;
            if (Roll(3) == 0) {
                diary << ", the other device";
                TakeOtherDevice();
            } else if (Roll(4) == 0) {
                diary << ", starts anew";
                Start();
            }
            if (const int way = Roll(16); way < 3) {
                const bool isElsewhere = way == 2;
                if (isElsewhere)
                    TakeOtherDevice();
                BeginAnew(way == 1);
                if (isElsewhere)
                    TakeOtherDevice();
            }
            if (Roll(8) == 0)
                BuyOutfit();
            if (device->isAmid && !isCatalogueNew && Roll(3) == 0) {
                diary << ", reads on what was open:";
                isOutdated = true;
                ASSERT_NO_FATAL_FAILURE(GoOn(Roll(12), false));
                isOutdated = false;
                next = 0; // it goes by the chapters of then
            }
            const bool isFromEnd = device->isAtEnd && Roll(2) == 0;
            diary << (isFromEnd ? ", continues" : "");
            if (isFromEnd) { // the other device may have bought something, or put on
                Pass(5s);
                Finish(Get<IInGamePurchasesService>().FetchPurchases());
            }
            const bool isOpen = isFromEnd ? Finish(device->game->OpenNext()) : Open();
            if (Roll(6) == 0) {
                diary << ", the login expires";
                server->Control("expire");
            }
            device->isAmid = false;
            ASSERT_NO_FATAL_FAILURE(isOpen ? ReadOn(Roll(12)) : CheckAllIsRead());
            ASSERT_NO_FATAL_FAILURE(CheckMoney());
            for (int changes = Roll(4); changes > 0; --changes)
                Rewrite();
            studio->Publish();
            Tell();
        }
        // In the end all is open, and one chapter more: whoever isn't stuck reads that.
        for (auto& chapter : studio->chapters) {
            chapter.isOpen = true;
            if (chapter.slides.empty())
                chapter.slides.push_back(Write());
        }
        const auto last = WriteChapter(100);
        studio->chapters.push_back(last);
        studio->Publish();
        for (size_t i = 0; i <= studio->chapters.size(); ++i) {
            diary << "\nat last";
            ASSERT_TRUE(Open()) << "the story is closed to its reader";
            const bool isLast = device->game->Story().currentChapter->ContentId() == last.id;
            ASSERT_NO_FATAL_FAILURE(ReadOn(1000));
            if (isLast)
                return CheckMoney();
        }
        FAIL() << "the reader doesn't come to the last chapter";
    }
};

} // namespace

// REWRITTEN_PLAYS=1000 REWRITTEN_SEED=1 play others.
TEST_F(RandomRewriting, LocksNobodyOutAndCountsEachPointOnce)
{
    const int plays = std::max(4, qEnvironmentVariableIntValue("REWRITTEN_PLAYS"));
    const int first = qEnvironmentVariableIntValue("REWRITTEN_SEED");
    for (int seed = first; seed < first + plays && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        EXPECT_NO_THROW(Play(seed));
    }
    if (HasFailure())
        std::cerr << diary.str() << '\n';
}
