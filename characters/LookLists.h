/*
 * Searches lists of look items of different kinds with one set of functions. IdOf and IsMarkedMain
 * settle the differing field names at compile time, and the finders rest on FindFirst, which goes
 * through the list from the front and gives null when nothing fits. The lists must not hold null
 * pointers, as items are dereferenced unchecked.
 */
#pragma once

#include "story/model/Models.h"

#include <algorithm>

namespace Code {

// Each kind of look item calls its id and its mark "worn by default" by names of its own.

int IdOf(const auto& item)
{
    if constexpr (requires { item.Id; })
        return item.Id;
    else
        return item.id;
}

bool IsMarkedMain(const auto& item)
{
    if constexpr (requires { item.IsMain; })
        return item.IsMain;
    else if constexpr (requires { item.Main; })
        return item.Main;
    else
        return item.main;
}

// Gives a reference into models, or to a shared empty list when there are none. Keep models alive
// while the result is in use, and don't pass a temporary.
template <class T>
const std::vector<Shared<T>>& ListOf(const Models<T>& models)
{
    static const std::vector<Shared<T>> none;
    return models ? *models : none;
}

template <class T>
Shared<T> FindFirst(const std::vector<Shared<T>>& items, const auto& isWanted)
{
    const auto found = std::ranges::find_if(items, [&](const auto& item) { return isWanted(*item); });
    return found == items.end() ? nullptr : *found;
}

template <class T>
Shared<T> FindById(const std::vector<Shared<T>>& items, int id)
{
    return FindFirst(items, [id](const T& item) { return IdOf(item) == id; });
}

template <class T>
Shared<T> FindMain(const std::vector<Shared<T>>& items)
{
    return FindFirst(items, IsMarkedMain<T>);
}

template <class T>
Shared<T> FindMainOrFirst(const std::vector<Shared<T>>& items)
{
    const auto main = FindMain(items);
    // Null just for an empty list; otherwise the marked item or, with none marked, the first.
    return main || items.empty() ? main : items.front();
}

// In the order of the ids.
template <class T>
std::vector<Shared<T>> FindAll(const std::vector<Shared<T>>& items, const std::vector<int>& ids)
{
    // Unknown ids are skipped and repeated ones repeat: for 3, 9, 3 with no item 9, item 3 comes
    // twice.
    std::vector<Shared<T>> found;
    for (const int id : ids)
        if (auto item = FindById(items, id))
            found.push_back(std::move(item));
    return found;
}

// An id of 0 means that nothing is saved. A saved id that is no longer in the list also falls back
// to the main item, which may be null.
template <class T>
Shared<T> FindWorn(const std::vector<Shared<T>>& items, int savedId)
{
    auto saved = savedId == 0 ? nullptr : FindById(items, savedId);
    return saved ? saved : FindMain(items);
}

} // namespace Code
