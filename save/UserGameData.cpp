/*
 * Combines two states of the player's global data and converts the story flags to and from JSON.
 * ForEachMap pairs the members of the same name and hands them to OverlayMap, which replaces
 * records, or to AddItems, whose overloads only add items and raise times. Merged uses both ideas:
 * changes are applied first, then the items of both sides are put back.
 */
#include "save/UserGameData.h"

#include "save/ApplyChanges.h"

#include <set>

namespace Code {

namespace {

// Goes down while the values are maps themselves, as with stories and characters, and replaces the
// record at the bottom whole, even by a null one. Keys that the changes don't name stay: {1: a, 2:
// b} with {2: c} becomes {1: a, 2: c}.
template <class T>
void OverlayMap(OrderedMap<int, T>& to, const OrderedMap<int, T>& changes)
{
    for (const auto& [key, value] : changes)
        if constexpr (requires { OverlayMap(to[key], value); })
            OverlayMap(to[key], value);
        else
            to[key] = value;
}

using Included = OrderedMap<int, std::vector<int>>; // by chapter

// An item counts as known under whichever chapter it stands, so it is never listed a second time
// under another. {1: [10]} with {2: [10, 11]} becomes {1: [10], 2: [11]}.
void AddItems(std::optional<Included>& to, const std::optional<Included>& others)
{
    if (!others)
        return;
    auto& chapters = to ? *to : to.emplace();
    std::set<int> known;
    for (const auto& [_, items] : chapters)
        known.insert(items.begin(), items.end());
    for (const auto& [chapter, items] : *others)
        for (const int item : items)
            if (known.insert(item).second)
                chapters[chapter].push_back(item);
}

void AddItems(std::optional<std::vector<int>>& to, const std::optional<std::vector<int>>& others)
{
    if (!others)
        return;
    auto& items = to ? *to : to.emplace();
    for (const int item : *others)
        if (std::ranges::find(items, item) == items.end())
            items.push_back(item);
}

// Where both sides have a record, only the lists of items grow, and the rest stays as it is in
// `to`. The requires tests pick the lists that this type of record has.
template <class Record>
void AddItems(std::optional<Record>& to, const std::optional<Record>& others)
{
    if (!others)
        return;
    if (!to) {
        to = others; // with what was worn last
        return;
    }
    if constexpr (requires { to->IncludedCostumes; })
        AddItems(to->IncludedCostumes, others->IncludedCostumes);
    if constexpr (requires { to->Included; })
        AddItems(to->Included, others->Included);
    if constexpr (requires { to->Purchased; })
        AddItems(to->Purchased, others->Purchased);
}

template <class T>
void AddItems(OrderedMap<int, T>& to, const OrderedMap<int, T>& others)
{
    for (const auto& [key, record] : others)
        AddItems(to[key], record);
}

// Preferred to the general map version because it isn't a template. Of the flags it adds nothing
// but the times, and stories without any are skipped so that no empty record arises.
void AddItems(RecordsByStory<StoryFlagsData>& to, const RecordsByStory<StoryFlagsData>& others)
{
    for (const auto& [story, flags] : others)
        if (flags && !flags->PlayedAt.empty()) {
            auto& own = to[story];
            if (!own)
                own.emplace();
            // A slot that is new on this side starts at 0, so the other's time wins. With 500 here
            // and 300 there it stays 500.
            for (const auto& [slot, time] : flags->PlayedAt)
                own->PlayedAt[slot] = std::max(own->PlayedAt[slot], time);
        }
}

// Calls `work` for each map of records, with the others' map of the same name.
void ForEachMap(UserGameData& data, const UserGameData& others, const auto& work)
{
    using namespace boost::describe;
    boost::mp11::mp_for_each<describe_members<UserGameData, mod_public>>([&](auto member) {
        // Members that `work` can't take are left out.
        if constexpr (requires { work(data.*member.pointer, others.*member.pointer); })
            work(data.*member.pointer, others.*member.pointer);
    });
}

} // namespace

void StoryFlagsData::FromJson(const Json::Value& json)
{
    ChoosesHintsEnabled = json["ChoosesHintsEnabled"].Bool(true);
    AreNumbersShared = json["AreNumbersShared"].Bool();
    // Cleared first, or entries from before would remain among those read.
    Restarts.clear();
    for (const auto& [slot, restarts] : json["Restarts"].Members())
        for (const auto& [number, time] : restarts.Members())
            Restarts[slot.toInt()][number.toInt()] = time.Int64();
    PlayedAt.clear();
    for (const auto& [slot, time] : json["PlayedAt"].Members())
        PlayedAt[slot.toInt()] = time.Int64();
}

Json::Value StoryFlagsData::ToJson() const
{
    auto json = Json::Value::Object({{"ChoosesHintsEnabled", ChoosesHintsEnabled}});
    if (AreNumbersShared)
        json.Set("AreNumbersShared", true);
    // The keys are created inside the loops, so empty maps leave no trace. Slot 2 given up from 5
    // on at time 1000 becomes "Restarts": {"2": {"5": 1000}}.
    for (const auto& [slot, restarts] : Restarts)
        for (const auto& [number, time] : restarts)
            json.Edit("Restarts").Edit(QString::number(slot)).Set(QString::number(number), time);
    for (const auto& [slot, time] : PlayedAt)
        json.Edit("PlayedAt").Set(QString::number(slot), time);
    return json;
}

void UserGameData::Overlay(const UserGameData& changes)
{
    ForEachMap(
        *this, changes, []<class T>(OrderedMap<int, T>& to, const OrderedMap<int, T>& from) { OverlayMap(to, from); });
}

void UserGameData::AddItemsOf(const UserGameData& others)
{
    ForEachMap(
        *this, others, []<class T>(OrderedMap<int, T>& to, const OrderedMap<int, T>& from) { AddItems(to, from); });
}

bool UserGameData::HasItemsOf(const UserGameData& others) const
{
    // Adds to a copy and looks for a difference, so that AddItemsOf alone decides what counts as
    // an item.
    auto all = *this;
    all.AddItemsOf(others);
    return all == *this;
}

// Nobody takes items away on purpose: those of both sides stay. So do the later times, also where an older game, which
// doesn't know them, has written the record.
UserGameData Merged(UserGameData theirs, const UserGameData& before, const UserGameData& ours)
{
    auto merged = theirs;
    ApplyChanges(merged, before, ours);
    // Applying the changes can replace lists of items, so both sides are added again: with 7 only
    // in theirs and 8 only in ours, the result has both.
    merged.AddItemsOf(theirs);
    merged.AddItemsOf(ours);
    // What is equipped comes from theirs, whatever ours has changed. It is moved out last, as
    // theirs is still read above.
    merged.chaptersEquippedItems = std::move(theirs.chaptersEquippedItems);
    return merged;
}

} // namespace Code
