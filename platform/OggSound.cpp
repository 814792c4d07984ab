#include "platform/OggSound.h"

#include "platform/ContentBudget.h"

#include <ogg/ogg.h>

#include <bit>

namespace Code {

namespace {

constexpr QByteArrayView BeginOfVorbis = "\1vorbis", TablesOfVorbis = "\5vorbis", BeginOfOpus = "OpusHead";

int ByteAt(QByteArrayView bytes, qsizetype at)
{
    return at < bytes.size() ? uchar(bytes[at]) : 0;
}

int ChannelsOf(QByteArrayView begin)
{
    return ByteAt(begin, begin.startsWith(BeginOfOpus) ? 9 : 11);
}

// The last header of a Vorbis sound packs its tables bit by bit, so each has to be read to find the next.
class VorbisTables
{
public:
    explicit VorbisTables(QByteArrayView header)
    {
        const auto tables = header.sliced(TablesOfVorbis.size());
        oggpack_readinit(
            &_bits, reinterpret_cast<unsigned char*>(const_cast<char*>(tables.data())), int(tables.size()));
    }

    // Whether a sound of so many channels may need so much.
    bool AreUsual(int channels)
    {
        return channels <= ContentBudget::Channels && AreBooksSmall() && SkipFloors() && SkipResidues() &&
               ArePairsFew(channels);
    }

private:
    long Read(int bits) { return std::max(0l, oggpack_read(&_bits, bits)); } // 0 behind the end
    void Skip(long bits) { oggpack_adv(&_bits, int(bits)); }
    bool AreBooksSmall();
    bool SkipLengths(long words);
    void SkipValues(long words, long valuesOfWord);
    bool SkipFloors();
    bool SkipResidues();
    bool ArePairsFew(int channels);

    oggpack_buffer _bits;
    std::vector<long> _books; // how many values each has
    long _values = 0;         // in all that libvorbis makes of them
};

bool VorbisTables::AreBooksSmall()
{
    for (long books = Read(8) + 1; books > 0; --books) {
        constexpr long name = 0x564342;
        if (Read(24) != name)
            return false;
        const long valuesOfWord = Read(16), words = Read(24);
        _values += _books.emplace_back(words * valuesOfWord);
        if (valuesOfWord == 0 || _values > ContentBudget::CodeValues || !SkipLengths(words))
            return false; // words without values are read for ever
        SkipValues(words, valuesOfWord);
    }
    return true;
}

bool VorbisTables::SkipLengths(long words)
{
    if (const bool isSorted = Read(1); !isSorted) {
        const bool hasGaps = Read(1);
        for (; words > 0; --words)
            Skip(!hasGaps || Read(1) ? 5 : 0);
    } else
        for (long length = Read(5) + 1; words > 0; ++length) {
            words -= Read(int(std::bit_width(size_t(words)))); // so many of this length
            if (length > 32 || words < 0)
                return false;
        }
    return true;
}

void VorbisTables::SkipValues(long words, long valuesOfWord)
{
    constexpr long none = 0, combined = 1;
    const long kind = Read(4);
    if (kind == none)
        return;
    Skip(2 * 32); // the least value, and the step
    const long bits = Read(4) + 1;
    Skip(1);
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
    Skip(values * bits);
}

// The outline of what is heard, as lines between points.
bool VorbisTables::SkipFloors()
{
    Skip(16 * (Read(6) + 1)); // of something that was never made
    for (long floors = Read(6) + 1; floors > 0; --floors) {
        constexpr long lines = 1; // encoders write no others
        if (Read(16) != lines)
            return false;
        std::vector<size_t> parts(size_t(Read(5)));
        size_t kinds = 0;
        for (auto& kind : parts) {
            kind = size_t(Read(4));
            kinds = std::max(kinds, kind + 1);
        }
        std::array<long, 16> points{};
        for (size_t kind = 0; kind < kinds; ++kind) {
            points[kind] = Read(3) + 1;
            const long books = Read(2);
            Skip((books ? 8 : 0) + (8 << books));
        }
        Skip(2);
        const long bits = Read(4);
        for (const auto kind : parts)
            Skip(points[kind] * bits);
    }
    return true;
}

// What the outline leaves.
bool VorbisTables::SkipResidues()
{
    for (long residues = Read(6) + 1; residues > 0; --residues) {
        Skip(16 + 3 * 24);
        const long kinds = Read(6) + 1;
        const auto words = size_t(Read(8)); // of this book; each residue makes a table of them
        if (words >= _books.size() || (_values += _books[words]) > ContentBudget::CodeValues)
            return false;
        int books = 0;
        for (long kind = 0; kind < kinds; ++kind) {
            books += std::popcount(size_t(Read(3)));
            books += Read(1) ? std::popcount(size_t(Read(5))) : 0;
        }
        Skip(8 * books);
    }
    return true;
}

// Of two channels that sound alike one is stored, and how the other differs: in stereo that is one pair.
bool VorbisTables::ArePairsFew(int channels)
{
    for (long mappings = Read(6) + 1; mappings > 0; --mappings) {
        Skip(16);
        const long parts = Read(1) ? Read(4) + 1 : 1, pairs = Read(1) ? Read(8) + 1 : 0;
        if (pairs >= channels)
            return false;
        Skip(2 * pairs * std::bit_width(unsigned(channels - 1)) + 2);
        Skip((parts > 1 ? 4 * channels : 0) + 24 * parts);
    }
    return oggpack_read(&_bits, 1) >= 0; // else it has ended before
}

// Whether any sound needs what its headers announce: the first one, and that with the tables.
bool AreUsual(QByteArrayView begin, QByteArrayView tables)
{
    if (begin.startsWith(BeginOfOpus))
        return ByteAt(begin, 19) + ByteAt(begin, 20) <= ChannelsOf(begin); // stored one by one, or two together
    return tables.startsWith(TablesOfVorbis) && VorbisTables(tables).AreUsual(ChannelsOf(begin));
}

// How many samples a packet of Opus has: the decoder makes all of them, at 48 kHz, whatever the headers tell.
int SamplesOfOpus(QByteArrayView packet)
{
    const int kind = ByteAt(packet, 0) >> 3, parts = ByteAt(packet, 0) & 3;
    const int samples = kind < 12 ? std::min(480 << kind % 4, 2880) : kind < 16 ? 480 << kind % 2 : 120 << kind % 4;
    return samples * (parts == 3 ? ByteAt(packet, 1) & 0x3f : std::min(parts + 1, 2));
}

class OggReader
{
public:
    OggReader(const FileBytes& file, qint64 from) : _file(file), _read(from)
    {
        ogg_sync_init(&_pages);
        ogg_stream_init(&sound, 0);
    }
    ~OggReader()
    {
        ogg_sync_clear(&_pages);
        ogg_stream_clear(&sound);
    }
    OggReader(const OggReader&) = delete;

