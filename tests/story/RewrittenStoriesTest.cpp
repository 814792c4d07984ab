#include "tests/story/RewrittenStories.h"

using namespace Code;
using namespace testing;

namespace {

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

// The studio writes in Russian first.
TEST_F(RewrittenStoriesTest, WhoReadsATranslationReadsOnWhereTheStoryWasChangedSince)
{
    Begin(TwoChapters());
    studio->Translate();
    ReadIn("en");
    ASSERT_TRUE(Open());
    EXPECT_EQ(TextOf(device->game->Chapter().Slide()), "Translated 11");
    while (Read()) {
    }
    studio->chapters[0].slides.push_back({1011, 13});
    auto& second = studio->chapters[1];
    const std::vector half(second.slides.begin() + 2, second.slides.end());
    second.slides.resize(2);
    studio->chapters.push_back({103, 3, true, half});
    studio->Publish();
    std::vector<int> read;
    for (int chapter = 1; chapter <= 3; ++chapter) {
        ASSERT_TRUE(Open());
        do
            read.push_back(Slide());
        while (Read());
    }
    EXPECT_THAT(read, ElementsAre(13, 21, 22, 23, 24, 25));
}

// First the story itself, then a key and a dress.
TEST_F(RewrittenStoriesTest, WhatIsntTranslatedYetIsThereAllTheSame)
{
    Begin({{.id = 101,
        .order = 1,
        .isOpen = true,
        .slides = {{.point = 1001, .id = 11, .things = {1901, 1902}},
            {.point = 1002, .id = 12, .dresses = {11304, 11307}}, {1003, 13}}}});
    ReadIn("en");
    ASSERT_TRUE(Open());
    studio->withdrawn = {1902, 11307};
    studio->Publish();
    studio->Translate();
    studio->withdrawn.clear();
    studio->Publish();
    ASSERT_TRUE(Open());
    std::vector<QString> names;
    for (const auto& thing : GetThings())
        names.push_back(FindById(ListOf(device->game->Story().ItemsModels), thing.ItemId)->Name);
    EXPECT_THAT(names, ElementsAre("Translated", "Ключ с нулём"));
    ReadTo(12);
    ASSERT_TRUE(Finish(device->game->OpenWardrobe()));
    auto& clothes = *device->game->Wardrobe().CurrentWardrobePanel();
    names.clear();
    for (int i = 0; i < clothes.Piece().Count; ++i, clothes.GoToNextItem())
        names.push_back(clothes.Piece().Name);
    EXPECT_THAT(names, Contains("Рынок в июне"));
}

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
    const auto insert = [](auto& chapters) {
        ++chapters[2].order, ++chapters[3].order;
        chapters.push_back({150, 3, true, {{1050, 51}}});
    };
    const Points first = {{1001, 1}}, two = {{1001, 1}, {1002, 1}, {1003, 1}},
                 three = {{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}};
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
        {"added since, two before the present one", insert, 150, 51, two},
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

// Then nobody can know a slide again whose chapter is gone.
TEST_F(RewrittenStoriesTest, WhereChaptersNumberTheirSlidesAlikeNothingUnreadIsSkipped)
{
    const Points all = {{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}};
    const struct
    {
        const char* what;
        std::function<void(std::vector<Studio::Chapter>&)> rewrite;
        bool isDone; // the first chapter; else its reader stands on its third slide
        int chapter, slide;
        Points points;
    } cases[] = {
        {"closed", [](auto& chapters) { chapters[0].isOpen = false; }, true, 102, 1, all},
        {"closed amid it", [](auto& chapters) { chapters[0].isOpen = false; }, false, 101, 3, {{1001, 1}, {1002, 1}}},
        {"renamed", [](auto& chapters) { chapters[0].id = 150; }, true, 102, 1, all},
        {"renamed amid it", [](auto& chapters) { chapters[0].id = 150; }, false, 150, 1, {}},
        {"withdrawn", [](auto& chapters) { chapters.erase(chapters.begin()); }, true, 102, 1, all},
        {"withdrawn amid it", [](auto& chapters) { chapters.erase(chapters.begin()); }, false, 102, 1, {}},
    };
    for (const auto& [what, rewrite, isDone, chapter, slide, points] : cases) {
        SCOPED_TRACE(what);
        Begin({{101, 1, true, {{1001, 1}, {1002, 2}, {1003, 3}, {1004, 4}}},
            {102, 2, true, {{1011, 1}, {1012, 2}, {1013, 3}, {1014, 4}, {1015, 5}}}, {103, 3, true, {{1021, 1}}}});
        ASSERT_TRUE(Open());
        ReadTo(3);
        while (isDone && Read()) {
        }
        rewrite(studio->chapters);
        studio->Publish();
        TakeOtherDevice();
        ASSERT_TRUE(Open());
        EXPECT_EQ(device->game->Story().currentChapter->ContentId(), chapter);
        EXPECT_EQ(Slide(), slide);
        EXPECT_EQ(Earned(), points);
        EXPECT_EQ(Spent().first, isDone ? 2 : 1);
    }
}

// What they read is written anew, or closed, before the next one is out.
TEST_F(RewrittenStoriesTest, WhereChaptersNumberTheirSlidesAlikeAClosedOneIsStillToBeRead)
{
    for (const bool isClosed : {false, true}) {
        SCOPED_TRACE(isClosed);
        Begin({{101, 1, true, {{1001, 1}}}, {102, 2, false, {{1011, 1}}}, {103, 3, true, {{1021, 1}, {1022, 2}}}});
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        if (isClosed)
            studio->chapters[0].isOpen = false;
        else
            studio->chapters[0].slides[0].id = 2;
        studio->Publish();
        TakeOtherDevice();
        ASSERT_TRUE(Open());
        EXPECT_EQ(device->game->Story().currentChapter->ContentId(), 101) << "the next one isn't out yet";
        studio->chapters[1].isOpen = true;
        studio->Publish();
        ASSERT_TRUE(Open());
        EXPECT_EQ(device->game->Story().currentChapter->ContentId(), 102);
    }
}

// On another device. Nothing in the story tells that any more: of the chapters that shared numbers one is left.
TEST_F(RewrittenStoriesTest, WhoBeginsTheStoryAnewStillKnowsThatItsNumbersAreShared)
{
    Begin({{101, 1, true, {{1001, 1}, {1002, 2}}}, {102, 2, true, {{1011, 1}, {1012, 2}}}});
    const auto readAll = [this] {
        while (Read()) {
        }
    };
    ASSERT_TRUE(Open());
    readAll();
    studio->chapters.pop_back();
    studio->Publish();
    BeginAnewFrom(101);
    TakeOtherDevice();
    ASSERT_TRUE(Open());
    readAll();
    studio->chapters[0] = {103, 1, true, {{1021, 1}, {1022, 2}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(device->game->Story().currentChapter->ContentId(), 103);
}

// It has noted in one heap what was read before a chapter.
TEST_F(RewrittenStoriesTest, WhatAnOlderGameHasSavedCountsInTheChapterInWhichItWasRead)
{
    Begin({{101, 1, true, {{1001, 1}, {1002, 2}, {1003, 3}}}, {102, 2, true, {{1005, 11}}},
        {103, 3, true, {{1006, 1}, {1007, 2}, {1008, 3}}}});
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    while (Read()) {
    }
    Pass(5s);
    auto& requests = Get<IRequestService>();
    const auto address = Get<IAppServerService>().GetBackendURL() + "user/";
    auto before = Json::Value::Array();
    for (const auto& [id, read] : {std::pair(101, std::array{1, 3}), {102, {11, 11}}}) {
        const auto path = QString("load_chapter_by_id/1/%1/1").arg(id);
        auto save = *Json::Read<Json::Value>(Finish(requests.SendRequest(RequestData::Get(address + path))));
        auto data = *Json::Read<Json::Value>(save["gameData"].Text());
        const auto slides = Json::Value::Array({read[0], read[1]});
        data.Set("Notes", nullptr).Set("Slides", slides).Set("Paid", slides).Set("ReadBefore", before);
        before.Add(read[0]).Add(read[1]);
        save.Set("gameData", QString(Json::Write(data)));
        Finish(requests.SendRequest(RequestData::Post(address + "save_chapter/", Json::Write(save))));
    }
    Start();
    ASSERT_TRUE(Open());
    EXPECT_EQ(device->game->Story().currentChapter->ContentId(), 103);
    EXPECT_EQ(Spent().first, 3);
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

// In whichever half they stood when that was done, and whichever has a new id.
TEST_F(RewrittenStoriesTest, WhoseChapterIsSplitReadsAllOfItOnceForTheOldCup)
{
    for (const auto way : {ContentDelivery::Server, ContentDelivery::Bundles})
        for (const int place : {12, 13})
            for (const auto& [first, second] : {std::pair(101, 150), {150, 101}, {150, 160}}) {
                SCOPED_TRACE(testing::Message() << (way == ContentDelivery::Server ? "files, " : "bundles, ") << place
                                                << ", " << first << " and " << second);
                delivery = way;
                Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}, {1004, 14}}}, {102, 2, true, {{1005, 21}}}});
                ASSERT_TRUE(Open());
                std::vector<int> read;
                const auto readTo = [&](int last) {
                    for (read.push_back(Slide()); Slide() != last && Read();)
                        read.push_back(Slide());
                };
                readTo(place);
                studio->chapters = {{first, 1, true, {{1001, 11}, {1002, 12}}},
                    {second, 2, true, {{1003, 13}, {1004, 14}}}, {102, 3, true, {{1005, 21}}}};
                studio->Publish();
                read.pop_back();
                ASSERT_TRUE(Open());
                readTo(0);
                while (read.size() < 5 && Finish(device->game->OpenNext()))
                    readTo(0);
                EXPECT_THAT(read, ElementsAre(11, 12, 13, 14, 21));
                EXPECT_EQ(Earned().size(), 5);
                EXPECT_EQ(Spent().first, 2);
            }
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

