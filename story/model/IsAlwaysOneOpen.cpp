#include "story/model/IsAlwaysOneOpen.h"

#include <algorithm>
#include <climits>
#include <set>

namespace Code {

namespace {

// How somebody's points must stand to a number, or to somebody else's.
struct Comparison
{
    int Who = 0, Other = 0;
    ConditionOperation Operation = ConditionOperation::None;
    int Points = 0;
};
using Comparisons = std::vector<Comparison>; // all must hold

// Nothing where more counts than points.
std::optional<Comparisons> ComparisonsOf(const ChildModel& way)
{
    using enum ConditionOperation;
    auto conditions = way.conditions; // they make the single one void
    if (conditions.empty() && way.condition)
        conditions.push_back(*way.condition);
    const auto isNone = [](const auto&... looks) { return (looks.empty() && ...); };
    Comparisons comparisons;
    for (const auto& one : conditions) {
        if (one.FavouriteId != 0 || !isNone(one.Costumes, one.HairStyles, one.Appearances, one.Accessories, one.Makeup))
            return std::nullopt;
        const auto unsaid = one.IsGreater ? GreaterThanOrEqualTo : LessThan;
        if (one.CharId != 0)
            comparisons.push_back({one.CharId, 0, one.Operation == None ? unsaid : one.Operation, one.Points});
    }
    for (const auto& one : way.twoRelationsConditions) {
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

// All points that can make a difference.
std::vector<int> PointsToTry(const std::vector<Comparisons>& ways, int people)
{
    std::set<int> points;
    for (const auto& way : ways)
        for (const auto& one : way)
            for (int near = -people; one.Other == 0 && near <= people; ++near)
                points.insert(int(std::clamp<qint64>(qint64(one.Points) + near, INT_MIN, INT_MAX)));
    if (points.empty())
        for (int any = 0; any < people; ++any)
            points.insert(any);
    return {points.begin(), points.end()};
}

// Slides that nobody would write count as uncertain before anybody's `patience` ends.
bool IsOneOpen(const std::vector<Comparisons>& ways, const People& people, int& patience)
{
    constexpr size_t mostPeople = 8;
    if (people.size() > mostPeople)
        return false;
    const std::vector who(people.begin(), people.end());
    const auto points = PointsToTry(ways, int(who.size()));
    std::vector<size_t> chosen(who.size());
    const auto pointsOf = [&](int one) { return points[chosen[std::ranges::find(who, one) - who.begin()]]; };
    const auto isOpen = [&](const Comparisons& way) {
        return --patience > 0 && std::ranges::all_of(way, [&](const Comparison& one) {
            return ConditionOperationUtils::Holds(
                one.Operation, pointsOf(one.Who), one.Other != 0 ? pointsOf(one.Other) : one.Points);
        });
    };
    for (;;) {
        if (std::ranges::none_of(ways, isOpen))
            return false;
        size_t next = 0;
        while (next < chosen.size() && ++chosen[next] == points.size())
            chosen[next++] = 0;
        if (next == chosen.size())
            return true;
    }
}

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

} // namespace

bool IsAlwaysOneOpen(const std::vector<ChildModel>& ways)
{
    return IsOneOpenOf(ways);
}

bool IsAlwaysOneOpen(const std::vector<ChoiceModel>& choices)
{
    return IsOneOpenOf(choices);
}

} // namespace Code
