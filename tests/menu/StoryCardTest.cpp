/*
 * Checks what a story card says and shows: how far the reader is, the line with season and
 * chapter, the chapter's name and the pictures. Build serves a small catalogue as JSON, fills the
 * stories and then their chapters, and has the factory make the card; the tests set the slots and
 * the settings before they call it. The sprites are replaced by a fake that counts loads and can
 * fail, be slow or announce a newer picture, so the last tests can tell when a picture is loaded,
 * shared and let go.
 */
#include "content/AsyncResourceLoaderService.h"
#include "content/StoryCardConfig.h"
#include "menu/cards/NovelStatusesService.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "tests/story/FakeContent.h"
#include "tests/ui/FakeSprites.h"

using namespace testing;

namespace Code {

// Story 5 has four chapters, of which the third isn't released; story 6 has none.
struct StoryCardTest : ContentTest
{
    // The url chooses the behaviour: "broken" fails, "late" takes a minute, "banner" gets a newer
    // version when corrected is finished. Others are left to the base.
    struct : FakeSprites
    {
        TaskSource<> corrected;
        int loaded = 0;
        Task<QImage> CreateSpriteFromUrlAsync(
            QString url, AssetsGroups group, std::stop_token stop, Progress progress, bool isWait, QSize shown) override
        {
            // Counted before anything can fail, so refused and unfinished loads are included.
            ++loaded;
            if (url == "broken")
                throw DownloadRefused("404");
            if (url == "late")
                co_await Delay(1min, stop);
            co_return co_await FakeSprites::CreateSpriteFromUrlAsync(url, group, stop, progress, isWait, shown);
        }
        Task<> UntilNewer(const QString& url) override
        {
            // After the correction the base is asked again; the finished task would otherwise
            // announce a newer picture at once, time after time.
            return url == "banner" && !corrected.IsDone() ? corrected.GetTask() : FakeSprites::UntilNewer(url);
        }
    } sprites;
    NovelStatusesService statuses;
    StoryCardDataFactory cards;

    StoryCardTest()
    {
        // Chapter ids and their numbers, matching the order in the JSON that Build serves.
        slotsService.numbers = {{51, 1}, {52, 2}, {54, 4}};
        statuses.Construct(chapters);
        cards.Construct(settings, localization, sprites, slotsService, chapters, statuses, menuBundles, stories);
    }
    std::shared_ptr<StoryCardData> Build(int story, int status = 2, const char* banner = "", const char* title = "")
    {
        Serve("Data/Stories?locale=ru", QString(R"([{"id": %1, "enabled": true, "status": %2, "name": "Фонарщица",
            "banner": "%3", "title_banner": "%4"}])")
                                            .arg(story)
                                            .arg(status)
                                            .arg(banner, title)
                                            .toUtf8());
        // Without "enabled", chapter 53 is hidden, so three of four chapters count unless
        // ShowHiddenChapters is set.
        Serve("Data/ChaptersAll/?locale=ru", R"({"5": [
            {"id": 51, "order": 1, "enabled": true, "season_id": 7, "order_in_season": 1, "name": "Бал"},
            {"id": 52, "order": 2, "enabled": true, "season_id": 7, "order_in_season": 2},
            {"id": 53, "order": 3}, {"id": 54, "order": 4, "enabled": true}]})");
        // Season 7 comes second, so 51 and 52 read as season 2. Chapters 53 and 54 name no season
        // and read as season 1.
        Serve("Data/SeasonsAll/?locale=ru", R"({"5": [{"id": 7, "order": 2}]})");
        // The stories have to come first, because the chapters are filled from their models.
        Wait(stories.FillStoriesModels(nullptr, {}, {}));
        Wait(chapters.FillChaptersModels(stories.StoriesModels(), {}));
        return Wait(cards.CreateStoryViewModel(stories.GetStoryModelById(story), true));
    }
};

