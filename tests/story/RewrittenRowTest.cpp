#include "tests/story/RewrittenStories.h"
#include "tests/support/Setting.h"

#include <random>
#include <ranges>

using namespace Code;
using namespace testing;

namespace {

// One row of slides, which the studio divides into chapters anew; several lives of it are read, on two devices. Each
// reads every slide once and in its order, pays each once and keeps points and clothes.
struct Row : RewrittenStoriesTest
{
    struct Life
    {
        int at = 0;          // slide that was on show last; 0: nothing begun
        bool isDone = false; // its chapter has ended there
        std::map<int, int> points;
        std::set<int> paid;
        int worn = 0;
    };
    std::mt19937 dice;
    std::ostringstream diary;
    std::map<int, Life> lives;
    int lastId = 2000, cups = 0;
    const bool canInsert = Setting("ROW_INSERT", 0), isStable = Setting("ROW_STABLE", 0),
               doSubscriptionsEnd = Setting("ROW_ENDS", 0);
    int Roll(int n) { return int(dice() % unsigned(n)); }

    std::vector<int> All() const
    {
        std::vector<int> all;
        for (const auto& c : studio->chapters)
            for (const auto& s : c.slides)
                all.push_back(s.id);
        return all;
    }
    int Behind(int id) const
    {
        const auto all = All();
        if (id == 0)
            return all.front();
        const auto at = std::ranges::find(all, id);
        return at == all.end() || std::next(at) == all.end() ? 0 : *std::next(at);
    }
    void Renumber()
    {
        int n = 0;
        for (auto& c : studio->chapters)
            c.order = ++n;
    }
    void Tell()
    {
        for (const auto& c : studio->chapters) {
            diary << "\n    " << c.order << ". " << c.id << (c.isOpen ? ":" : " closed:");
            for (const auto& s : c.slides)
                diary << ' ' << s.id;
        }
    }
    void Rewrite()
    {
        auto& cs = studio->chapters;
        const size_t n = size_t(Roll(int(cs.size())));
        if (Roll(3) == 0 && cs[n].slides.size() > 1) { // deletes a slide on which nobody stands
            const auto at = cs[n].slides.begin() + Roll(int(cs[n].slides.size()));
            const bool isStoodOn = std::ranges::any_of(lives, [&](const auto& one) { return one.second.at == at->id; });
            if (!isStoodOn) {
                diary << "\n  deletes " << at->id;
                cs[n].slides.erase(at);
                return;
            }
        }
        switch (Roll(canInsert ? 6 : 5)) {
        case 0:
        case 1: { // split
            if (cs[n].slides.size() < 2)
                return;
            const int at = 1 + Roll(int(cs[n].slides.size()) - 1);
            Studio::Chapter half{++lastId, 0, true, {cs[n].slides.begin() + at, cs[n].slides.end()}};
            cs[n].slides.resize(size_t(at));
            diary << "\n  splits " << cs[n].id << " at " << half.slides[0].id;
            if (!isStable && Roll(3) == 0)
                std::swap(half.id, cs[n].id);
            cs.insert(cs.begin() + long(n) + 1, half);
            break;
        }
        case 2:
        case 3: { // join
            if (n + 1 >= cs.size())
                return;
            diary << "\n  joins " << cs[n].id << " and " << cs[n + 1].id;
            std::ranges::copy(cs[n + 1].slides, std::back_inserter(cs[n].slides));
            const int kind = isStable ? 0 : Roll(3);
            if (kind == 1)
                cs[n].id = cs[n + 1].id;
            if (kind == 2)
                cs[n].id = ++lastId;
            cs.erase(cs.begin() + long(n) + 1);
            break;
        }
        case 4:
            if (Roll(2) == 0) {
                Studio::Chapter more{++lastId, 0, true, {}};
                for (int i = 1 + Roll(6); i > 0; --i) {
                    ++lastId;
                    more.slides.push_back({lastId, lastId});
                }
                diary << "\n  adds " << more.id;
                cs.push_back(more);
                break;
            }
            if (isStable)
                return;
            diary << "\n  renames " << cs[n].id;
            cs[n].id = ++lastId;
            break;
        case 5: {
            const int at = Roll(int(cs[n].slides.size()) + 1);
            const int id = ++lastId;
            diary << "\n  inserts " << id << " into " << cs[n].id;
            cs[n].slides.insert(cs[n].slides.begin() + at, {id, id});
        }
        }
        Renumber();
    }
    void Choose(int index)
    {
        Pass(5s);
        auto& saves = Get<ISlotsService>();
        Finish(device->game->FetchCatalogue());
        Finish(OrLogged(saves.LoadSlotsAsync(Studio::Story, SlotsLoadingMode::ClearCache)));
        const auto views = saves.GetSlotViewModels(Studio::Story);
        if (!views.contains(index) || views.at(index)->IsResting) {
            diary << " (slot " << index << " isn't open)";
            return;
        }
        Finish(OrLogged(saves.SelectSlotModelView({Studio::Story, index}, true)));
    }
    int Worn()
    {
        const auto worn = Get<ISlotsService>().GetSaveCostumes(device->game->Story().Slot(), false);
        return worn && worn->CurrentCostumeId != 11301 ? worn->CurrentCostumeId : 0;
    }
    int Active() { return Get<ISlotsService>().GetActiveSlot(Studio::Story).Index; }

