/*
 * Tells from the bytes alone whether something is a film that can be measured, and how many pixels
 * its largest picture has. CountPixels chooses between two readers: a WebM is read as a flat row
 * of elements, all else as nested MP4 boxes. Both take the larger of the size the container states
 * and the sizes found in the coded pictures, for which FindPixelsOf supplies the function that
 * fits the codec. NoFilm travels through the same std::max calls as a real count, so one refusal
 * deep inside decides the result that IsFilm and IsTooLargeFilm compare.
 */
#include "content/IsFilm.h"

#include "content/FilmPictures.h"
#include "platform/ContentBudget.h"
#include "platform/SoundHeaders.h"

#include <QtEndian>

#include <functional>
#include <map>

namespace Code {

namespace {

constexpr qint64 NoFilm = std::numeric_limits<qint64>::max();
constexpr qint64 MostPictures = 1'000'000; // ten hours

// What stands in a film is packed into each other: a name, a size, the content.
using Take = std::function<void(quint32 name, QByteArrayView content)>;

// A box begins with four bytes of size, these eight included, and four of name: size 24 leaves 16
// bytes of content. Size 1 means that the real size follows in eight more bytes. Once corrected, a
// size is at least 8, so each round moves on; fewer than 8 bytes at the end are ignored.
void ForEachBox(QByteArrayView in, const Take& take)
{
    while (in.size() >= 8) {
        const auto name = qFromBigEndian<quint32>(in.data() + 4);
        quint64 size = qFromBigEndian<quint32>(in.data()), head = 8;
        if (size == 1 && in.size() >= 16)
            size = qFromBigEndian<quint64>(in.data() + 8), head = 16;
        if (size < head || size > quint64(in.size())) // to the end
            size = quint64(in.size());
        take(name, in.first(qsizetype(size)).sliced(qsizetype(std::min(head, size))));
        in = in.sliced(qsizetype(size));
    }
}

// Its first bits tell how many bytes it has.
quint64 ReadNumber(QByteArrayView& in, bool withFirstBits)
{
    const auto first = in.isEmpty() ? 0u : uchar(in.front());
    // The zeros before the first set bit tell how many bytes follow: 0x40 has one, so the number
    // takes two bytes. 0x40 0x02 is 0x4002 with its first bits, as names are compared, and 2
    // without them, as sizes are meant. A first byte of 0 gives nine.
    const auto length = first ? std::countl_zero(uchar(first)) + 1 : 9;
    // A number cut off by the end uses up the rest, which also ends the loop in ForEachElement.
    if (length > in.size()) {
        in = {};
        return 0;
    }
    quint64 number = withFirstBits ? first : first & (0xffu >> length);
    for (int i = 1; i < length; ++i)
        number = number << 8 | uchar(in[i]);
    in = in.sliced(length);
    return number;
}

enum Element : quint32
{
    Segment = 0x18538067,
    Tracks = 0x1654ae6b,
    Track = 0xae,
    TrackNumber = 0xd7,
    Codec = 0x86,
    CodecHead = 0x63a2,
    Packing = 0x6d80,
    Picture = 0xe0,
    Width = 0xb0,
    Height = 0xba,
    Cluster = 0x1f43b675,
    BlockGroup = 0xa0,
    Block = 0xa1,
    SimpleBlock = 0xa3
};

// Also what lies in others, and only once: nobody knows how long those of a live film are.
void ForEachElement(QByteArrayView in, const Take& take)
{
    constexpr std::array<quint32, 6> around{Segment, Tracks, Track, Picture, Cluster, BlockGroup};
    while (!in.isEmpty()) {
        const auto name = quint32(ReadNumber(in, true));
        const auto size = qsizetype(std::min(ReadNumber(in, false), quint64(in.size())));
        take(name, in.first(size));
        // An element that holds others isn't skipped: reading goes on right behind its head, so
        // its children come next in this same loop, without recursion.
        if (std::ranges::find(around, name) == around.end())
            in = in.sliced(size);
    }
}

using PixelsOf = std::function<qint64(QByteArrayView picture)>;

// Of other codecs the film's own word has to do.
PixelsOf FindPixelsOf(QByteArrayView codec, QByteArrayView head)
{
    if (codec == "V_VP8" || codec == "vp08")
        return PixelsOfVp8;
    if (codec == "V_VP9" || codec == "vp09")
        return PixelsOfVp9;
    if (codec == "V_MPEG4/ISO/AVC" || codec == "avc1" || codec == "avc3")
        return [film = H264Film(head)](
                   QByteArrayView picture) { return std::max(film.PixelsOfHead(), film.PixelsOf(picture)); };
    // An empty function tests false, which tells both readers to leave the coded pictures of that
    // track alone.
    return {};
}

// Numbers of four bytes. Behind the end all are 0.
struct Table
{
    QByteArrayView bytes{};

