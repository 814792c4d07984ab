#pragma once

#include "platform/MemoryBudget.h"

// What files and answers from outside may cost, all of it. A few kilobytes can ask for gigabytes, and so can a hundred
// files that are each as they should be. So whoever fetches, unpacks, parses or decodes something goes by these limits.
// A file or answer under a megabyte never takes more than 130 MB of memory, 25 MB of disk or a second of any thread;
// what is refused is a gap, and the rest goes on. With what the game needs anyhow it stays under a gigabyte. The one
// exception are pictures full of code tables (`CodeTables`), of which one at a time adds 360 MB.
namespace Code::ContentBudget {

// What is in memory together. No kind gets all of it.
extern constinit MemoryBudget Memory, Pictures, Sounds, Animations;
// Of one person, and of one background: its layers together. The last background stands until the next is there.
constexpr qint64 LayersOfOne = 192 << 20;

// What comes is held in memory until it is whole: an answer or a text, as it is once it is unpacked; a picture or a
// sound, of which many arrive at once; a film; an archive; and all that is on its way together.
constexpr qint64 Answer = 6 << 20, Media = 64 << 20, Film = 384 << 20, Download = 640 << 20, Downloads = 704 << 20;

// What a zip of that size may become. Pictures and sounds are packed already; lists of records become a thirtieth.
constexpr qint64 Unpacked(qint64 packed)
{
    return std::min<qint64>((1 << 20) + 20 * packed, 1 << 30);
}
constexpr qint64 TextsInBundle = 16 << 20;
constexpr int FilesInZip = 4'000; // their names are sorted in each time that one is read
constexpr int FolderLevels = 16;
// Of elements within elements of a text table, and of one element: each is compared with all others.
constexpr int TableLevels = 64, TableAttributes = 64;

// What may be made of a JSON text of that size. Records take far more than they are written with.
constexpr qint64 Parsed(qint64 json)
{
    return (16 << 20) + 12 * json;
}
constexpr int LongNumbers = 5'000; // of twenty digits and more
// A malformed one is told with the place up to that size: finding it takes forty times the memory.
constexpr int Located = 2 << 20;
// The same of all tables that a story has, and of all that a chapter has; what the game makes of each record; and what
// each byte of a bundle's tables counts, for the time that reading takes.
constexpr qint64 Tables = 40 << 20, Record = 1500, TableByte = 4;

// What is read of a letter or an article, of a line, and of a name, in letters: laying out each takes a kilobyte. An
// emoji takes the time of many.
constexpr int Letter = 30'000, Line = 5'000, Name = 1'000, Emoji = 50;

constexpr int Pixels = 1 << 25; // 128 MB; Qt's own readers keep to the same
// Of a PNG or a JPEG. Some kinds take ten bytes for each while they are decoded, and half a second for twelve million;
// those with 16 bits for each colour take twice as long.
constexpr int PixelsIn(qint64 bytes, bool isDeep)
{
    return int(std::clamp<qint64>(12 * bytes, 12'500'000, Pixels) * (isDeep ? 2 : 3) / 3);
}
// Groups of code tables of all WebP pictures that are being decoded. One picture of 300 KB may have so many, and then
// it takes 360 MB and three seconds, whatever its size in pixels; others like it wait.
constexpr int CodeTables = 1 << 16;
constexpr int Scans = 64; // of a JPEG: each costs the time of a whole picture, and few bytes

// Of a sound; a file of a few bytes may announce hours.
constexpr double Samples(qint64 bytes)
{
    return std::min(200e6, 30e6 + 32 * double(bytes)); // twenty minutes, twice: as they stand and as they are played
}

// What the headers of an Ogg file may announce: words of one code book and of all, their values, and streams. Encoders
// make at most 6,561, 19,413 and 87,952.
constexpr int WordsOfCodeBook = 8'192, CodeWords = 32'768, CodeValues = 1'000'000, Streams = 64;

// Of a film's picture: a player keeps a dozen of them.
constexpr qint64 FilmPixels(qint64 bytes)
{
    return std::min<qint64>(2'500'000 + 4 * bytes, 4096 * 2304);
}
constexpr int FilmLevels = 8; // of boxes within boxes

// An animation's two texts, and its pictures.
constexpr int Skeleton = 4 << 20, Atlas = 1 << 20, Pages = 8, PageSide = 4096;
// Its pages together: a few kilobytes may have as many as are drawn within a second.
constexpr qint64 PagePixels(qint64 bytes)
{
    return std::min<qint64>(20'000'000 + 12 * bytes, 1 << 25);
}

} // namespace Code::ContentBudget
