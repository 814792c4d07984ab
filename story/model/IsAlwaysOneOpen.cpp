/*
 * Finds out by trying point values whether a set of ways leaves some reader with none open, and
 * whether a single way can open at all. The conditions of both kinds of way are first brought into
 * one form, lists of Comparison. PossiblePoints then runs through combinations of points near the
 * thresholds. The work is limited by the number of people and of steps: what stays undecided
 * counts as not always open, but as possible to open.
 */
#include "story/model/IsAlwaysOneOpen.h"

#include <algorithm>
#include <climits>
#include <set>

namespace Code {

namespace {

// How somebody's points must stand to a number, or to somebody else's.
struct Comparison
{
    // Other is 0 when Who is measured against Points; otherwise Points isn't read.
    int Who = 0, Other = 0;
    ConditionOperation Operation = ConditionOperation::None;
    int Points = 0;
};
using Comparisons = std::vector<Comparison>; // all must hold

// Nothing for a way that depends on more than points, such as clothes.
std::optional<Comparisons> ComparisonsOf(const ChildModel& way)
{
    using enum ConditionOperation;
    auto conditions = way.conditions; // the list replaces the single condition
    if (conditions.empty() && way.condition)
        conditions.push_back(*way.condition);
    const auto isNone = [](const auto&... looks) { return (looks.empty() && ...); };
    Comparisons comparisons;
    for (const auto& one : conditions) {
        if (one.FavouriteId != 0 || !isNone(one.Costumes, one.HairStyles, one.Appearances, one.Accessories, one.Makeup))
            return std::nullopt;
        // Without an operation the flag decides. CharId 0 adds no comparison, so a way with only
        // such conditions gives an empty list, which is open to everyone.
        const auto unsaid = one.IsGreater ? GreaterThanOrEqualTo : LessThan;
        if (one.CharId != 0)
            comparisons.push_back({one.CharId, 0, one.Operation == None ? unsaid : one.Operation, one.Points});
    }
    for (const auto& one : way.twoRelationsConditions) {
        // Unlike above, both settings put Who ahead of Other; they differ only in whether a tie is
        // enough.
        const auto unsaid = one.IsGreater ? GreaterThanOrEqualTo : GreaterThan;
        comparisons.push_back({one.CharId, one.CharIdTwo, one.Operation == None ? unsaid : one.Operation});
    }
    return way.otherStoriesConditions.empty() ? std::optional(comparisons) : std::nullopt;
}

std::optional<Comparisons> ComparisonsOf(const ChoiceModel& choice)
{
    Comparisons comparisons;
    for (const auto& one : choice.conditions)
        comparisons.push_back({one.CharId, 0, one.Operation, one.Points.value_or(0)});
    for (const auto& one : choice.characterConditions)
        comparisons.push_back({one.CharId, one.CharIdTwo.value_or(0), one.Operation});
    return comparisons;
}

using People = std::set<int>;

People PeopleIn(const Comparisons& way)
{
    People people;
    for (const auto& one : way) {
        people.insert(one.Who);
        if (one.Other != 0)
            people.insert(one.Other);
    }
    return people;
}

// All numbers of points at which one of the ways could open or close.
std::vector<int> PointsToTry(const std::vector<Comparisons>& ways, int people)
{
    // A margin around each threshold is needed because people are also compared with each other:
    // two people and a threshold of 5 give 3 to 7, so both can be below 5 with one ahead (3 and
    // 4). The sums are made in 64 bits and clamped, as a threshold near INT_MAX would overflow.
    std::set<int> points;
    for (const auto& way : ways)
        for (const auto& one : way)
            for (int near = -people; one.Other == 0 && near <= people; ++near)
                points.insert(int(std::clamp<qint64>(qint64(one.Points) + near, INT_MIN, INT_MAX)));
    // Without thresholds only the order of the people counts: two people get 0 and 1, enough for a
    // tie and for either being ahead.
    if (points.empty())
        for (int any = 0; any < people; ++any)
            points.insert(any);
    return {points.begin(), points.end()};
}

constexpr size_t MostPeople = 8;

// Goes through all points that a reader can have with these people, as far as the ways tell them apart.
class PossiblePoints
{
public:
    PossiblePoints(const std::vector<Comparisons>& ways, const People& people)
        : _who(people.begin(), people.end()), _points(PointsToTry(ways, int(_who.size()))), _chosen(_who.size())
    {
    }
    bool Open(const Comparisons& way) const
    {
        return std::ranges::all_of(way, [&](const Comparison& one) {
            return ConditionOperationUtils::Holds(
                one.Operation, Of(one.Who), one.Other != 0 ? Of(one.Other) : one.Points);
        });
    }
    // Moves on to the next combination; false behind the last one.
    bool Next()
    {
        // Counts like an odometer, the first person fastest: with three points, 0 0, 1 0, 2 0, 0
        // 1. Without people it returns false at once, so the one empty combination is tried just
        // once.
        for (auto& chosen : _chosen) {
            if (++chosen < _points.size())
                return true;
            chosen = 0;
        }
        return false;
    }

private:
    // `one` must be among _who, or the index runs past the end of _chosen.
    int Of(int one) const { return _points[_chosen[std::ranges::find(_who, one) - _who.begin()]]; }

