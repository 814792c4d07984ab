/*
 * Finds out how many groups of code tables the lossless data of a WebP picture uses, without
 * unpacking its pixels. CountCodeTables walks the chunks, and Lossless reads one of them from its
 * head up to the small picture that assigns groups to blocks. Every read moves one shared
 * position, so even what isn't needed must be taken, in exactly the order of the format. Bits that
 * run out and tables that don't fit end in an ImageError.
 */
#include "platform/WebpTables.h"

#include "platform/Images.h"

#include <QtEndian>

#include <array>
#include <vector>

#include <ogg/ogg.h>

namespace Code {

namespace {

[[noreturn]] void FailToCount()
{
    throw ImageError("the WebP picture is damaged");
}

// Ogg counts bits as WebP does.
class PackedBits
{
public:
    explicit PackedBits(QByteArrayView bytes)
    {
        // Nothing is copied, so the bytes must outlive this reader. Ogg only reads them, though it
        // asks for a pointer that isn't const.
        oggpack_readinit(&_bits, reinterpret_cast<unsigned char*>(const_cast<char*>(bytes.data())), int(bytes.size()));
    }
    int Take(int count)
    {
        const long number = oggpack_read(&_bits, count);
        // Ogg answers with -1 past the end of the bytes.
        return number < 0 ? FailToCount(), 0 : int(number);
    }

private:
    oggpack_buffer _bits{};
};

// Each letter's word has a length of its own. Words of one length count up, and go on in those that are longer.
class LetterCode
{
public:
    explicit LetterCode(const std::vector<int>& lengths)
    {
        // Sorts the letters by length and then by number, the order in which their words count up.
        // Length 0 means that a letter has no word.
        for (int length = 1; length <= Longest; ++length)
            for (size_t letter = 0; letter < lengths.size(); ++letter)
                if (lengths[letter] == length)
                    ++_counts[length], _letters.push_back(int(letter));
        if (_letters.empty())
            FailToCount();
    }
    int Take(PackedBits& from) const
    {
        if (_letters.size() == 1) // it takes no bits
            return _letters[0];
        // `first` is the first word of this length, `before` the number of letters with shorter
        // ones. With lengths 1, 2, 2 for letters 0, 1, 2, the bits 1 and 0 make word 1, which is
        // not below 1, then word 2, where `first` is 2 and `before` 1: letter 1.
        for (int length = 1, word = 0, first = 0, before = 0; length <= Longest; ++length) {
            word = 2 * word + from.Take(1);
            first *= 2;
            if (word < first + _counts[length])
                return _letters[size_t(before + word - first)];
            first += _counts[length];
            before += _counts[length];
        }
        FailToCount();
    }

private:
    static constexpr int Longest = 15;
    std::array<int, Longest + 1> _counts{};
    std::vector<int> _letters;
};

// What stands before the pixels: how they were changed and which tables unpack them. Each is told for blocks of pixels,
// by a small picture.
class Lossless
{
public:
    explicit Lossless(QByteArrayView packed) : _bits(packed) {}
    int CountGroups(QSize size);

private:
    int TakeBlocks(QSize size);
    int TakePicture(QSize size);
    LetterCode TakeCode(int letters);
    int TakeLength(int letter);