TEST_F(StoryCardTest, TellsHowFarTheReaderIs)
{
    using enum StoryUserStatusEnum;
    struct Case
    {
        int saved;
        bool isDone;
        int story; // the catalogue's status: 0 announced, 2 goes on, 3 finished, 4 none
        bool showHidden;
        StoryUserStatusEnum status;
        const char* next;
    };
    // With 52 done, the next chapter 53 is hidden, so the card stays at 52 and the catalogue's
    // status decides between ReadExistFurther and ReadNoFurther; with hidden chapters shown it
    // moves on to 53, 3 of 4. For 54 the total is raised to the chapter's own number: 4 of 4,
    // though only three are enabled.
    const Case cases[] = {
        {0, false, 2, false, Progress, "Сезон 2, серия 1 (1 из 3)"},
        {51, true, 2, false, Progress, "Сезон 2, серия 2 (2 из 3)"},
        {52, false, 3, false, Progress, "Сезон 2, серия 2 (2 из 3)"},
        {52, true, 2, false, ReadExistFurther, "Сезон 2, серия 2 (2 из 3)"},
        {52, true, 3, false, ReadNoFurther, "Сезон 2, серия 2 (2 из 3)"},
        {52, true, 3, true, Progress, "Сезон 1, серия 3 (3 из 4)"},
        {54, true, 4, false, ReadExistFurther, "Сезон 1, серия 4 (4 из 4)"},
        {51, false, 0, false, Soon, "Сезон 2, серия 1 (1 из 3)"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(testing::Message() << one.saved << one.isDone << one.story << one.showHidden);
        // A saved chapter of 0 stands for a slot in which nothing was read.
        slotsService.chapters[5] = one.saved ? std::vector{one.saved} : std::vector<int>();
        slotsService.done = one.isDone ? std::set{one.saved} : std::set<int>();
        settings.ShowHiddenChapters = one.showHidden;
        const auto card = Build(5, one.story);
        EXPECT_EQ(card->StoryUserStatus, one.status);
        EXPECT_EQ(card->NextChapterSeasonAndChapterProgressText, one.next);
    }
    // Relies on what the last case has left behind: 51 begun and not done, hidden chapters off.
    EXPECT_EQ(Build(5)->SeasonAndChapterAllSlots.at(1), "Сезон 2, серия 1 (1 из 3)");
}

// The slot knows it as 99.
TEST_F(StoryCardTest, WhoseChapterIsGoneReadsOnFromItsNumberOrWaits)
{
    using enum StoryUserStatusEnum;
    struct Case
    {
        int number;
        bool isDone;
        StoryUserStatusEnum status;
        int content;
        const char* next;
    };
    // Number 2 begun leads to 52, which has that number, and number 1 done leads to the one after
    // it, 52 again. Number 3 belongs to the hidden 53, so the reader waits. Number 5 is beyond the
    // list: the content is that of the last chapter, 54, and the total grows to 5 of 5.
    for (const auto& [number, isDone, status, content, next] : {
             Case{2, false, Progress, 52, "Сезон 2, серия 2 (2 из 3)"},
             Case{1, true, Progress, 52, "Сезон 2, серия 2 (2 из 3)"},
             Case{2, true, ReadExistFurther, 52, "Сезон 2, серия 2 (2 из 3)"},
             Case{3, false, ReadExistFurther, 53, "Сезон 1, серия 3 (3 из 3)"},
             Case{5, false, ReadExistFurther, 54, "Сезон 1, серия 5 (5 из 5)"},
         })
    {
        SCOPED_TRACE(testing::Message() << number << isDone);
        slotsService.chapters[5] = {99};
        slotsService.numbers[99] = number;
        // The id that follows the lost chapter: number 1 gives 52, 2 gives 53, 3 gives 54, and
        // after 5 there is none.
        slotsService.following[99] = number < 4 ? 51 + number : 0;
        slotsService.done = isDone ? std::set{99} : std::set<int>();
        const auto card = Build(5);
        EXPECT_EQ(card->StoryUserStatus, status);
        EXPECT_EQ(card->NextChapter->ContentId(), content);
        EXPECT_EQ(card->NextChapterSeasonAndChapterProgressText, next);
        // Expected false in the second case only, where the lost chapter was done and 52 is really
        // new. In the others the reader goes on with, or waits at, what the slot already knows.
        EXPECT_EQ(slotsService.HasRegisteredChapter({5, 1}, card->NextChapter->id), !isDone || status != Progress)
            << "it costs no cup";
    }
}

TEST_F(StoryCardTest, AStoryWithoutChaptersIsAnnounced)
{
    // Build serves chapters for story 5 alone. The catalogue says 1 for this story, but without
    // chapters both the card and its model must say Soon.
    const auto card = Build(6, 1);
    EXPECT_EQ(card->StoryUserStatus, StoryUserStatusEnum::Soon);
    EXPECT_EQ(card->StoryModel->status, StoryStatusEnum::Soon);
    EXPECT_EQ(card->StoryName, "Фонарщица");
    EXPECT_EQ(card->ChaptersTotal, 0);
    EXPECT_EQ(card->NextChapterSeasonAndChapterProgressText, "");
    EXPECT_TRUE(card->SeasonAndChapterAllSlots.empty());
}

TEST_F(StoryCardTest, AChapterThatCameOutAfterTheCardHasItsNameToo)
{
    // A copy, so that each call below can give the story another card config without touching the
    // model in the storage.
    auto story = *Build(5)->StoryModel;
    settings.ContentDelivery = ContentDelivery::Bundles;
    const auto nameWith = [&](const ChapterName& name) {
        story.CardConfig =
            std::make_shared<StoryCardConfig>(StoryCardConfig{.LocalizedChapterNames = {{"ru", {name}}}});
        return Wait(cards.CreateStoryViewModel(std::make_shared<StoryModel>(story), true))->NextChapterNameText;
    };
    EXPECT_EQ(nameWith({51, "Маскарад"}), "Маскарад");
    // The config names only chapter 50, so the name of 51 still comes from the chapter list.
    EXPECT_EQ(nameWith({50, "Пролог"}), "Бал");
}

TEST_F(StoryCardTest, PicturesMayFailOrComeLater)
{
    const auto card = Build(5, 2, "late", "broken");
    std::vector<std::shared_ptr<const QImage>> came;
    const auto keep = [&](const auto& image) { came.push_back(image); };
    auto banner = card->Banner->Show(keep);
    const auto title = card->BannerTitle->Show(keep);
    EXPECT_TRUE(card->Banner->IsAwaited());
    EXPECT_FALSE(card->BannerTitle->IsAwaited());
    // Lets go of the picture while it is loading and asks again at once. The count stays at 2, one
    // banner and one title: the running load is taken up, not repeated.
    banner = {};
    banner = card->Banner->Show(keep); // its row went for a moment
    EXPECT_EQ(sprites.loaded, 2);
    Wait(Delay(1min));
    // One call in all: the handle that was dropped gets none, and neither does the title that
    // failed.
    ASSERT_EQ(came.size(), 1);
    EXPECT_FALSE(came[0]->isNull());
}

TEST_F(StoryCardTest, APictureIsInMemoryOnlyWhileSomebodyNeedsIt)
{
    const auto card = Build(5, 2, "banner"), renewed = Wait(cards.Renew(card));
    // Building or renewing a card loads nothing; the first Show does.
    EXPECT_EQ(sprites.loaded, 0);
    std::shared_ptr<const QImage> kept, seen;
    const auto keep = [&](const auto& image) { kept = image; };
    std::optional first = card->Banner->Show(keep), second = renewed->Banner->Show(keep);
    Wait(Delay(1s));
    const auto third = card->Banner->Show([&](const auto& image) { seen = image; });
    EXPECT_EQ(seen, kept) << "at once, and once for all cards of the story";
    EXPECT_EQ(sprites.loaded, 1);

    // Two handles are left, one on each card. When the correction is announced, both get the same
    // new picture from a single further load.
    first.reset();
    sprites.corrected.Finish();
    Wait(Delay(1s));
    EXPECT_NE(seen, nullptr);
    EXPECT_EQ(seen, kept);
    EXPECT_EQ(sprites.loaded, 2) << "its writer has corrected it";

    // The handles still exist, but they don't keep the picture alive: once the receivers have
    // dropped it, it is gone, and the next Show has to load it again, as the count of 3 confirms.
    const std::weak_ptr<const QImage> inMemory = kept;
    kept = seen = nullptr; // drawn
    EXPECT_TRUE(inMemory.expired());
    first = card->Banner->Show(keep); // in another list
    Wait(Delay(1s));
    EXPECT_NE(kept, nullptr);
    EXPECT_EQ(sprites.loaded, 3);
}

} // namespace Code
