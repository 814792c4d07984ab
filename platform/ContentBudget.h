#pragma once

#include "platform/MemoryBudget.h"

// How much memory, disk and time files and answers from outside may cost, all of them together. A few kilobytes can ask
// for gigabytes, and so can a hundred files that are each as they should be. So whoever fetches, unpacks, parses or
// decodes something goes by these limits. A file or answer under a megabyte never takes more than 130 MB of memory, 25
// MB of disk or a second of any thread; what is refused is left out, and the game goes on without it. With what the
// game needs anyhow it stays under a gigabyte. There are two exceptions: a film's player may take 600 MB, and a
// transparent WebP picture of 4096 x 4096, as large as the largest page of an animation, 160 MB.
namespace Code::ContentBudget {

// What may be in memory at the same time: all of it, and each kind. No kind may take everything.
extern constinit MemoryBudget Memory, Pictures, Sounds, Animations;
// The layers of one person together, or of one background. Two backgrounds may be in memory: the last one stays until
// the next is there.
constexpr qint64 LayersOfOne = 192 << 20;

// How large one thing may be that is fetched, since it is held in memory until it is whole: an answer or a text (as it
// is once it is unpacked); a picture or a sound, of which many arrive at once; a film; an archive. `Downloads` is for
// all that is on its way together.
constexpr qint64 Answer = 6 << 20, Media = 64 << 20, Film = 384 << 20, Download = 640 << 20, Downloads = 704 << 20;

// How much a zip of that size may unpack to. Pictures and sounds are packed already; lists of records become a
// thirtieth.
constexpr qint64 Unpacked(qint64 packed)
{
    return std::min<qint64>((1 << 20) + 20 * packed, 1 << 30);
}
constexpr qint64 TextsInBundle = 16 << 20;
constexpr int FilesInZip = 4'000; // each time that one is read, the names of all are sorted
constexpr int FolderLevels = 16;
// How deep the elements of a text table may lie within each other, and how many attributes one may have: each is
// compared with all others.
constexpr int TableLevels = 64, TableAttributes = 64;

// How much memory the records may take that are read from a JSON text of that size. They take far more than the text.
constexpr qint64 Parsed(qint64 json)
{
    return (16 << 20) + 12 * json;
}
constexpr int LongNumbers = 5'000; // of twenty digits and more
// Up to that size the error for a malformed JSON text tells the place of the mistake: finding it takes forty times the
// memory.
constexpr int Located = 2 << 20;
// `Tables`: how much memory the records may take of all tables that a story has, or that a chapter has. Besides the
// records themselves, `Record` is counted for each, for what the game makes of it, and `TableByte` for each byte of a
// bundle's tables, for the time that reading takes.
constexpr qint64 Tables = 40 << 20, Record = 1500, TableByte = 4;

// How many characters are shown of a letter or an article, of a line and of a name; the rest is cut off, as each takes
// a kilobyte when it is laid out. An emoji takes as long as `Emoji` others, and counts like them.
constexpr int Letter = 30'000, Line = 5'000, Name = 1'000, Emoji = 50;
// How many letters and emoji are drawn for one text; for each emoji Qt copies the picture of all before it. The same
// sign is drawn up to `Drawn` times, in bold and italics or between two pixels, and is there from then on.
constexpr int DrawnLetters = 2'500, DrawnEmoji = 80, Drawn = 4;

constexpr int Pixels = 1 << 25; // 128 MB; Qt's own readers keep to the same
// How many pixels a PNG or a JPEG of that size may have, of which each takes that much memory while it is decoded.
constexpr int PixelsIn(qint64 bytes, int bytesOfPixel)
{
    const auto memory = std::clamp<qint64>(120 * bytes, 128'000'000, 10LL * Pixels);
    return int(std::min<qint64>(memory / bytesOfPixel, Pixels));
}
// The same for a WebP picture that is transparent or packed without loss; any other takes no more than it has when it
// is done. Drawings pack so well that the largest page of an animation may be a small file.
constexpr int WebpPixelsIn(qint64 bytes)
{
    return int(std::clamp<qint64>(16 * bytes, 4096 * 4096, Pixels));
}
// Groups of code tables of a WebP picture, and the bytes that each takes. Encoders make no more, however large and
// noisy it is.
constexpr int CodeTables = 2'600, CodeTable = 20'000;
constexpr int Scans = 64; // of a JPEG: each costs the time of a whole picture, and few bytes
// The profile of a picture's colours. Those that can be read have at most 25,000 bytes; others hold large tables.
constexpr qsizetype ColourProfile = 1 << 16;

// How many samples a sound of that size may have in all its channels, as it is decoded and as it is played; a file of a
// few bytes may announce hours. Half an hour of stereo at 48 kHz fits from 20 kbit/s on. Opus takes the longest: a
// second for 20 million.
constexpr double Samples(qint64 bytes)
{
    return std::min(200e6, 30e6 + 32 * double(bytes));
}

// What a sound may need, in all formats alike: its channels and its rate, and how many values the tables of Vorbis may
// have, its code books and what is made of them (encoders make at most 87,976).
constexpr int Channels = 8, SlowestRate = 8'000, FastestRate = 192'000, CodeValues = 200'000;
// How many packets an Ogg file of that size may have for all channels together, or a film. Each takes its time, also
// one of a few bytes; encoders write fifty in a second.
constexpr qint64 Packets(qint64 bytes)
{
    return 100'000 + bytes / 25;
}

// How many pixels a film's picture may have, of which that many bytes tell: a player keeps some twenty of them. It gets
// the pictures alone, in VP8, VP9 or H.264 (`OnlyPictures`).
constexpr qint64 FilmPixels(qint64 bytes)
{
    return std::clamp<qint64>(5 * bytes / 2, 5'000'000, 4096 * 2304);
}

// For an animation: the bytes of its two texts, the number of its pages (pictures), and how wide or high each may be.
constexpr int Skeleton = 4 << 20, Atlas = 1 << 20, Pages = 8, PageSide = 4096;
// The pixels of all its pages together: a file of a few kilobytes may have as many as are drawn within a second.
constexpr qint64 PagePixels(qint64 bytes)
{
    return std::min<qint64>(20'000'000 + 12 * bytes, 1 << 25);
}

} // namespace Code::ContentBudget