    PackedBits _bits;
};

int Lossless::CountGroups(QSize size)
{
    enum Change
    {
        Predicted,
        Mixed,
        WithoutGreen,
        Numbered
    };
    for (std::array<bool, 4> seen{}; _bits.Take(1);) {
        // Each kind of change may come once, which also bounds this loop.
        const auto change = _bits.Take(2);
        if (std::exchange(seen[size_t(change)], true))
            FailToCount();
        if (change == Predicted || change == Mixed)
            TakeBlocks(size);
        if (change == Numbered) { // several numbers of few colours make one pixel
            const int colours = _bits.Take(8) + 1, inOne = colours <= 2 ? 8 : colours <= 4 ? 4 : colours <= 16 ? 2 : 1;
            TakePicture({colours, 1});
            // All that follows is stored in the narrower width: 10 colours put 2 pixels in one,
            // and a width of 101 becomes 51.
            size.setWidth((size.width() + inOne - 1) / inOne);
        }
    }
    if (_bits.Take(1))
        _bits.Take(4);
    // Groups are numbered from 0, so there is one more than the highest number. Without a picture
    // of blocks, one group serves all pixels.
    return _bits.Take(1) ? TakeBlocks(size) + 1 : 1;
}

int Lossless::TakeBlocks(QSize size)
{
    // Blocks at the edge count whole: with a side of 16, 100 by 30 pixels make 7 by 2 blocks.
    const int side = 4 << _bits.Take(3);
    return TakePicture({(size.width() + side - 1) / side, (size.height() + side - 1) / side});
}

// Gives the highest number that stands in red and green. Whatever is repeated stood there before, so it needn't be
// known.
int Lossless::TakePicture(QSize size)
{
    constexpr int colours = 256, lengths = 24, distances = 40;
    const int remembered = _bits.Take(1) ? 1 << _bits.Take(4) : 0;
    // The tables stand in the data in this order. Green's letters go beyond colours: 256 to 279
    // are lengths of repeats, and those from 280 on name a remembered colour, which takes no
    // further bits.
    const auto green = TakeCode(colours + lengths + remembered), red = TakeCode(colours), blue = TakeCode(colours),
               alpha = TakeCode(colours), distance = TakeCode(distances);
    int highest = 0;
    for (int left = size.width() * size.height(); left > 0;) {
        const int letter = green.Take(_bits);
        if (letter < colours) {
            highest = std::max(highest, red.Take(_bits) << 8 | letter);
            blue.Take(_bits), alpha.Take(_bits);
        }
        const bool isRepeated = letter >= colours && letter < colours + lengths;
        // A repeat may reach past the last pixel; `left` then falls below 0 and the loop ends.
        left -= isRepeated ? TakeLength(letter - colours) : 1;
        if (isRepeated)
            TakeLength(distance.Take(_bits));
    }
    return highest;
}

LetterCode Lossless::TakeCode(int letters)
{
    std::vector<int> lengths(size_t(letters), 0);
    if (_bits.Take(1)) { // the letters are named
        int count = _bits.Take(1) + 1;
        // Only the first letter can be told in a single bit. One that is too high for this table
        // is read but left out, and if none remains, LetterCode fails.
        for (int bits = _bits.Take(1) ? 8 : 1; count > 0; --count, bits = 8)
            if (const int letter = _bits.Take(bits); letter < letters)
                lengths[size_t(letter)] = 1;
        return LetterCode(lengths);
    }
    constexpr std::array order{17, 18, 0, 1, 2, 3, 4, 5, 16, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};
    std::vector<int> lengthsOfLengths(order.size());
    // The lengths are themselves packed with a code, whose own lengths come first. At most 15 + 4
    // = 19 are told, as many as `order` has.
    for (int i = 0, count = _bits.Take(4) + 4; i < count; ++i)
        lengthsOfLengths[size_t(order[size_t(i)])] = _bits.Take(3);
    const LetterCode code(lengthsOfLengths);
    int left = letters;
    // Limits the words that are read, not the letters they fill, as one word can stand for many.
    // Letters not reached keep length 0.
    if (_bits.Take(1))
        left = 2 + _bits.Take(2 + 2 * _bits.Take(3));
    for (int letter = 0, last = 8; letter < letters && left > 0; --left) {
        constexpr int again = 16, zeros = 17;
        const int length = code.Take(_bits);
        const int times = length < again    ? 1
                          : length == again ? 3 + _bits.Take(2)
                          : length == zeros ? 3 + _bits.Take(3)
                                            : 11 + _bits.Take(7);
        // Zeros don't change what is repeated: 5, 0 and then 16 with two bits of 0 give 5, 0, 5,
        // 5, 5.
        if (length > 0 && length < again)
            last = length;
        if (letter + times > letters)
            FailToCount();
        std::fill_n(lengths.begin() + letter, times, length == again ? last : length < again ? length : 0);
        letter += times;
    }
    return LetterCode(lengths);
}

// Long ones are told by a letter and some bits.
int Lossless::TakeLength(int letter)
{
    if (letter < 4)
        return letter + 1;
    // Letter 7 has 2 bits and begins at 3 << 2 = 12, so it tells 13 to 16.
    const int bits = (letter - 2) / 2;
    return ((2 + letter % 2) << bits) + _bits.Take(bits) + 1;
}

} // namespace

int CountCodeTables(QByteArrayView webp, QSize size)
{
    constexpr qsizetype head = 8, headOfLossless = 5;
    int most = 0;
    // `webp` must begin with a chunk's name, not with the RIFF header. A length that claims too
    // much is cut to what is there.
    for (auto rest = webp; rest.size() > head;) {
        const auto name = rest.first(4);
        const auto length = std::min<qsizetype>(qFromLittleEndian<quint32>(rest.data() + 4), rest.size() - head);
        const auto part = rest.sliced(head, length);
        if (name == "VP8 ")
            return most;
        if (name == "VP8L")
            return Lossless(part.sliced(std::min(length, headOfLossless))).CountGroups(size);
        // Transparency comes before the lossy picture it belongs to. It is packed losslessly if
        // the low two bits are 1, and has one byte in front instead of five.
        if (name == "ALPH" && length > 0 && (part[0] & 3) == 1)
            most = std::max(most, Lossless(part.sliced(1)).CountGroups(size));
        // Chunks of odd length are followed by a byte of padding: 5 bytes take 8 + 5 + 1 = 14.
        rest = rest.sliced(std::min(head + length + length % 2, rest.size()));
    }
    throw ImageError("there is no still picture in the WebP file");
}

} // namespace Code
