#pragma once

#include "platform/Log.h"

#include <vector>

// What lists from outside may bring to the screen. Whoever shows one makes something of each of its entries, mostly
// within one frame, and a few kilobytes have room for thousands. These limits are far above what anybody writes.
namespace Code::ScreenBudget {

constexpr size_t Stories = 1000;         // of the catalogue
constexpr size_t Outfits = 5000;         // of all stories
constexpr size_t Letters = 500;          // of a mailbox, all of which lie on one page
constexpr size_t SideBySide = 50;        // posters, a story's meters, its tags
constexpr qsizetype Mailbox = 4'000'000; // the characters of all letters together

// Of a longer list only the first are taken, and the log tells of it.
template <class T>
void KeepFirst(std::vector<T>& list, size_t most, const QString& what, Log::Where where = Log::Where::current())
{
    if (list.size() <= most)
        return;
    Log::Error(QString("There are %1 %2, and only the first %3 are taken").arg(list.size()).arg(what).arg(most), where);
    list.erase(list.begin() + ptrdiff_t(most), list.end());
}

} // namespace Code::ScreenBudget