    qint64 Number(qint64 at) const { return at + 4 <= bytes.size() ? qFromBigEndian<quint32>(bytes.data() + at) : 0; }
    // Bounded by what the bytes could hold: a table that claims 1000 entries of 4 bytes but is 20
    // bytes long gives 5.
    qint64 Count(int bytesOfOne) const { return std::min(Number(4), bytes.size() / bytesOfOne); }
};

class Mp4Film
{
public:
    explicit Mp4Film(QByteArrayView film) : _film(film) {}
    qint64 CountPixels()
    {
        // Has to run before the two flags are read, since the walk sets them.
        const auto most = CountPixelsIn(_film, 0);
        return _isInPieces && _hasNoHead ? NoFilm : most; // the tables don't tell of pictures in pieces
    }

private:
    qint64 CountPixelsIn(QByteArrayView boxes, int level);
    qint64 CountPixelsOfPictures(QByteArrayView tables);

    QByteArrayView _film;
    qint64 _seen = 0;
    bool _isInPieces = false, _hasNoHead = false;
};

qint64 Mp4Film::CountPixelsIn(QByteArrayView boxes, int level)
{
    // Boxes within boxes are read by recursion, so this bounds the stack a deeply nested film can
    // use.
    if (level > ContentBudget::FilmLevels)
        return NoFilm;
    qint64 most = 0;
    ForEachBox(boxes, [&](quint32 name, QByteArrayView content) {
        switch (name) {
        case 0x6d6f6f66: // moof
            _isInPieces = true;
            break;
        case 0x6d6f6f76: // moov
        case 0x7472616b: // trak
        case 0x6d646961: // mdia
        case 0x6d696e66: // minf
            most = std::max(most, CountPixelsIn(content, level + 1));
            break;
        case 0x7374626c: // stbl
            most = std::max({most, CountPixelsIn(content, level + 1), CountPixelsOfPictures(content)});
            break;
        case 0x73747364: // stsd
            ForEachBox(content.sliced(std::min<qsizetype>(8, content.size())), [&](quint32, QByteArrayView format) {
                // The cast comes before the product: two 16-bit numbers would be multiplied as
                // int, which 65535 * 65535 overflows.
                if (format.size() >= 28) // of a sound the second number is 0
                    most = std::max<qint64>(most, qint64(qFromBigEndian<quint16>(format.data() + 24)) *
                                                      qFromBigEndian<quint16>(format.data() + 26));
            });
        }
    });
    return most;
}

// One table tells where rows of pictures begin, one how many stand in a row, from which row on, and one their sizes.
qint64 Mp4Film::CountPixelsOfPictures(QByteArrayView tables)
{
    std::map<quint32, Table> all;
    // Of a table that appears twice the last one counts. One that is absent is added empty by the
    // lookups below and reads as 0.
    ForEachBox(tables, [&](quint32 name, QByteArrayView content) { all[name] = {content}; });
    const auto formats = all[0x73747364].bytes;
    PixelsOf pixelsOf;
    ForEachBox(formats.sliced(std::min<qsizetype>(8, formats.size())), [&](quint32 name, QByteArrayView format) {
        QByteArrayView head;
        constexpr qsizetype before = 78;
        ForEachBox(format.sliced(std::min(before, format.size())), [&](quint32 name, QByteArrayView content) {
            if (name == 0x61766343) // avcC
                head = content;
        });
        char codec[4];
        // Puts the four letters back in the order they have in the film, whatever the machine's
        // byte order, so that they compare with names such as "avc1".
        qToBigEndian(name, codec);
        if (!pixelsOf)
            pixelsOf = FindPixelsOf(QByteArrayView(codec, 4), head);
        // Also set for a codec that is known but has no avcC, such as vp09. Such a film passes
        // only if it isn't in pieces.
        _hasNoHead |= pixelsOf && head.isEmpty();
    });
    if (!pixelsOf)
        return 0;
    const bool isFarApart = all.contains(0x636f3634);
    const auto &begins = all[isFarApart ? 0x636f3634 : 0x7374636f], &counts = all[0x73747363], &sizes = all[0x7374737a];
    const int bytesOfBegin = isFarApart ? 8 : 4;
    qint64 most = 0, picture = 0;
    for (qint64 row = 0, kind = 0; row < begins.Count(bytesOfBegin); ++row) {
        // An entry holds from its first row, counted from 1, until the next entry's. With entries
        // (1, 5 pictures) and (3, 2 pictures), rows 0 and 1 have 5 each; at row 2 the next entry's
        // 3 is no more than 2 + 1, so 2 are read from there on.
        while (kind + 1 < counts.Count(12) && counts.Number(8 + 12 * (kind + 1)) <= row + 1)
            ++kind;
        auto at = begins.Number(8 + bytesOfBegin * row);
        if (isFarApart)
            at = (at & 0x7fffffff) << 32 | begins.Number(12 + bytesOfBegin * row);
        for (auto left = counts.Number(12 + 12 * kind); left > 0; --left, ++picture) {
            // One entry of a few bytes can claim billions of pictures. The count is kept in the
            // object, so all tracks share one limit.
            if (++_seen > MostPictures)
                return NoFilm;
            // A size other than 0 at the front holds for all pictures. Otherwise each has its own,
            // found by an index that runs on from row to row.
            const auto size = sizes.Number(4) ? sizes.Number(4) : sizes.Number(12 + 4 * picture);
            if (at < _film.size() && size <= _film.size() - at)
                most = std::max(most, pixelsOf(_film.sliced(at, size)));
            at += size;
        }
    }
    return most;
}

qint64 CountPixelsOfWebm(QByteArrayView film)
{
    qint64 most = 0, width = 0, track = 0;
    QByteArrayView codec, head;
    std::map<qint64, PixelsOf> tracks;
    ForEachElement(film, [&](quint32 name, QByteArrayView content) {
        const auto number = [&] {
            quint64 read = 0;
            for (const char byte : content.first(std::min<qsizetype>(content.size(), 4)))
                read = read << 8 | uchar(byte);
            return qint64(read);
        };
        switch (name) {
        case Track: track = 0, codec = head = {}; break;
        case TrackNumber: track = number(); break;
        case Codec: codec = content; break;
        case CodecHead: head = content; break;
        case Packing: most = NoFilm; break; // WebM has none, and nobody could look into it
        // With both sides held to 1 << 20 the product is at most 1 << 40, which fits and stays far
        // below NoFilm.
        case Width: width = std::min<qint64>(number(), 1 << 20); break;
        case Height: most = std::max(most, width * std::min<qint64>(number(), 1 << 20));
        }
        // Done at each of the three, so their order doesn't matter: with codec, number, head, a
        // function made without the head is stored first and replaced once the head has come.
        if (const bool isOfTrack = name == TrackNumber || name == Codec || name == CodecHead; isOfTrack && track)
            if (auto pixelsOf = FindPixelsOf(codec, head))
                tracks[track] = std::move(pixelsOf);
    });
    // A second pass, so a block is measured even where it stands before the description of its
    // track.
    ForEachElement(film, [&](quint32 name, QByteArrayView content) {
        if (name != Block && name != SimpleBlock)
            return;
        const auto found = tracks.find(qint64(ReadNumber(content, false)));
        constexpr int head = 3, manyInOne = 6;
        if (found == tracks.end() || content.size() <= head)
            return;
        // Behind the track's number stand two bytes of time and one of flags. A block whose flags
        // announce several pictures in one isn't taken apart but refused.
        most = std::max(most, content[2] & manyInOne ? NoFilm : found->second(content.sliced(head)));
    });
    return most;
}

bool IsWebm(const QByteArray& bytes)
{
    return bytes.startsWith("\x1a\x45\xdf\xa3");
}

qint64 CountPixels(const QByteArray& bytes)
{
    return IsWebm(bytes) ? CountPixelsOfWebm(bytes) : Mp4Film(bytes).CountPixels();
}

bool BeginsLikeFilm(const QByteArray& bytes)
{
    // The first four bytes are the size of the first box, so its name is looked for behind them.
    // Of shorter input mid() gives less, which doesn't match.
    return IsWebm(bytes) || bytes.mid(4, 4) == "ftyp";
}

} // namespace

bool BeginsLikeMedia(const QByteArray& bytes)
{
    const QByteArray beginnings[] = {"RIFF", "\x89PNG", "\xff\xd8", "ID3", "OggS", "fLaC"};
    // A sound frame begins with eleven set bits: ff fb passes, while ff d8 doesn't, as d8 is below
    // e0, and is found in the list instead.
    const bool isMp3 = bytes.size() > 1 && uchar(bytes[0]) == 0xff && uchar(bytes[1]) >= 0xe0;
    return isMp3 || BeginsLikeFilm(bytes) ||
           std::ranges::any_of(beginnings, [&](const QByteArray& one) { return bytes.startsWith(one); });
}

bool IsFilm(const QByteArray& bytes)
{
    // The tables are walked only for what begins like a film. One with too many pixels is still a
    // film here; IsTooLargeFilm tells that.
    return BeginsLikeFilm(bytes) && CountPixels(bytes) != NoFilm && MaySoundsBeOpened(bytes);
}

bool IsTooLargeFilm(const QByteArray& bytes)
{
    return CountPixels(bytes) > ContentBudget::FilmPixels(bytes.size());
}

} // namespace Code