TEST_F(RewrittenStoriesTest, WhatWasAPartOfAnOpenedChapterForAWhileBelongsToItsCup)
{
    const std::vector<Studio::Slide> first{{1001, 11}, {1002, 12}}, second{{1003, 21}, {1004, 22}};
    Begin({{101, 1, true, first}, {102, 2, true, second}});
    ASSERT_TRUE(Open());
    const auto apart = studio->chapters;
    studio->chapters = {{101, 1, true, {first[0], first[1], second[0], second[1]}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    studio->chapters = apart;
    studio->Publish();
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    EXPECT_EQ(Slide(), 21);
    EXPECT_EQ(Spent().first, 1);
}

// The third chapter is a part of the fourth by now.
TEST_F(RewrittenStoriesTest, WhatWasOnlyInsertedBeforeTheReaderIsntTakenForTheNextChapter)
{
    Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}}}, {103, 3, true, {{1003, 31}}},
        {104, 4, true, {{1004, 41}}}});
    ASSERT_TRUE(Open());
    ASSERT_FALSE(Read());
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    ASSERT_FALSE(Read());
    studio->chapters = {{101, 1, true, {{1001, 11}}}, {105, 2, true, {{1005, 51}}}, {102, 3, true, {{1002, 21}}},
        {104, 4, true, {{1003, 31}, {1004, 41}}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 31);
}

