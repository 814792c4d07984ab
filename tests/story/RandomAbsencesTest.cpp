/*
 * Plays random rounds against a small model of what the reader should get. The model keeps
 * chapters as places in `all`: FindNext predicts what has to open, Enter moves the bookkeeping
 * there, and Check and CheckPoints compare the game's chapter, slide, coffee and points with it.
 * Each round of Play opens and reads a little, then moves chapters in and out and publishes, so
 * the next prediction is made for the new list. FindNext has to run before Enter, which overwrites
 * the state that it judges by.
 */
#include "tests/story/RewrittenStories.h"
#include "tests/support/Setting.h"

#include <random>

using namespace Code;
using namespace testing;

namespace {

// The studio takes chapters out and puts them back, and changes nothing else. Whoever reads meanwhile, on two devices,
// reads each slide once, and pays for no chapter twice.
struct RandomAbsences : RewrittenStoriesTest, WithParamInterface<ContentDelivery>
{
    RandomAbsences() { delivery = GetParam(); }

    std::mt19937 dice;
    std::ostringstream diary;
    std::vector<Studio::Chapter> all;
    std::set<int> out, ahead, finished, paid; // chapters, by their places in `all`
    std::map<int, size_t> left;               // those that were gone while they were read: the slide to go on with
    int now = -1;                             // the chapter that is being read, or was read last
    size_t at = 0;                            // its slide
    int cups = 0;

    int Roll(int sides) { return int(dice() % unsigned(sides)); }

    void Publish()
    {
        // Rebuilt from `all` in its order, so a chapter that returns has its old id, number and
        // slides.
        studio->chapters.clear();
        for (int i = 0; i < int(all.size()); ++i)
            if (!out.contains(i))
                studio->chapters.push_back(all[size_t(i)]);
        studio->Publish();
    }
    // What is read next; -1: there is nothing.
    int FindNext() const
    {
        const bool isThere = now >= 0 && !out.contains(now), isDone = finished.contains(now);
        for (int i = 0; i < int(all.size()); ++i) {
            const bool isEarlier = i < now, isUnread = !isEarlier || left.contains(i) || ahead.contains(i);
            if (out.contains(i) || finished.contains(i) || !isUnread)
                continue;
            // An unfinished chapter that is still there goes before all others, with one
            // exception: while nothing of it has been read, an earlier one that was broken off
            // comes first. With now = 3 and left = {1: 2}, at = 0 gives 1, but at = 1 gives 3.
            if (isThere && !isDone && i != now && !(at == 0 && isEarlier && left.contains(i)))
                continue;
            return i;
        }
        return -1;
    }
    void Enter(int next)
    {
        // The old place is saved before `at` is overwritten, and the new one is taken before its
        // entry is erased below. Entering the same chapter again leaves `at` alone.
        if (next != now && now >= 0 && !finished.contains(now))
            left[now] = at;
        if (next != now)
            at = left.contains(next) ? left[next] : 0;
        now = next;
        left.erase(now);
        ahead.erase(now);
    }
    void Look()
    {
        // What was seen ahead stays owed to the reader. If 2 is there while 1 is read, then
        // vanishes while 3 is entered, it is still read when it returns. Had it been out at each
        // such look, FindNext would pass over it as an earlier chapter.
        for (int i = now + 1; i < int(all.size()); ++i)
            if (!out.contains(i) && !finished.contains(i) && !left.contains(i))
                ahead.insert(i);
    }
    void Check()
    {
        const auto& chapter = all[size_t(now)];
        ASSERT_EQ(device->game->Story().currentChapter->ContentId(), chapter.id) << "another chapter";
        ASSERT_EQ(Slide(), chapter.slides[at].id) << "another slide";
        const int cost = Spent().first - std::exchange(cups, Spent().first);
        // The insertion yields true only at the first visit, so the limit is one cup then and none
        // later.
        ASSERT_LE(cost, paid.insert(now).second) << "it was paid for";
        CheckPoints();
    }
    void CheckPoints()
    {
        Points points;
        for (int i = 0; i < int(all.size()); ++i) {
            const auto& slides = all[size_t(i)].slides;
            // A chapter that was broken off counts for nothing until it is entered again; then its
            // first `at` slides count once more.
            const size_t read = finished.contains(i) ? slides.size() : i == now ? at : 0;
            for (size_t k = 0; k < read; ++k)
                points[slides[k].point] = 1;
        }
        ASSERT_EQ(Earned(), points);
    }
    void Play(int seed)
    {
        dice.seed(unsigned(seed));
        diary = {};
        all.clear();
        for (auto* chapters : {&out, &ahead, &finished, &paid})
            chapters->clear();
        left.clear();
        now = -1, at = 0, cups = 0;
        for (int order = 1, id = 1000; order <= 6; ++order) {
            auto& chapter = all.emplace_back(Studio::Chapter{100 + order, order, true, {}});
            for (int i = 2 + Roll(3); i > 0; --i, ++id)
                chapter.slides.push_back({id, id});
        }
        Begin(all);
        for (int round = 0; round < 16; ++round) {
            if (Roll(3) == 0)
                TakeOtherDevice();
            const int next = FindNext();
            diary << "\nround " << round << ": " << (next < 0 ? 0 : all[size_t(next)].id);
            const bool isOpen = Open();
            if (next < 0) {
                ASSERT_TRUE(!isOpen || Get<ISlotsService>().IsChapterDone(
                                           {Studio::Story, 1}, device->game->Story().currentChapterId))
                    << "there is nothing to read";
            } else {
                ASSERT_TRUE(isOpen) << "there is something to read";
                Enter(next);
                ASSERT_NO_FATAL_FAILURE(Check());
                Look();
                for (int steps = Roll(6); steps > 0; --steps) {
                    diary << ' ' << Slide();
                    if (!Read()) {
                        finished.insert(now);
                        ASSERT_NO_FATAL_FAILURE(CheckPoints());
                        break;
                    }
                    ++at;
                    ASSERT_NO_FATAL_FAILURE(CheckPoints());
                }
            }
            for (int changes = Roll(4); changes > 0; --changes) {
                const int i = Roll(int(all.size()));
                // One that is out comes back, else it goes out, unless it is the last one left: of
                // six, at most five are out.
                if (!out.erase(i) && out.size() + 1 < all.size())
                    out.insert(i);
            }
            diary << "\n  out:";
            for (const int i : out)
                diary << ' ' << all[size_t(i)].id;
            Publish();
        }
    }
};

} // namespace

// ABSENCES_SEED is the first seed, ABSENCES_PLAYS their number.
TEST_P(RandomAbsences, CostNobodyASlideOrACup)
{
    const int first = Setting("ABSENCES_SEED", 1), plays = Setting("ABSENCES_PLAYS", 3);
    for (int seed = first; seed < first + plays && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        // An exception becomes a failure here, so the loop stops and the diary of that seed is
        // still printed.
        EXPECT_NO_THROW(Play(seed));
    }
    if (HasFailure())
        std::cerr << diary.str() << '\n';
}
INSTANTIATE_TEST_SUITE_P(From, RandomAbsences, BothDeliveries, NameOfDelivery);