    // Its size; 0 at the end, and where something else stands.
    qint64 NextPage(ogg_page& page)
    {
        constexpr long part = 1 << 16;
        for (;;) {
            if (const long size = ogg_sync_pageseek(&_pages, &page))
                return std::max(0l, size);
            const auto count = _file.Read(_read, ogg_sync_buffer(&_pages, part), part);
            if (count == 0)
                return 0;
            ogg_sync_wrote(&_pages, long(count));
            _read += count;
        }
    }

    ogg_stream_state sound;

private:
    const FileBytes& _file;
    qint64 _read;
    ogg_sync_state _pages;
};

} // namespace

// Pages of a cover may stand between those of the sound, and further sounds behind it.
SoundParts FindOggSound(const FileBytes& file, qint64 from)
{
    OggReader reader(file, from);
    SoundParts sound(file);
    QByteArray begin;
    qint64 time = 0, samples = 0;
    int packets = 0;
    ogg_page page;
    for (qint64 size = 0, at = from; (size = reader.NextPage(page)) > 0; at += size) {
        const QByteArrayView body(page.body, page.body_len);
        if (begin.isEmpty() && (body.startsWith(BeginOfVorbis) || body.startsWith(BeginOfOpus))) {
            begin = body.toByteArray();
            ogg_stream_reset_serialno(&reader.sound, ogg_page_serialno(&page));
        }
        if (begin.isEmpty() || ogg_stream_pagein(&reader.sound, &page) < 0) // it is another's
            continue;
        ogg_packet packet;
        while (const int found = ogg_stream_packetout(&reader.sound, &packet)) {
            const bool isMissing = found < 0, areTables = ++packets == 3;
            if (isMissing || packets * ChannelsOf(begin) > ContentBudget::Packets(file.Size()) ||
                (areTables && !AreUsual(begin, {packet.packet, packet.bytes})))
                return {};
            if (begin.startsWith(BeginOfOpus) && packets > 2)
                samples += SamplesOfOpus({packet.packet, packet.bytes});
            if (double(samples) * ChannelsOf(begin) > ContentBudget::Samples(file.Size()))
                return {};
        }
        if (ogg_page_packets(&page) > 0) { // only then it tells the time
            const auto before = std::exchange(time, ogg_page_granulepos(&page));
            if (time < before) // what is decoded would be thrown away
                return {};
        }
        sound.Add(at, size);
        if (ogg_page_eos(&page))
            return sound;
    }
    return {}; // it is cut off
}

} // namespace Code
