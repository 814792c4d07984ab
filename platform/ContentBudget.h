#pragma once

#include "platform/MemoryBudget.h"

#include <QByteArrayView>

// What files from outside may cost. A few kilobytes can ask for gigabytes, and so can a hundred files that are each as
// they should be. So whoever makes something of them asks here first: it is one sum, of which no kind gets all. What is
// refused is a gap, and the rest goes on. With what the game needs anyhow it stays under a gigabyte.
namespace Code::ContentBudget {

extern constinit MemoryBudget Memory, Pictures, Sounds, Animations;

// Of one person, and of one background: its layers together. The last background stands until the next is there.
constexpr qint64 LayersOfOne = 192 << 20;
// Of one file, while it comes: until then it is held in memory.
constexpr qint64 Download = 640 << 20;
// What stands in one place, in letters.
constexpr int Text = 30'000;
// Of one film's picture: a player keeps a dozen of them.
constexpr qint64 FilmPixels = 4096 * 2304;
// Of one table: each takes a kilobyte or two, however short it is written.
constexpr qsizetype Records = 200'000;

void CheckRecords(QByteArrayView json); // throws JsonError

// In bytes, what a zip of that size may become on the disk. Pictures and sounds are packed already.
constexpr qint64 Unpacked(qint64 packed)
{
    return std::min<qint64>((1 << 20) + 20 * packed, 1 << 30);
}

} // namespace Code::ContentBudget