// The first is withdrawn, and the second has another id, or its slides have moved on behind a new one.
TEST_F(RewrittenStoriesTest, WhatFollowedIsNoCopyOfAFinishedChapterThatIsGone)
{
    const std::vector<Studio::Slide> second{{1002, 21}, {1003, 22}};
    const std::vector<Studio::Chapter> renamed{{103, 1, true, second}},
        moved{{102, 1, true, {{1004, 31}}}, {103, 2, true, second}};
    for (const auto& [now, slide] : {std::pair(renamed, 21), {moved, 31}}) {
        SCOPED_TRACE(slide);
        Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, second}});
        ASSERT_TRUE(Open());
        ASSERT_FALSE(Read());
        studio->chapters = now;
        studio->Publish();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), slide);
    }
}

// The second has been read when it is withdrawn, and the third is joined to the first.
TEST_F(RewrittenStoriesTest, NorIsANewChapterBehindThat)
{
    Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}}}, {103, 3, true, {{1003, 31}}}});
    ASSERT_TRUE(Open());
    ASSERT_FALSE(Read());
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    ASSERT_FALSE(Read());
    studio->chapters = {{101, 1, true, {{1001, 11}, {1003, 31}}}, {104, 2, true, {{1004, 41}}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 41);
}

TEST_F(RewrittenStoriesTest, WhoHasFinishedAChapterDoesntReadItsLastSlideAgainWhenThatIsRewritten)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {102, 2, true, {{1003, 21}}}});
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    studio->chapters[0].slides.back().id = 13;
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 21);
}