    // _points is built from the size of _who, so _who must stay declared first.
    const std::vector<int> _who, _points;
    std::vector<size_t> _chosen;
};

// `patience` limits the work: a slide with so many conditions that this takes too long counts as uncertain.
bool IsOneOpen(const std::vector<Comparisons>& ways, const People& people, int& patience)
{
    if (people.size() > MostPeople)
        return false;
    PossiblePoints points(ways, people);
    do
        if (std::ranges::none_of(ways, [&](const auto& way) { return --patience > 0 && points.Open(way); }))
            return false;
    while (points.Next());
    return true;
}

// Ways are tried together per set of people: for {1, 2} those about 1, about 2 and about both
// count. One set that leaves nobody out is enough, as further ways can't close the others. An
// empty list of ways gives false.
template <class T>
bool IsOneOpenOf(const std::vector<T>& ways)
{
    std::vector<std::pair<People, Comparisons>> all;
    for (const auto& way : ways)
        if (const auto comparisons = ComparisonsOf(way))
            all.emplace_back(PeopleIn(*comparisons), *comparisons);
    std::set<People> groups;
    for (const auto& [people, comparisons] : all)
        groups.insert(people);
    int patience = 200'000;
    return std::ranges::any_of(groups, [&](const People& group) {
        std::vector<Comparisons> theirs;
        for (size_t i = 0; patience > 0 && i < all.size(); ++i, --patience)
            if (std::ranges::includes(group, all[i].first))
                theirs.push_back(all[i].second);
        return patience > 0 && IsOneOpen(theirs, group, patience);
    });
}

template <class T>
bool IsEverOpenTo(const T& way)
{
    // A way that depends on more than points becomes an empty list here, which is open at the
    // first try.
    auto comparisons = ComparisonsOf(way).value_or(Comparisons());
    std::erase_if(comparisons, [](const Comparison& one) { return one.Operation == ConditionOperation::None; });
    const auto people = PeopleIn(comparisons);
    if (people.size() > MostPeople)
        return true;
    PossiblePoints points({comparisons}, people);
    for (int patience = 200'000; patience > 0; --patience) {
        if (points.Open(comparisons))
            return true;
        if (!points.Next())
            return false;
    }
    return true;
}

} // namespace

bool IsAlwaysOneOpen(const std::vector<ChildModel>& ways)
{
    return IsOneOpenOf(ways);
}

bool IsAlwaysOneOpen(const std::vector<ChoiceModel>& choices)
{
    return IsOneOpenOf(choices);
}

bool IsEverOpen(const ChildModel& way)
{
    return IsEverOpenTo(way);
}

bool IsEverOpen(const ChoiceModel& choice)
{
    return IsEverOpenTo(choice);
}

} // namespace Code
