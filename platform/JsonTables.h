#pragma once

#include "platform/ContentBudget.h"
#include "platform/Json.h"
#include "platform/Log.h"

#include <atomic>

namespace Code::Json {

// How much memory the records of several documents may still take together, in bytes. From any thread.
using Room = std::atomic<qint64>;

// As long as one lives, all that is read on its thread counts in that room, too.
class TakingRoom
{
public:
    explicit TakingRoom(Room& room);
    ~TakingRoom();
    TakingRoom(const TakingRoom&) = delete;

private:
    Room* const _outer;
};

// As long as one lives, a list that is read on its thread fails as a whole when one of its items doesn't fit, even a
// Fitting one. The builder needs that: it publishes no list that lacks something.
class WholeLists
{
public:
    WholeLists();
    ~WholeLists();
    WholeLists(const WholeLists&) = delete;
};

// A list of which each item counts by itself: what doesn't fit is left out.
template <class T>
struct Fitting
{
    std::vector<T> Items{};
    int Misfits = 0;
    QString Why{}; // of the first ones, with the beginning of each
};

namespace Details {

// Returns how many items don't fit.
int ReadFittingItems(simdjson::dom::array items, void* list, void (*read)(Element item, void* list), QString& why);

template <class T>
Fitting<T> ReadFitting(Element json)
{
    Fitting<T> fitting;
    const auto read = [](Element item, void* items) {
        if (T record{}; !item.is_null())
            Read(item, record), static_cast<std::vector<T>*>(items)->push_back(std::move(record));
    };
    fitting.Misfits = ReadFittingItems(ReadArray(json), &fitting.Items, read, fitting.Why);
    return fitting;
}

} // namespace Details

template <class T>
Fitting<T> ReadFitting(QByteArrayView bytes)
{
    const Details::Document document(bytes);
    if (document.IsNull())
        throw JsonError("null");
    return Details::ReadFitting<T>(document.Root());
}

template <class T>
using TableReader = std::optional<T> (*)(QByteArrayView);

// Like ReadFitting, but only the log tells what was left out. A list of which nothing fits is an error.
template <class T>
std::optional<std::vector<T>> ReadWhatFits(QByteArrayView bytes)
{
    const Details::Document document(bytes);
    if (document.IsNull())
        return std::nullopt;
    auto list = Details::ReadFitting<T>(document.Root());
    if (list.Misfits > 0 && list.Items.empty())
        throw JsonError(list.Why.toStdString());
    if (list.Misfits > 0)
        Log::Error(QString("%1 of a list can't be read: %2").arg(list.Misfits).arg(list.Why));
    return std::move(list.Items);
}

// Reads a table of the content. Besides its records, what the game will make of them is counted in the room.
template <class T>
std::optional<T> ReadTable(QByteArrayView bytes, Room& room, TableReader<T> read = Read<T>)
{
    const TakingRoom taking(room);
    auto table = read(bytes);
    if constexpr (Details::List<T>)
        if (table && (room -= qint64(table->size()) * ContentBudget::Record) < 0)
            throw JsonError("there are too many records");
    return table;
}

} // namespace Code::Json