// The reader has finished the second chapter, and the studio writes it anew.
TEST_F(RewrittenStoriesTest, AFinishedChapterIsReadBeforeTheNextWhenMoreStandsThereNow)
{
    const std::vector<Studio::Slide> page{{1002, 21}}, more{{1012, 31}, {1013, 32}};
    const std::vector<Studio::Slide> circle{{.point = 1002, .id = 21, .answers = 1, .detour = 29}, {1003, 22}};
    const Studio::Chapter next{103, 3, true, {{1004, 41}}};
    const struct
    {
        const char* what;
        std::vector<Studio::Slide> before;
        std::vector<Studio::Chapter> now;
        std::vector<int> read;
    } cases[] = {
        {"a page that announced it", page, {{102, 2, true, more}, next}, {31, 32, 41}},
        {"while nothing follows", page, {{102, 2, true, more}}, {31, 32}},
        {"the page still ends it", page, {{102, 2, true, {more[0], more[1], page[0]}}, next}, {31, 32, 21, 41}},
        {"the page announces the next one now", page, {{102, 2, true, more}, {103, 3, true, page}}, {31, 32}},
        {"all of a longer one", {{1002, 21}, {1003, 22}}, {{102, 2, true, {more[0], more[1], {1014, 33}}}, next},
            {31, 32, 33, 41}},
        {"as much as it had", {{1002, 21}, {1003, 22}}, {{102, 2, true, more}, next}, {41}},
        {"it is closed", page, {{102, 2, false, more}, next}, {41}},
        {"behind a question that leads back", circle, {{102, 2, true, {circle[0], more[0], more[1]}}, next},
            {21, 31, 32, 41}},
    };
    for (const auto& [what, before, now, read] : cases) {
        SCOPED_TRACE(what);
        const Studio::Chapter first{101, 1, true, {{1001, 11}}};
        Begin({first, {102, 2, true, before}});
        ASSERT_TRUE(Open());
        ASSERT_FALSE(Read());
        ASSERT_TRUE(Finish(device->game->OpenNext()));
        for (int answer = 1; Read(answer); answer = 0) {
        }
        const auto had = Earned();
        studio->chapters = now;
        studio->chapters.insert(studio->chapters.begin(), first);
        studio->Publish();
        TakeOtherDevice();
        std::vector<int> slides;
        Points earned;
        while (
            Open() && !Get<ISlotsService>().IsChapterDone({Studio::Story, 1}, device->game->Story().currentChapterId))
            do {
                slides.push_back(Slide());
                earned = Earned();
            } while (Read());
        EXPECT_EQ(slides, read);
        EXPECT_EQ(Spent().first, read.back() == 41 ? 3 : 2) << "it has been paid";
        EXPECT_THAT(earned, IsSupersetOf(had));
    }
}

