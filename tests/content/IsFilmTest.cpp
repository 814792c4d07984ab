/*
 * Checks two answers about the bytes of a film: IsFilm(), whether it can be taken as a film at
 * all, and IsTooLargeFilm(), whether one of its pictures is too large to be shown. Webm() and
 * Mp4() wrap the same codec, head and picture into both kinds of file, and each case has to get
 * the same answers from either. Both state a small size outside the picture, so a large one can
 * only be found within it or in the codec's head. Some real films and a made-up Vorbis head
 * complete the cases.
 */
#include "content/IsFilm.h"

#include "content/FilmPictures.h"
#include "platform/Files.h"

#include <gtest/gtest.h>

using namespace Code;

namespace {

// Bits are filled in from the highest down, so "10 00 0 0 1 0" becomes 1000 0010, or 0x82.
QByteArray OfBits(QByteArray bits)
{
    bits.replace(" ", "");
    QByteArray bytes((bits.size() + 7) / 8, '\0');
    for (qsizetype i = 0; i < bits.size(); ++i)
        bytes[i / 8] = char(bytes[i / 8] | (bits[i] - '0') << (7 - i % 8));
    return bytes;
}

// Zeros are put in front until the width is reached: Number(64, 2) gives 00 40.
QByteArray Number(qsizetype number, int bytes = 4)
{
    return QByteArray::fromHex(QByteArray::number(number, 16).rightJustified(2 * bytes, '0'));
}

// The size always takes four bytes, of which the highest four bits are the mark 1, so 64 bytes of
// content are written as 10 00 00 40.
QByteArray Element(const char* name, const QByteArray& content)
{
    return QByteArray::fromHex(name) + Number(0x10000000 + content.size()) + content;
}

// It says of itself that its pictures are small.
QByteArray Webm(const QByteArray& codec, const QByteArray& head, const QByteArray& picture)
{
    // These 64 to 36 stay the same in all cases, even where the picture says 5000 to 2000.
    const auto size = Element("b0", Number(64, 2)) + Element("ba", Number(36, 2));
    const auto track = Element("d7", "\1") + Element("86", codec) + Element("63a2", head) + Element("e0", size);
    return Element("1a45dfa3", "") +
           Element("18538067", Element("1654ae6b", Element("ae", track)) +
                                   Element("1f43b675", Element("a3", QByteArray("\x81\0\0\0", 4) + picture)));
}

QByteArray Box(const QByteArray& name, const QByteArray& content)
{
    return Number(content.size() + 8) + name + content;
}

QByteArray Mp4(const QByteArray& codec, const QByteArray& head, const QByteArray& picture)
{
    const auto begin = Box("ftyp", "isom") + Box("mdat", picture);
    // The two sizes stand within the 78 fixed bytes of a picture format: 24, 2, 2 and 50. The
    // codec's head must come right behind them.
    const auto format = Box(codec, QByteArray(24, '\0') + Number(64, 2) + Number(36, 2) + QByteArray(50, '\0') +
                                       (head.isEmpty() ? head : Box("avcC", head)));
    // The picture is the end of what was written so far, so its place is the size of that less its
    // own: 20.
    auto film = Box("stsd", Number(0) + Number(1) + format) +
                Box("stsc", Number(0) + Number(1) + Number(1) + Number(1) + Number(1)) +
                Box("stsz", Number(0) + Number(0) + Number(1) + Number(picture.size())) +
                Box("stco", Number(0) + Number(1) + Number(begin.size() - picture.size()));
    // From the inside out: moov comes last and holds all the others.
    for (const auto* around : {"stbl", "minf", "mdia", "trak", "moov"})
        film = Box(around, film);
    return begin + film;
}

} // namespace

