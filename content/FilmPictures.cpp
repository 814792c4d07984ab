#include "content/FilmPictures.h"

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
        return {};
    const bool isWhole = !bits.Take(1), isShown = bits.Take(1), isResilient = bits.Take(1);
    if (isWhole) {
        if (bits.Take(24) != KeyOfVp9)
            return {};
        SkipColours(bits, profile);
        return {TakeSize(bits), true};
    }
    const bool standsAlone = !isShown && bits.Take(1);
    if (!isResilient)
        bits.Take(2);
    if (standsAlone) {
        if (bits.Take(24) != KeyOfVp9)
            return {};
        if (profile > 0)
            SkipColours(bits, profile);
        bits.Take(8);
        return {TakeSize(bits)};
    }
    bits.Take(8 + 3 * 4);
    for (int former = 0; former < 3; ++former)
        if (bits.Take(1)) // as large as that one
            return {};
    return {TakeSize(bits)};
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

qint64 PixelsOfH264Piece(QByteArrayView piece)
{
    constexpr int announcement = 7;
    if (piece.isEmpty() || (piece[0] & 31) != announcement)
        return 0;
    const auto plain = WithoutStuffing(piece.sliced(1));
    Bits bits(plain);
    const int profile = bits.Take(8);
    bits.Take(16);
    bits.TakeAny();
    bool isLarge = false; // all colours of each pixel, and more than eight bits for each
    constexpr int withColours[] = {100, 110, 122, 244, 44, 83, 86, 118, 128, 138, 139, 134, 135};
    if (std::ranges::find(withColours, profile) != std::end(withColours)) {
        const auto colours = bits.TakeAny();
        if (colours == 3)
            bits.Take(1);
        const bool isDeep = bits.TakeAny() + bits.TakeAny() > 0;
        isLarge = colours == 3 && isDeep;
        bits.Take(1);
        if (bits.Take(1))
            for (int i = 0; i < (colours == 3 ? 12 : 8); ++i)
                if (bits.Take(1))
                    SkipScaling(bits, i < 6 ? 16 : 64);
    }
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
    bits.TakeAny();
    bits.Take(1);
    const auto takeSide = [&] { return 16 * (std::min(bits.TakeAny(), 1LL << 20) + 1); };
    const qint64 width = takeSide(), height = takeSide();
    const bool isHalf = !bits.Take(1); // one picture comes in two
    return width * height * (isHalf ? 2 : 1) * (isLarge ? 2 : 1);
}

FilmPicture ReadPieces(QByteArrayView pieces, int bytesOfSize, qsizetype count)
{
    constexpr int whole = 5;
    FilmPicture picture;
    for (; count > 0 && pieces.size() > bytesOfSize; --count) {
        quint64 size = 0;
        for (const char byte : pieces.first(bytesOfSize))
            size = size << 8 | uchar(byte);
        pieces = pieces.sliced(bytesOfSize);
        const auto piece = pieces.first(qsizetype(std::min(size, quint64(pieces.size()))));
        picture.pixels = std::max(picture.pixels, PixelsOfH264Piece(piece));
        picture.isWhole |= !piece.isEmpty() && (piece[0] & 31) == whole;
        pieces = pieces.sliced(piece.size());
    }
    return picture;
}

FilmPicture ReadVp8(QByteArrayView picture)
{
    const bool isWhole =
        picture.size() >= 10 && !(picture[0] & 1) && picture.sliced(3, 3) == QByteArrayView("\x9d\x01\x2a");
    const auto side = [&](qsizetype at) { return qint64(qFromLittleEndian<quint16>(picture.data() + at) & 0x3fff); };
    return {isWhole ? side(6) * side(8) : 0, isWhole};
}

// Without an index of its own a picture gets one that names it alone.
QByteArray IndexOfOne(QByteArrayView picture)
{
    constexpr char mark = char(0xc0 | 3 << 3); // its size takes four bytes
    QByteArray index(6, mark);
    qToLittleEndian(quint32(picture.size()), index.data() + 1);
    return index;
}

// What VP9 shows as one picture may consist of several; the largest counts.
FilmPicture ReadVp9(QByteArrayView pictures)
{
    // An index at the end tells their sizes, between two marks.
    const int mark = pictures.isEmpty() ? 0 : uchar(pictures.back());
    const qsizetype count = (mark & 7) + 1, bytes = (mark >> 3 & 3) + 1, index = 2 + count * bytes;
    if ((mark & 0xe0) != 0xc0 || pictures.size() < index || uchar(pictures[pictures.size() - index]) != mark) {
        auto picture = ReadOneVp9(pictures);
        picture.end = IndexOfOne(pictures);
        return picture;
    }
    FilmPicture all;
    auto sizes = pictures.last(index - 1);
    for (qsizetype i = 0; i < count; ++i) {
        qsizetype size = 0;
        for (qsizetype byte = 0; byte < bytes; ++byte)
            size |= qsizetype(uchar(sizes[i * bytes + byte])) << (8 * byte);
        size = std::min(size, pictures.size());
        const auto picture = ReadOneVp9(pictures.first(size));
        all.pixels = std::max(all.pixels, picture.pixels);
        all.isWhole |= picture.isWhole;
        pictures = pictures.sliced(size);
    }
    return all;
}

bool IsHeadOfH264(QByteArrayView bytes)
{
    return bytes.size() > 6 && bytes[0] == 1 && (bytes[4] & 0xfc) == 0xfc;
}

qint64 PixelsOfHead(QByteArrayView head)
{
    return ReadPieces(head.sliced(6), 2, head[5] & 31).pixels;
}

} // namespace

std::function<FilmPicture(QByteArrayView)> ReaderOfPictures(QByteArrayView kind, QByteArrayView head)
{
    if (kind == "V_VP8")
        return ReadVp8;
    if (kind == "V_VP9")
        return ReadVp9;
    if (kind != "V_MPEG4/ISO/AVC" || !IsHeadOfH264(head))
        return {};
    // The head says how large the pictures are, but any picture may say it anew, or be such a head itself.
    return [bytesOfSize = (head[4] & 3) + 1, pixels = PixelsOfHead(head)](QByteArrayView bytes) {
        auto picture = ReadPieces(bytes, bytesOfSize, bytes.size());
        picture.pixels = std::max({pixels, picture.pixels, IsHeadOfH264(bytes) ? PixelsOfHead(bytes) : 0});
        if (bytes.startsWith(QByteArrayView("\0\0\0\1", 4))) // its pieces would be read without their sizes
            picture.pixels = std::numeric_limits<qint64>::max();
        return picture;
    };
}

} // namespace Code
