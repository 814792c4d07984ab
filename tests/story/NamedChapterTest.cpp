/*
 * What a button promised is held against a story that changes before the tap. Each case runs
 * unpaid and paid: the first chapter is read, the next one is named by NameNext(), the studio
 * publishes a change, and Tap() tries to load what was named. A tap that opens nothing must cost
 * nothing, after which the chapter is named afresh. In the end two cups are spent in total, one
 * for each chapter opened.
 */
#include "story/gameplay/IGameplayService.h"
#include "story/model/ChapterContents.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/story/RewrittenStories.h"

using namespace Code;

namespace {

constexpr StorySlot Slot{Studio::Story, 1};

struct NamedChapterTest : RewrittenStoriesTest
{
    // As the button of the story's page tells it.
    ToLoad NameNext()
    {
        // Looking ahead has to finish before the place is asked for, since the name and the price
        // are both read from that place. A chapter already begun costs nothing, any other one a
        // cup.
        Finish(Get<ChapterContents>().LookAhead(Slot, {}));
        const auto place = Get<ChaptersModelsStorage>().FindPlace(Slot);
        return {.Costs = place.IsBegun ? ToLoad::Price::Nothing : ToLoad::Price::Cup, .Chapter = place.Next};
    }
    bool Tap(ToLoad named)
    {
        // The slot is prepared and the story initialised before the load, as LoadStory() takes
        // just the named chapter and its price. A cancelled load counts as a tap that opened
        // nothing.
        auto& gameplay = Get<IGameplayService>();
        Finish(Get<ISlotsService>().PrepareSlot(Slot));
        Finish(gameplay.InitStory(Get<StoriesModelsStorage>().GetStoryModelById(Studio::Story), Slot));
        try {
            return Finish(gameplay.LoadStory(named));
        } catch (const Cancelled&) {
            return false;
        }
    }
};

} // namespace

// The second of three chapters is named, and has had its cup already or not, when the studio changes the story.
TEST_F(NamedChapterTest, ACupOpensTheChapterThatWasNamedOrNone)
{
    using Chapters = std::vector<Studio::Chapter>;
    const auto add = [](Chapters& chapters, Studio::Chapter chapter) {
        // Makes room for the new order: the comparison adds 1 where it holds. Putting order 2 into
        // 1, 2, 3 gives 1, 3, 4 and the new 2.
        for (auto& one : chapters)
            one.order += one.order >= chapter.order;
        // It goes to the end of the vector whatever its order is, so index 1 is still the named
        // chapter for the cases that go on to change it.
        chapters.push_back(std::move(chapter));
    };
    // With one put before it, chapter 102 moves to order 3 and the new 150 takes order 2. The
    // first tap still names 102 and opens nothing, the second opens 150, and the reader sees 51,
    // 21, 22, 31.
    const struct
    {
        const char* what;
        std::function<void(Chapters&)> change;
        int taps; // the first opens nothing where another one comes next
        std::vector<int> read;
    } cases[] = {
        {"another one is put before it", [&](auto& chapters) { add(chapters, {150, 2, true, {{1050, 51}}}); }, 2,
            {51, 21, 22, 31}},
        {"it comes behind the next one", [](auto& chapters) { std::swap(chapters[1].order, chapters[2].order); }, 2,
            {31, 21, 22}},
        {"it comes before the one that was read",
            [](auto& chapters) { std::swap(chapters[0].order, chapters[1].order); }, 1, {21, 22, 31}},
        {"its second half is a chapter of its own",
            [&](auto& chapters) {
                add(chapters, {150, 3, true, {chapters[1].slides.back()}});
                chapters[1].slides.pop_back();
            },
            1, {21, 22, 31}},
        {"its first half is a chapter of its own",
            [&](auto& chapters) {
                // The first slide is copied into the new chapter before it is erased here. Both
                // halves are then read in their old sequence, 21 and 22, though the named chapter
                // is no longer the next one.
                add(chapters, {150, 2, true, {chapters[1].slides.front()}});
                chapters[1].slides.erase(chapters[1].slides.begin());
            },
            2, {21, 22, 31}},
        {"it has another number", [](auto& chapters) { chapters[1].order = 7, chapters[2].order = 8; }, 1,
            {21, 22, 31}},
        {"it has another id", [](auto& chapters) { chapters[1].id = 999; }, 1, {21, 22, 31}},
        {"it is gone, and the next one has its number",
            [](auto& chapters) { chapters.erase(chapters.begin() + 1), chapters[1].order = 2; }, 2, {31}},
        {"it is gone, and a new one has its number", [](auto& chapters) { chapters[1] = {150, 2, true, {{1050, 51}}}; },
            2, {51, 31}},
        {"it is closed, and a new one has its number",
            [](auto& chapters) {
                // Both chapters now have order 2, and the closed one must be passed over.
                chapters[1].isOpen = false;
                chapters.push_back({150, 2, true, {{1050, 51}}});
            },
            2, {51, 31}},
    };
    for (const auto& [what, change, taps, read] : cases)
        for (const bool isPaid : {false, true}) {
            SCOPED_TRACE(what + std::string(isPaid ? ", paid" : ""));
            Begin(
                {{101, 1, true, {{1001, 11}}}, {102, 2, true, {{1002, 21}, {1003, 22}}}, {103, 3, true, {{1004, 31}}}});
            ASSERT_TRUE(Open());
            // The first chapter has a single slide, so reading on ends it.
            ASSERT_FALSE(Read());
            if (isPaid)
                ASSERT_TRUE(Open());
            Pass(5s);
            // Named before the change and tapped after it, which is the whole point of the test.
            auto named = NameNext();
            change(studio->chapters);
            studio->Publish();
            int tapped = 1;
            // Three taps at most, so that a chapter that can't be opened fails the test instead of
            // looping for ever.
            for (; !Tap(named) && tapped < 3; ++tapped) {
                EXPECT_EQ(Spent().first, 1);
                named = NameNext();
            }
            // Whoever has paid gets in with the first tap in all cases, even where the named
            // chapter is gone.
            EXPECT_EQ(tapped, isPaid ? 1 : taps);
            EXPECT_EQ(Spent().first, 2);
            if (isPaid)
                continue;
            std::vector<int> slides;
            ASSERT_TRUE(Open());
            // The inner loop reads a chapter to its end, the outer one opens the next until there
            // is none, which gives the slides in the order in which a reader meets them.
            do {
                do
                    slides.push_back(Slide());
                while (Read());
            } while (Finish(device->game->OpenNext()));
            EXPECT_EQ(slides, read);
        }
}
