#pragma once

#include "platform/ContentBudget.h"
#include "platform/Json.h"

#include <atomic>

namespace Code::Json {

// What may still be made of several documents together, in bytes. From any thread.
using Room = std::atomic<qint64>;

// As long as one lives, what is read on its thread takes from that room, too.
class TakingRoom
{
public:
    explicit TakingRoom(Room& room);
    ~TakingRoom();
    TakingRoom(const TakingRoom&) = delete;

private:
    Room* const _outer;
};

// A table with content, of which the game makes more than its records.
template <class T>
std::optional<T> ReadTable(QByteArrayView bytes, Room& room)
{
    const TakingRoom taking(room);
    auto table = Read<T>(bytes);
    if constexpr (Details::List<T>)
        if (table && (room -= qint64(table->size()) * ContentBudget::Record) < 0)
            throw JsonError("there are too many records");
    return table;
}

// A list of which each item counts by itself: what doesn't fit is left out.
template <class T>
struct Fitting
{
    std::vector<T> Items{};
    int Misfits = 0;
    QString Why{}; // of the first
};
template <class T>
Fitting<T> ReadFitting(QByteArrayView bytes)
{
    const Details::Document document(bytes);
    if (document.IsNull())
        throw JsonError("null");
    Fitting<T> fitting;
    for (const auto item : Details::ReadArray(document.Root()))
        try {
            if (T read{}; !item.is_null())
                Details::Read(item, read), fitting.Items.push_back(std::move(read));
        } catch (const JsonError& error) {
            if (++fitting.Misfits == 1)
                fitting.Why = error.what();
        }
    return fitting;
}

} // namespace Code::Json