    void ReadSome()
    {
        const int before = Active();
        const bool isOpen = Open();
        const int index = device->game->Story().SlotIndex;
        if (index != before)
            diary << " (was " << before << ")";
        auto& life = lives[index];
        const int paidNow = Spent().first - std::exchange(cups, Spent().first);
        const int next = life.isDone ? Behind(life.at) : life.at ? life.at : Behind(0);
        diary << "\n slot " << index << (life.isDone ? " behind " : " on ") << life.at << " opens "
              << (isOpen ? Slide() : 0) << ", pays " << paidNow << ':';
        const auto& story = device->game->Story();
        const bool isAgain =
            isOpen && Get<ISlotsService>().IsChapterDone({Studio::Story, index}, story.currentChapterId);
        if (next == 0) {
            ASSERT_TRUE(!isOpen || isAgain) << "nothing is left, but it reads " << Slide();
            ASSERT_EQ(paidNow, 0);
            return;
        }
        ASSERT_TRUE(isOpen && !isAgain) << "there is " << next << " to read";
        ASSERT_EQ(Slide(), next) << "another slide";
        CheckCup(life, paidNow);
        ASSERT_NO_FATAL_FAILURE(CheckPoints(life));
        ASSERT_EQ(Worn(), life.worn) << "wears something else";
        for (int steps = Roll(9);; --steps) {
            life.at = Slide();
            life.isDone = false;
            diary << ' ' << Slide();
            if (steps <= 0)
                break;
            const int left = Slide();
            const bool goesOn = Read(Roll(3));
            if (const int now = Worn(); now != life.worn) {
                diary << "(wears " << now << ")";
                life.worn = now;
            }
            life.points[left]++;
            if (!goesOn) {
                life.isDone = true;
                diary << " end";
                ASSERT_NO_FATAL_FAILURE(CheckPoints(life));
                if (Roll(2)) {
                    const bool isNext = Finish(device->game->OpenNext());
                    const int cost = Spent().first - std::exchange(cups, Spent().first);
                    diary << ", goes on " << isNext << ", pays " << cost << ':';
                    ASSERT_EQ(isNext, Behind(left) != 0);
                    if (!isNext)
                        break;
                    ASSERT_EQ(Slide(), Behind(left)) << "another slide after the end";
                    ASSERT_EQ(Worn(), life.worn) << "wears something else after the end";
                    CheckCup(life, cost);
                    continue;
                }
                break;
            }
            ASSERT_EQ(Slide(), Behind(left)) << "not the next one";
        }
        ASSERT_NO_FATAL_FAILURE(CheckPoints(life));
    }
    void CheckCup(Life& life, int cost)
    {
        const auto& slides = *device->game->Story().slides;
        const auto known = std::ranges::count_if(slides, [&](const auto& s) { return life.paid.contains(s->id); });
        if (cost) {
            EXPECT_EQ(cost, 1);
            EXPECT_LT(2 * known, std::ssize(slides)) << "paid already";
            if (life.paid.contains(Slide()))
                diary << " (a cup, though " << Slide() << " was paid)";
        }
        for (const auto& s : slides)
            life.paid.insert(s->id);
    }
    void CheckPoints(const Life& life)
    {
        std::map<int, int> own;
        for (const auto& [slide, times] : Earned())
            own[slide] = times;
        std::map<int, int> wanted;
        for (const auto& [slide, times] : life.points)
            wanted[slide] = times ? 1 : 0;
        ASSERT_EQ(own, wanted);
    }
    void Play(int seed, int rounds)
    {
        dice.seed(unsigned(seed));
        diary = {};
        lives.clear();
        cups = 0;
        lastId = 2000;
        int id = 1000;
        std::vector<Studio::Chapter> cs;
        for (int order = 1; order <= 5; ++order) {
            cs.push_back({++lastId, order, true, {}});
            for (int i = 2 + Roll(5); i > 0; --i) {
                ++id;
                cs.back().slides.push_back({id, id});
                if (Roll(4) == 0)
                    cs.back().slides.back().dresses = {11304, 11305, 11307};
            }
        }
        Begin(cs);
        server->Control("premium 5000");
        Tell();
        for (int round = 0; round < rounds; ++round) {
            diary << "\nround " << round;
            if (Roll(3) == 0) {
                diary << ", the other device";
                TakeOtherDevice();
            }
            if (Roll(2) == 0) {
                const int slot = 1 + Roll(2);
                diary << ", chooses " << slot;
                Choose(slot);
            }
            if (doSubscriptionsEnd && Roll(8) == 0) {
                const bool on = Roll(2);
                diary << (on ? ", subscribes" : ", the subscription ends");
                server->Control(on ? "premium 5000" : "premium 0");
                Choose(1 + Roll(2));
            }
            ASSERT_NO_FATAL_FAILURE(ReadSome());
            for (int i = Roll(4); i > 0; --i)
                Rewrite();
            studio->Publish();
            Tell();
        }
    }
};

} // namespace

// ROW_SEED is the first seed, ROW_PLAYS their number. ROW_INSERT=1 also adds slides, ROW_STABLE=1 keeps chapters' ids,
// ROW_ENDS=1 lets subscriptions begin and end.
TEST_F(Row, IsReadInItsOrderOnce)
{
    const int first = Setting("ROW_SEED", 1), plays = Setting("ROW_PLAYS", 3);
    for (int seed = first; seed < first + plays && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        EXPECT_NO_THROW(Play(seed, 14));
    }
    if (HasFailure())
        std::cerr << diary.str() << '\n';
}
