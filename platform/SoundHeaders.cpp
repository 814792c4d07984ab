#include "platform/SoundHeaders.h"

#include "platform/ContentBudget.h"

#include <ogg/ogg.h>

#include <bit>
#include <cstring>
#include <map>

namespace Code {

namespace {

struct Pages
{
    ogg_sync_state state;

    Pages() { ogg_sync_init(&state); }
    ~Pages() { ogg_sync_clear(&state); }
    Pages(const Pages&) = delete;
};

struct Stream
{
    ogg_stream_state state;

    explicit Stream(int number) { ogg_stream_init(&state, number); }
    ~Stream() { ogg_stream_clear(&state); }
    Stream(const Stream&) = delete;
};

// Vorbis packs its code books bit by bit, so each has to be read to find the next.
class CodeBooks
{
public:
    static constexpr QByteArrayView Header = "\5vorbis"; // so it begins

    explicit CodeBooks(QByteArrayView header)
    {
        const auto books = header.sliced(Header.size());
        oggpack_readinit(&_bits, reinterpret_cast<unsigned char*>(const_cast<char*>(books.data())), int(books.size()));
    }

    bool AreFew()
    {
        const long count = Read(8) + 1;
        long words = 0, values = 0;
        for (long i = 0; i < count; ++i) {
            constexpr long name = 0x564342;
            if (Read(24) != name)
                return false;
            const long valuesOfWord = Read(16), wordsOfBook = Read(24);
            words += wordsOfBook;
            values += wordsOfBook * valuesOfWord;
            const bool isLarge = wordsOfBook > ContentBudget::WordsOfCodeBook || words > ContentBudget::CodeWords ||
                                 values > ContentBudget::CodeValues;
            if (wordsOfBook < 0 || isLarge || !SkipLengths(wordsOfBook) || !SkipValues(wordsOfBook, valuesOfWord))
                return false;
        }
        return count > 0;
    }

private:
    long Read(int bits) { return oggpack_read(&_bits, bits); } // -1 behind the end
    bool SkipLengths(long words);
    bool SkipValues(long words, long valuesOfWord);

    oggpack_buffer _bits;
};

bool CodeBooks::SkipLengths(long words)
{
    if (const bool isSorted = Read(1); !isSorted) {
        const bool hasGaps = Read(1);
        for (; words > 0; --words)
            if ((!hasGaps || Read(1)) && Read(5) < 0)
                return false;
        return true;
    }
    Read(5); // the length of the first words; those of each further row are one bit longer
    while (words > 0) {
        const long row = Read(int(std::bit_width(size_t(words))));
        if (row < 0 || row > words)
            return false;
        words -= row;
    }
    return true;
}

bool CodeBooks::SkipValues(long words, long valuesOfWord)
{
    constexpr long none = 0, combined = 1, listed = 2;
    const long kind = Read(4);
    if (kind == none)
        return true;
    Read(32), Read(32); // the least value, and the step
    const int bits = int(Read(4)) + 1;
    if (Read(1) < 0 || (kind != combined && kind != listed))
        return false;
    long values = words * valuesOfWord;
    if (kind == combined) { // as many as have no more combinations than there are words
        const auto fit = [&](long count) {
            long combinations = 1;
            for (long i = 0; i < valuesOfWord && combinations <= words; ++i)
                combinations *= count;
            return combinations <= words;
        };
        for (values = 0; valuesOfWord > 0 && fit(values + 1);)
            ++values;
    }
    oggpack_adv(&_bits, int(values) * bits);
    return true;
}

// Packets may span pages, and streams follow each other or take turns.
bool AreBooksFew(std::map<int, Stream>& streams, ogg_page& page)
{
    const int number = ogg_page_serialno(&page);
    auto& stream = streams.try_emplace(number, number).first->second.state;
    if (streams.size() > ContentBudget::Streams)
        return false;
    ogg_stream_pagein(&stream, &page);
    ogg_packet packet;
    while (const int found = ogg_stream_packetout(&stream, &packet)) {
        if (found < 0) // something is missing before the next
            continue;
        const QByteArrayView bytes(packet.packet, packet.bytes);
        if (bytes.startsWith(CodeBooks::Header) && !CodeBooks(bytes).AreFew())
            return false;
    }
    return true;
}

} // namespace

bool MayBeOpened(QByteArrayView sound)
{
    if (!sound.startsWith("OggS"))
        return true;
    Pages pages;
    std::map<int, Stream> streams;
    while (true) {
        ogg_page page;
        const long found = ogg_sync_pageseek(&pages.state, &page); // less than 0: there was something else
        if (found > 0 && !AreBooksFew(streams, page))
            return false;
        if (found != 0)
            continue;
        const auto part = sound.first(std::min<qsizetype>(sound.size(), 1 << 16));
        if (part.isEmpty())
            return true;
        std::memcpy(ogg_sync_buffer(&pages.state, long(part.size())), part.data(), size_t(part.size()));
        ogg_sync_wrote(&pages.state, long(part.size()));
        sound = sound.sliced(part.size());
    }
}

// A film has each header in one piece, wherever that stands.
bool MaySoundsBeOpened(QByteArrayView film)
{
    int count = 0;
    for (qsizetype at = 0; (at = film.indexOf(CodeBooks::Header, at)) >= 0; ++at)
        if (++count > ContentBudget::Streams || !CodeBooks(film.sliced(at)).AreFew())
            return false;
    return true;
}

} // namespace Code