TEST_F(RewrittenStoriesTest, WhatFollowsIsntSkippedWhenItIsWrittenAnewAndComesEarlier)
{
    Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}}}, {103, 3, true, {{1003, 31}}}});
    ASSERT_TRUE(Open());
    ASSERT_FALSE(Read());
    studio->chapters = {{102, 1, true, {{1004, 41}}}, {101, 2, true, {{1001, 11}}}, {103, 3, true, {{1003, 31}}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 41);
}

// The first has been read when the last is put before it, together with a new one.
TEST_F(RewrittenStoriesTest, WhatIsStillToBeReadIsntSkippedWhereItComesEarlierByNow)
{
    for (const bool areNumbersShared : {false, true}) {
        SCOPED_TRACE(areNumbersShared);
        Begin({{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}}}, {103, 3, true, {{1003, 31}}}},
            areNumbersShared);
        ASSERT_TRUE(Open());
        ASSERT_FALSE(Read());
        studio->chapters = {{104, 1, true, {{1004, 41}}}, {103, 2, true, {{1003, 31}}}, {101, 3, true, {{1001, 11}}},
            {102, 4, true, {{1002, 21}}}};
        studio->Publish();
        std::vector<int> read;
        for (int i = 0; i < 2; ++i) {
            ASSERT_TRUE(Open());
            read.push_back(device->game->Story().currentChapter->ContentId());
            ASSERT_FALSE(Read());
        }
        EXPECT_THAT(read, ElementsAre(103, 102));
    }
}

TEST_F(RewrittenStoriesTest, NorIsWhatBelongsToAnOldCup)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}}}, {103, 2, true, {{1003, 31}}}});
    ASSERT_TRUE(Open());
    studio->chapters = {{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 12}}}, {103, 3, true, {{1003, 31}}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    ASSERT_FALSE(Read());
    studio->chapters = {{102, 1, true, {{1002, 12}}}, {101, 2, true, {{1001, 11}}}, {103, 3, true, {{1003, 31}}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 12);
}

// They stood behind it when it was split off, and it got the id of a chapter that they hadn't read then.
TEST_F(RewrittenStoriesTest, WhatWasReadInTheMiddleOfAChapterIsntReadAgain)
{
    Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {1003, 13}}}, {102, 2, true, {{1004, 21}}}});
    ASSERT_TRUE(Open());
    ReadTo(13);
    studio->chapters = {
        {102, 1, true, {{1001, 11}, {1002, 12}}}, {101, 2, true, {{1003, 13}}}, {103, 3, true, {{1004, 21}}}};
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 13);
    ASSERT_FALSE(Read());
    ASSERT_TRUE(Finish(device->game->OpenNext()));
    EXPECT_EQ(Slide(), 21);
}

// Each has 110 KB of them.
TEST_F(RewrittenStoriesTest, WhoseLastSlideIsGoneNeedsTheSlidesOfNearChaptersOnly)
{
    std::vector<Studio::Chapter> chapters;
    for (int order = 1; order <= 6; ++order)
        chapters.push_back({100 + order, order, true, {{1000 + order, 10 * order}, {1010 + order, 10 * order + 1}}});
    Begin(chapters);
    ASSERT_TRUE(Open());
    while (Read()) {
    }
    studio->chapters[0].slides.pop_back();
    studio->Publish();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Slide(), 20);
    EXPECT_EQ(server->CountRequests("Slides/106"), 0);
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

