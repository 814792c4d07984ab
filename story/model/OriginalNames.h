/*
 * Fills the blank names of a translated table from the Russian one, matching records by id, and
 * within the same story where the table is split by story. WithAllNames loads the translation
 * first, and AreNeeded decides whether a second request is worth making. Take then works on a
 * copy, as the loaded table is shared and must stay unchanged.
 */
#pragma once

#include "platform/Json.h"
#include "story/model/Models.h"
#include "story/model/OrNothing.h"

#include <functional>

namespace Code {

namespace OriginalNames {

// False for a record that isn't enabled, even if its name is blank: it neither causes the request
// nor gets a name from Take.
template <class T>
bool HasNone(const T& record)
{
    if constexpr (requires { record.enabled; })
        if (!record.enabled) // nobody sees it yet
            return false;
    return record.name.trimmed().isEmpty();
}

template <class T>
bool AreNeeded(const std::vector<T>& records)
{
    return std::ranges::any_of(records, HasNone<T>);
}
template <class T>
bool AreNeeded(const OrderedMap<int, std::vector<T>>& stories)
{
    return std::ranges::any_of(stories, [](const auto& story) { return AreNeeded(story.second); });
}

// A record whose id the original lacks stays without a name.
template <class T>
void Take(std::vector<T>& records, const std::vector<T>& originals)
{
    for (auto& record : records)
        if (const auto original = std::ranges::find(originals, record.id, &T::id);
            HasNone(record) && original != originals.end())
            record.name = original->name;
}
template <class T>
void Take(OrderedMap<int, std::vector<T>>& stories, const OrderedMap<int, std::vector<T>>& originals)
{
    for (auto story = stories.begin(); story != stories.end(); ++story)
        if (const auto original = originals.find(story.key()); original != originals.end())
            Take(story.value(), original->second);
}

} // namespace OriginalNames

// What a translated table leaves without a name is called as in the original, which is only asked for then. `get` is
// told the language.
template <class Table>
Task<Shared<Table>> WithAllNames(QString locale, std::function<Task<Shared<Table>>(const QString& locale)> get)
{
    const auto records = co_await get(locale);
    if (!records || locale == "ru" || !OriginalNames::AreNeeded(*records))
        co_return records;
    // A failed request only leaves the gaps, while cancelling still gets through OrNothing.
    const auto originals = co_await OrNothing(get("ru"));
    if (!originals)
        co_return records;
    const auto complete = std::make_shared<Table>(*records);
    OriginalNames::Take(*complete, *originals);
    co_return complete;
}

} // namespace Code