// Whatever the film says of them, a player needs memory for pictures as they are.
TEST(IsFilmTest, GoesByWhatEachPictureSays)
{
    // VP9 writes sizes less one, so the small picture's 63 and 35 mean 64 to 36.
    const QByteArray size = "0001001110000111 0000011111001111"; // 5000 to 2000
    const auto key = OfBits("10 00 0 0 1 0 010010011000001101000010 010 0" + size),
               smallKey = OfBits("10 00 0 0 1 0 010010011000001101000010 010 0 0000000000111111 0000000000100011");
    const auto piece = [](const char* hex, int bytesOfSize) {
        const auto bytes = QByteArray::fromHex(hex);
        return Number(bytes.size(), bytesOfSize) + bytes;
    };
    const auto headWith = [&](const char* hex) { return QByteArray("\1\x42\0\x3e\xff\xe1", 6) + piece(hex, 2) + "\1"; };
    const auto *large = "6742003eda004e40fb90", *small = "6742003eda0280be40";
    const QByteArray h264 = "V_MPEG4/ISO/AVC";
    // The last case has the bytes of a large picture in a track of sound. They must not be read as
    // a picture, so the film isn't too large.
    const struct
    {
        const char* what;
        QByteArray picture;
        bool isTooLarge;
        QByteArray codec = "V_VP9", head = {};
    } cases[] = {
        {"VP8", QByteArray::fromHex("0000009d012a8813d007"), true, "V_VP8"},
        {"VP8, small", QByteArray::fromHex("0000009d012a40002400"), false, "V_VP8"},
        {"VP8, none that begins anew", QByteArray::fromHex("0100009d012a8813d007"), false, "V_VP8"},
        {"VP9", key, true},
        {"VP9, small", smallKey, false},
        {"with more colours", OfBits("10 01 0 0 1 0 010010011000001101000010 0 010 0" + size), true},
        {"one that is never shown", OfBits("10 00 0 1 0 0 1 00 010010011000001101000010 00000000" + size), true},
        {"one that only changes", OfBits("10 00 0 1 1 0 00 00000000 000000000000 000" + size), true},
        {"as large as a former one", OfBits("10 00 0 1 1 0 00 00000000 000000000000 001" + size), false},
        {"a small and a large one", smallKey + key + "\xc1" + char(smallKey.size()) + char(key.size()) + "\xc1", true},
        {"H.264", piece("65", 4), true, h264, headWith(large)},
        {"H.264, small", piece("65", 4), false, h264, headWith(small)},
        {"H.264, small at first", piece("65", 4) + piece(large, 4), true, h264, headWith(small)},
        {"a sound", key, false, "A_OPUS"},
    };
    for (const auto& [what, picture, isTooLarge, codec, head] : cases) {
        EXPECT_TRUE(IsFilm(Webm(codec, head, picture))) << what;
        EXPECT_EQ(IsTooLargeFilm(Webm(codec, head, picture)), isTooLarge) << what;
        const auto inMp4 = Mp4(codec == h264 ? "avc1" : codec.toLower().replace("v_vp", "vp0"), head, picture);
        EXPECT_TRUE(IsFilm(inMp4)) << what;
        EXPECT_EQ(IsTooLargeFilm(inMp4), isTooLarge) << what << ", MP4";
    }
    // H.264 keeps pictures in blocks of 16 pixels, so the height is 68 * 16 = 1088. What is cut
    // off for showing still takes memory and is counted.
    const auto usual = headWith("67640028acd940780227e5c044000003000400000300f03c60c658");
    EXPECT_EQ(H264Film(usual).PixelsOfHead(), 1920 * 1088);
    const QString folder = SOURCE_FOLDER;
    // The first picture isn't enough to judge by: this film becomes large only later.
    EXPECT_TRUE(IsTooLargeFilm(ReadFile(folder + "/tests/story/stage/small_then_large.webm")));
    EXPECT_FALSE(IsTooLargeFilm(ReadFile(folder + "/devserver/content/media/video/ballroom.webm")));
}

// A player would come to its end with them, and the game with it.
TEST(IsFilmTest, HasNoSoundOfEndlessCodeWords)
{
    // The count of code words has three bytes, the lowest first: "000040" is 0x400000, more than
    // four million words claimed by a head of a few dozen bytes. With a count of 0 the same head
    // passes, so it is the number alone that decides.
    const auto withWords = [](const char* count) {
        const auto mono = "\1vorbis" + QByteArray(4, '\0') + '\1';
        const auto tables = "\5vorbis" + QByteArray::fromHex(QByteArray("004243560100") + count + "0000000004");
        return Webm("A_VORBIS", mono + tables + QByteArray(40, '\0'), "");
    };
    EXPECT_TRUE(IsFilm(withWords("000000")));
    EXPECT_FALSE(IsFilm(withWords("000040")));
}