TEST_F(RewrittenStoriesTest, WhatMovesFromAFinishedChapterIntoTheNextOneBringsNothingAgain)
{
    for (const bool isOtherDevice : {false, true}) {
        SCOPED_TRACE(isOtherDevice);
        Begin({{101, 1, true, {{1001, 11}, {1002, 12}, {.point = 1003, .id = 13, .answers = 1}, {1004, 14}}},
            {102, 2, true, {{1005, 21}, {1006, 22}}}});
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        auto &first = studio->chapters[0].slides, &second = studio->chapters[1].slides;
        second.insert(second.begin(), first.begin() + 1, first.begin() + 3);
        first.erase(first.begin() + 1, first.begin() + 3);
        studio->Publish();
        if (isOtherDevice)
            TakeOtherDevice();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), 12);
        while (Read()) {
        }
        EXPECT_EQ(Earned(), (Points{{1001, 1}, {1002, 1}, {1003, 1}, {1004, 1}, {1005, 1}, {1006, 1}}));
    }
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

// The second one of four, in which its reader stands on slide 24, and has paid for an answer.
TEST_F(RewrittenStoriesTest, AChapterThatIsTakenOutAndPutBackIsReadOnWhereItWasLeft)
{
    const struct
    {
        const char* what;
        int readTo; // meanwhile; 0: they have only opened what follows
        std::vector<int> read;
        int lost = 0; // it comes back without that slide
        bool isElsewhere = false;
    } cases[] = {
        {"only the next title card was seen", 0, {24, 25, 31, 32, 41, 42}},
        {"so it was, on another device", 0, {24, 25, 31, 32, 41, 42}, 0, true},
        {"the next one is being read", 32, {32, 24, 25, 41, 42}},
        {"so is the one behind it", 42, {42, 24, 25}, 0, true},
        {"it comes back without the slide", 0, {21, 22, 23, 25, 31, 32, 41, 42}, 24},
        {"so it does after the next one", 32, {32, 21, 22, 23, 25, 41, 42}, 24},
    };
    for (const auto& [what, readTo, read, lost, isElsewhere] : cases) {
        SCOPED_TRACE(what);
        auto chapters = TwoChapters();
        chapters.push_back({103, 3, true, {{1011, 31}, {1012, 32}}});
        chapters.push_back({104, 4, true, {{1013, 41}, {1014, 42}}});
        Begin(chapters);
        ASSERT_TRUE(Open());
        while (Read()) {
        }
        ASSERT_TRUE(Finish(device->game->OpenNext()));
        ReadTo(22);
        ASSERT_TRUE(Read(1));
        ReadTo(24);
        studio->chapters.erase(studio->chapters.begin() + 1);
        studio->Publish();
        ASSERT_TRUE(Open());
        EXPECT_EQ(Slide(), 31);
        EXPECT_EQ(Earned(), AtBeginning);
        while (readTo != 0 && Slide() != readTo)
            if (!Read())
                ASSERT_TRUE(Finish(device->game->OpenNext()));
        const int cups = Spent().first;
        studio->chapters = chapters;
        std::erase_if(studio->chapters[1].slides, [lost = lost](const auto& slide) { return slide.id == lost; });
        studio->Publish();
        if (isElsewhere)
            TakeOtherDevice();
        ASSERT_TRUE(Open());
        std::vector<int> slides;
        do
            do
                slides.push_back(Slide());
            while (Read(1));
        while (Finish(device->game->OpenNext()));
        EXPECT_EQ(slides, read);
        EXPECT_EQ(Spent(), std::pair(cups + (readTo != 42), Studio::Price)) << "only the last one is still to be paid";
        auto all = At24;
        all.insert({{1006, 1}, {1007, 1}, {1011, 1}, {1012, 1}, {1013, 1}, {1014, 1}});
        if (lost != 0)
            all.erase(1006);
        EXPECT_EQ(Earned(), all);
    }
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
    Get<INewChapters>().LoadForNewChapter({Studio::Story, 1}); // as when the last of a chapter's files come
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
