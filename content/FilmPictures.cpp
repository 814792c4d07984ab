#include "content/FilmPictures.h"

#include "content/Films.h"

#include <QtEndian>

namespace Code {

namespace {

class Bits
{
public:
    explicit Bits(QByteArrayView bytes) : _bytes(bytes) {}
    // Past the end of the bytes all bits are 0.
    int Take(int count)
    {
        int number = 0;
        for (; count > 0; --count, ++_at)
            number = number << 1 | (_at / 8 < _bytes.size() ? uchar(_bytes[_at / 8]) >> (7 - _at % 8) & 1 : 0);
        return number;
    }

    // A number of any length: after its first 1 it has as many digits as there were zeros before that.
    qint64 TakeAny()
    {
        int zeros = 0;
        while (zeros < 31 && !Take(1))
            ++zeros;
        return (1LL << zeros) - 1 + Take(zeros);
    }

private:
    QByteArrayView _bytes;
    qsizetype _at = 0;
};

constexpr int KeyOfVp9 = 0x498342;

void SkipColours(Bits& bits, int profile)
{
    constexpr int rgb = 7;
    const bool hasOwnLayout = profile % 2 == 1;
    if (profile >= 2)
        bits.Take(1);
    if (bits.Take(3) != rgb)
        bits.Take(hasOwnLayout ? 4 : 1);
    else if (hasOwnLayout)
        bits.Take(1);
}

qint64 TakeSize(Bits& bits)
{
    const qint64 width = bits.Take(16) + 1;
    return width * (bits.Take(16) + 1);
}

FilmPicture ReadOneVp9(QByteArrayView picture)
{
    Bits bits(picture);
    if (bits.Take(2) != 2)
        return {};
    const int low = bits.Take(1), profile = low + 2 * bits.Take(1);
    const bool isReserved = profile == 3 && bits.Take(1), isShownAgain = bits.Take(1);
    if (isReserved || isShownAgain)
        return {.hidden = -1};
    const bool isWhole = !bits.Take(1), isShown = bits.Take(1), isResilient = bits.Take(1);
    FilmPicture read{.isWhole = isWhole, .hidden = isShown ? -1 : 1};
    const bool standsAlone = !isWhole && !isShown && bits.Take(1);
    if (!isWhole && !isResilient)
        bits.Take(2);
    if (isWhole || standsAlone) {
        if (bits.Take(24) != KeyOfVp9)
            return read;
        if (isWhole || profile > 0)
            SkipColours(bits, profile);
        bits.Take(standsAlone ? 8 : 0);
    } else {
        bits.Take(8 + 3 * 4);
        for (int former = 0; former < 3; ++former)
            if (bits.Take(1)) // as large as that one
                return read;
    }
    read.pixels = TakeSize(bits);
    return read;
}

// What VP9 shows as one picture may consist of several; the largest counts.
FilmPicture ReadVp9(QByteArrayView pictures)
{
    // An index at the end tells their sizes, between two marks.
    const int mark = pictures.isEmpty() ? 0 : uchar(pictures.back());
    const qsizetype count = (mark & 7) + 1, bytes = (mark >> 3 & 3) + 1, index = 2 + count * bytes;
    if ((mark & 0xe0) != 0xc0 || pictures.size() < index || uchar(pictures[pictures.size() - index]) != mark) {
        // Without one a player would look for further pictures behind this one.
        constexpr char one = char(0xc0 | 3 << 3); // its size takes four bytes
        QByteArray indexOfOne(6, one);
        qToLittleEndian(quint32(pictures.size()), indexOfOne.data() + 1);
        auto picture = ReadOneVp9(pictures);
        picture.bytes = pictures.toByteArray() + indexOfOne;
        return picture;
    }
    FilmPicture all{.bytes = pictures.toByteArray()};
    auto sizes = pictures.last(index - 1);
    for (qsizetype i = 0; i < count; ++i) {
        qsizetype size = 0;
        for (qsizetype byte = 0; byte < bytes; ++byte)
            size |= qsizetype(uchar(sizes[i * bytes + byte])) << (8 * byte);
        size = std::min(size, pictures.size());
        const auto picture = ReadOneVp9(pictures.first(size));
        all.pixels = std::max(all.pixels, picture.pixels);
        all.isWhole |= picture.isWhole;
        all.hidden += picture.hidden;
        pictures = pictures.sliced(size);
    }
    return all;
}

FilmPicture ReadVp8(QByteArrayView picture)
{
    constexpr char changes = 1, isShown = 0x10;
    const bool isWhole =
        picture.size() >= 10 && !(picture[0] & changes) && picture.sliced(3, 3) == QByteArrayView("\x9d\x01\x2a");
    const auto side = [&](qsizetype at) { return qint64(qFromLittleEndian<quint16>(picture.data() + at) & 0x3fff); };
    return {picture.toByteArray(), isWhole ? side(6) * side(8) : 0, isWhole,
        !picture.isEmpty() && picture[0] & isShown ? -1 : 1};
}

void SkipScaling(Bits& bits, int count)
{
    for (int i = 0, last = 8, next = 8; i < count && next != 0; ++i) {
        const auto step = bits.TakeAny();
        next = int(last + (step % 2 ? (step + 1) / 2 : -step / 2) + 256) % 256;
        last = next ? next : last;
    }
}

// Where a small number would follow two zeros, H.264 puts a 3 in between, which doesn't belong to the data.
QByteArray WithoutStuffing(QByteArrayView piece)
{
    constexpr qsizetype longest = 4096; // of what is read here
    return piece.first(std::min(piece.size(), longest))
        .toByteArray()
        .replace(QByteArray("\0\0\3", 3), QByteArray(2, '\0'));
}

// Either one of the usual shapes or any other.
QSize TakeShape(Bits& bits)
{
    constexpr int other = 255;
    constexpr QSize usual[]{{1, 1}, {1, 1}, {12, 11}, {10, 11}, {16, 11}, {40, 33}, {24, 11}, {20, 11}, {32, 11},
        {80, 33}, {18, 11}, {15, 11}, {64, 33}, {160, 99}, {4, 3}, {3, 2}, {2, 1}};
    const int shape = bits.Take(8);
    if (shape != other)
        return usual[shape < int(std::size(usual)) ? shape : 0];
    const int width = bits.Take(16), height = bits.Take(16);
    return width && height ? QSize(width, height) : usual[0];
}

struct PixelsOfH264
{
    // Those with more colours, and those that need many former ones, count as more: they take more memory.
    qint64 count = 0;
    QSize shape{1, 1};
    bool isFullRange = false; // and of no certain kind otherwise
};

PixelsOfH264 ReadPixels(QByteArrayView announcement)
{
    const auto plain = WithoutStuffing(announcement.sliced(1));
    Bits bits(plain);
    const int profile = bits.Take(8);
    bits.Take(16);
    bits.TakeAny();
    qint64 colours = 1, depth = 1;
    constexpr int simple[] = {66, 77, 88}, withColours[] = {100, 110, 122, 244, 44};
    const auto isOneOf = [&](const auto& profiles) {
        return std::ranges::find(profiles, profile) != std::end(profiles);
    };
    if (isOneOf(withColours)) {
        colours = std::min(bits.TakeAny(), 3LL);
        if (colours == 3)
            bits.Take(1);
        depth = bits.TakeAny() + bits.TakeAny() > 0 ? 2 : 1;
        bits.Take(1);
        if (bits.Take(1))
            for (int i = 0; i < (colours == 3 ? 12 : 8); ++i)
                if (bits.Take(1))
                    SkipScaling(bits, i < 6 ? 16 : 64);
    } else if (!isOneOf(simple)) // libraries may read it in another way
        throw FilmKindError("the film's profile of H.264 isn't known");
    bits.TakeAny();
    const auto order = bits.TakeAny();
    if (order == 0)
        bits.TakeAny();
    if (order == 1) {
        bits.Take(1);
        bits.TakeAny();
        bits.TakeAny();
        for (auto left = std::min(bits.TakeAny(), 255LL); left > 0; --left)
            bits.TakeAny();
    }
    const auto former = std::clamp(bits.TakeAny(), 4LL, 16LL);
    bits.Take(1);
    const auto takeSide = [&] { return 16 * (std::min(bits.TakeAny(), 1LL << 20) + 1); };
    const qint64 width = takeSide(), height = takeSide();
    const bool isHalf = !bits.Take(1); // one picture comes in two
    const auto count = width * height * (isHalf ? 2 : 1) * depth * std::max(colours + 1, 2LL) / 2 * (former + 12) / 16;
    bits.Take(isHalf ? 2 : 1);
    if (bits.Take(1)) // a part is cut off at each edge
        for (int edge = 0; edge < 4; ++edge)
            bits.TakeAny();
    PixelsOfH264 pixels{count};
    if (!bits.Take(1)) // no more is told
        return pixels;
    if (bits.Take(1))
        pixels.shape = TakeShape(bits);
    if (bits.Take(1))
        bits.Take(1);
    if (bits.Take(1)) {
        bits.Take(3);
        pixels.isFullRange = bits.Take(1) && !bits.Take(1);
    }
    return pixels;
}

// H.264 comes in pieces, each behind its size.
QByteArrayView TakePiece(QByteArrayView& from, int bytesOfSize)
{
    quint64 size = 0;
    for (const char byte : from.first(bytesOfSize))
        size = size << 8 | uchar(byte);
    const auto piece = from.sliced(bytesOfSize, qsizetype(std::min(size, quint64(from.size() - bytesOfSize))));
    from = from.sliced(bytesOfSize + piece.size());
    return piece;
}

template <class Size>
QByteArray WithSize(QByteArrayView piece)
{
    QByteArray bytes(sizeof(Size), '\0');
    qToBigEndian(Size(piece.size()), bytes.data());
    return bytes.append(piece);
}

enum Piece
{
    Change = 1,
    Whole = 5,
    Note,
    Announcement,
    Settings
};

// 0 for what no player needs.
int KindOf(QByteArrayView piece)
{
    const int kind = piece.size() > 1 ? uchar(piece[0]) & 0x9f : 0;
    if (kind != Change && (kind < Whole || kind > Settings))
        return 0;
    // Other films have marks between their pieces, and libraries look for these, too.
    while (piece.endsWith('\0'))
        piece.chop(1);
    const QByteArrayView zeros("\0\0", 2);
    for (auto at = piece.indexOf(zeros); at >= 0 && at + 2 < piece.size(); at = piece.indexOf(zeros, at + 1))
        if (uchar(piece[at + 2]) < 3)
            throw FilmError("the film is damaged");
    return kind;
}

FilmPicture ReadH264(QByteArrayView pieces, int bytesOfSize, qint64 pixels)
{
    constexpr qint64 most = 300'000'000; // of all parts of a picture: each may take as long as the whole
    FilmPicture picture{.pixels = pixels, .hidden = -1};
    for (int parts = 0; pieces.size() > bytesOfSize;) {
        const auto piece = TakePiece(pieces, bytesOfSize);
        const int kind = KindOf(piece);
        if (kind == Announcement) // any picture may say anew how large it is
            picture.pixels = std::max(picture.pixels, ReadPixels(piece).count);
        parts += kind == Change || kind == Whole;
        if (parts * picture.pixels > most)
            throw FilmError("the film is damaged");
        picture.isWhole |= kind == Whole;
        if (kind)
            picture.bytes += WithSize<quint32>(piece);
    }
    return picture;
}

FilmReader ReaderOfH264(QByteArrayView head)
{
    const int bytesOfSize = (head[4] & 3) + 1;
    PixelsOfH264 known;
    auto plain = head.first(4).toByteArray() + '\xff'; // sizes take four bytes
    head = head.sliced(5);
    for (const int wanted : {Announcement, Settings}) { // a list of each
        QByteArray list;
        char count = 0;
        if (!head.isEmpty()) {
            int left = wanted == Announcement ? head[0] & 31 : uchar(head[0]);
            for (head = head.sliced(1); left > 0 && head.size() > 2; --left)
                if (const auto piece = TakePiece(head, 2); KindOf(piece) == wanted) {
                    if (wanted == Announcement) {
                        const auto former = std::exchange(known, ReadPixels(piece)).count;
                        known.count = std::max(known.count, former);
                    }
                    list += WithSize<quint16>(piece);
                    ++count;
                }
        }
        plain += (wanted == Announcement ? char(0xe0 | count) : count) + list;
    }
    const auto read = [=, pixels = known.count](QByteArrayView pieces) mutable {
        auto picture = ReadH264(pieces, bytesOfSize, pixels);
        pixels = picture.pixels;
        return picture;
    };
    return {plain, read, known.shape, known.isFullRange};
}

} // namespace

FilmReader ReaderOfPictures(QByteArrayView kind, QByteArrayView head)
{
    if (kind == "V_VP8")
        return {{}, ReadVp8};
    if (kind == "V_VP9")
        return {{}, ReadVp9};
    const bool isHead = head.size() > 6 && head[0] == 1;
    return kind == "V_MPEG4/ISO/AVC" && isHead ? ReaderOfH264(head) : FilmReader();
}

} // namespace Code
