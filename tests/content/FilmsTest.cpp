/*
 * Checks what OnlyPictures() makes of a film: it returns a film reduced to one track of pictures,
 * or throws an error that tells why it can't be shown. Most films here are put together byte by
 * byte, as WebM from Element() and as MP4 from Box(), so that a test can set a single field and
 * leave out what isn't read. LookOf() also writes the result to a file, from which ReadLook()
 * takes its turn, shape and beginning. Several tests pass a result through OnlyPictures() again,
 * which must not change it.
 */
#include "content/Films.h"
#include "platform/Files.h"

#include <QTemporaryDir>
#include <QtEndian>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// The first digit becomes the highest bit, and the last byte is filled up with zeros: "10 01"
// gives 1001 0000, which is 0x90. Spaces only separate the fields for the reader.
QByteArray OfBits(QByteArray bits)
{
    bits.replace(" ", "");
    QByteArray bytes((bits.size() + 7) / 8, '\0');
    for (qsizetype i = 0; i < bits.size(); ++i)
        bytes[i / 8] = char(bytes[i / 8] | (bits[i] - '0') << (7 - i % 8));
    return bytes;
}

// Highest byte first: Number(300, 2) goes through "12c" and "012c" to the bytes 01 2c. A number
// that needs more digits isn't cut but takes more bytes, which would shift all that follows.
QByteArray Number(qsizetype number, int bytes = 4)
{
    return QByteArray::fromHex(QByteArray::number(number, 16).rightJustified(2 * bytes, '0'));
}

QByteArray Numbers(std::initializer_list<qsizetype> numbers)
{
    QByteArray bytes;
    for (const auto number : numbers)
        bytes += Number(number);
    return bytes;
}

// The name is given in hex. The leading 1 of the size says that it takes four bytes, which leaves
// 28 bits for the size itself: five bytes of content give 10 00 00 05.
QByteArray Element(const char* name, const QByteArray& content)
{
    return QByteArray::fromHex(name) + Number(0x10000000 + content.size()) + content;
}

// One part of a film: what it is called, what its head says, and one of its pictures or sounds.
struct Track
{
    // The builders unpack these by position and the tests fill them in the same way, so their
    // order matters.
    QByteArray kind = "V_VP9", head = {}, picture = {};
};

QByteArray Webm(const std::vector<Track>& parts, const QByteArray& others = {})
{
    QByteArray tracks, blocks;
    for (const auto& [kind, head, picture] : parts) {
        // Tracks are numbered from 1 by counting the blocks written so far. This holds as long as
        // no earlier kind of content brings a byte a3 into them.
        const auto number = char(1 + blocks.count("\xa3"));
        tracks += Element("ae", Element("d7", QByteArray(1, number)) + Element("86", kind) + Element("63a2", head));
        // A block begins with its track's number, marked by the high bit as a single byte. Three
        // zeros for its time and flags follow.
        blocks += Element("a3", char(0x80 | number) + QByteArray(3, '\0') + picture);
    }
    return Element("1a45dfa3", "") +
           Element("18538067", others + Element("1654ae6b", tracks) + Element("1f43b675", blocks));
}

// The size counts its own four bytes and the four of the name, so Box("ftyp", "isom") is 12 bytes
// long.
QByteArray Box(const QByteArray& name, const QByteArray& content)
{
    return Number(content.size() + 8) + name + content;
}

// The first name becomes the innermost box: {"stbl", "minf", "mdia"} puts stbl into minf and that
// into mdia.
QByteArray Within(std::initializer_list<const char*> boxes, QByteArray content)
{
    for (const auto* name : boxes)
        content = Box(name, content);
    return content;
}

// The picture's place is counted from the start of the file. A begin of 0 means that the track has
// no picture of its own: the table of sizes then counts none, as a film in pieces needs it.
QByteArray TrackOfMp4(const Track& track, qsizetype begin)
{
    const auto head = track.head.isEmpty() ? QByteArray() : Box("avcC", track.head);
    const auto tables = Box("stsd", Numbers({0, 1}) + Box(track.kind, QByteArray(78, '\0') + head)) +
                        Box("stsc", Numbers({0, 1, 1, 1, 1})) +
                        Box("stsz", Numbers({0, 0, begin > 0, track.picture.size()})) +
                        Box("stco", Numbers({0, 1, begin}));
    // The 7 is the number of the track, by which the pieces below refer to it.
    return Box("trak", Box("tkhd", Numbers({0, 0, 0, 7, 0, 0})) + Within({"stbl", "minf", "mdia"}, tables));
}

QByteArray Mp4(const Track& track, const QByteArray& others = {})
{
    // The pictures come before moov, so their place doesn't depend on its size: 12 bytes of ftyp
    // and 8 of the head of mdat put the picture at 20.
    const auto begin = Box("ftyp", "isom") + Box("mdat", track.picture);
    return begin + Box("moov", TrackOfMp4(track, begin.size() - track.picture.size()) + others);
}

// As it is sent while it is made.
QByteArray Mp4InPieces(const Track& track)
{
    // The head of a piece is moof with 8 bytes, traf with 8, and tfhd and trun with 20 each, which
    // makes 56. The picture lies 8 further on, behind the head of mdat, counted from the beginning
    // of moof. Another field in usual or run would change this number.
    constexpr int tellsSize = 0x10, tellsBegin = 1, headOfPiece = 56;
    const auto usual = Box("tfhd", Numbers({tellsSize, 7, track.picture.size()}));
    const auto run = Box("trun", Numbers({tellsBegin, 1, headOfPiece + 8}));
    return Box("ftyp", "isom") + Box("moov", TrackOfMp4(track, 0)) + Within({"traf", "moof"}, usual + run) +
           Box("mdat", track.picture);
}

// Piece("6500", 4) gives 00 00 00 02 65 00.
QByteArray Piece(const char* hex, int bytesOfSize)
{
    const auto bytes = QByteArray::fromHex(hex);
    return Number(bytes.size(), bytesOfSize) + bytes;
}

// The length 6 is given because a zero is among these bytes. The low two bits of ff announce
// lengths of four bytes within pictures, so these are made with Piece(..., 4), whereas the head
// itself uses two.
QByteArray HeadWith(const char* hex)
{
    return QByteArray("\1\x42\0\x3e\xff\xe1", 6) + Piece(hex, 2) + "\1";
}

// The time is in milliseconds after the beginning of the cluster. It has two bytes with a sign, so
// it must stay below 32768.
QByteArray Block(qsizetype time, const QByteArray& picture)
{
    return Element("a3", "\x81" + Number(time, 2) + '\0' + picture);
}

QByteArray FilmInVp8(const QByteArray& blocks)
{
    const auto track = Element("ae", Element("d7", "\1") + Element("86", "V_VP8"));
    // The cluster begins at 100 (0x64), to which the times of its blocks are added.
    return Element("1a45dfa3", "") +
           Element("18538067", Element("1654ae6b", track) + Element("1f43b675", Element("e7", "\x64") + blocks));
}

FilmLook LookOf(const QByteArray& film)
{
    const QTemporaryDir folder;
    WriteFile(folder.filePath("film"), OnlyPictures(film));
    return ReadLook(folder.filePath("film"));
}

// Each can stand in the head of a film or, as a piece of its own, within a picture.
constexpr auto *Large = "6742003eda004e40fb90", *Small = "6742003eda0280be40";

} // namespace

// Whatever the film says of them, a player needs memory for pictures as they are.
TEST(FilmsTest, GoByWhatEachPictureSays)
{
    // Sizes in VP9 are written less one: these two fields are 4999 and 1999. The VP8 cases below
    // have theirs lowest byte first, so 8813 d007 is 0x1388 by 0x07d0, again 5000 to 2000.
    const QByteArray size = "0001001110000111 0000011111001111"; // 5000 to 2000
    const auto key = OfBits("10 00 0 0 1 0 010010011000001101000010 010 0" + size),
               smallKey = OfBits("10 00 0 0 1 0 010010011000001101000010 010 0 0000000000111111 0000000000100011");
    const QByteArray h264 = "V_MPEG4/ISO/AVC";
    // A size counts where a picture states one, so a VP8 picture that builds on others, with its
    // lowest bit set, passes whatever its bytes look like. Two VP9 pictures in one block are
    // followed by an index: c1, one byte for each length, and c1 again. In the last case the head
    // is small, but a later piece in the picture replaces it.
    const struct
    {
        const char* what;
        QByteArray picture;
        bool isTooLarge;
        QByteArray kind = "V_VP9", head = {};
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
        {"H.264", Piece("6500", 4), true, h264, HeadWith(Large)},
        {"H.264, small", Piece("6500", 4), false, h264, HeadWith(Small)},
        {"H.264, usual", Piece("6500", 4), false, h264,
            HeadWith("67640028acd940780227e5c044000003000400000300f03c60c658")},
        {"H.264, small at first", Piece("6500", 4) + Piece(Large, 4), true, h264, HeadWith(Small)},
    };
    for (const auto& [what, picture, isTooLarge, kind, head] : cases) {
        // V_VP9 becomes vp09 and V_VP8 becomes vp08, the names that MP4 has for them.
        const auto inMp4 = kind == h264 ? "avc1" : kind.toLower().replace("v_vp", "vp0");
        for (const auto& film :
            {Webm({{kind, head, picture}}), Mp4({inMp4, head, picture}), Mp4InPieces({inMp4, head, picture})})
            if (isTooLarge)
                EXPECT_THROW(OnlyPictures(film), TooLargeFilmError) << what;
            else
                EXPECT_NO_THROW(OnlyPictures(film)) << what;
    }
}

// Other libraries would read them, which may take gigabytes for a few bytes.
TEST(FilmsTest, ShowNoOtherKinds)
{
    // The length keeps the zero in the name. What stands before it decides, so the permitted name
    // behind it must not help.
    const QByteArray hidden("V_MJPEG\0V_VP9", 13);
    for (const QByteArray& kind : {QByteArray("V_MJPEG"), QByteArray("V_MPEGH/ISO/HEVC"), QByteArray("A_OPUS"), hidden})
        EXPECT_THROW(OnlyPictures(Webm({{kind}})), FilmKindError) << kind.toStdString();
    for (const QByteArray kind : {"jpeg", "av01", "hvc1", "mp4a"})
        EXPECT_THROW(OnlyPictures(Mp4({kind})), FilmKindError) << kind.toStdString();
    for (const QByteArray& none : {QByteArray("#EXTM3U\nhttp://192.168.1.1/restart"), QByteArray("<html>")})
        EXPECT_THROW(OnlyPictures(none), FilmError);
}

// Some programs write a zero behind a name. Players get it without, and what counts for its kind counts here, too.
TEST(FilmsTest, ANameEndsWithAZero)
{
    for (const char* behind : {"", "V_MJPEG"}) {
        // The pictures are tiny VP8 heads: 10 is one that begins anew and is shown. The second
        // check makes sure that the limit on size holds under such a name, too.
        const auto kind = QByteArray("V_VP8\0", 6) + behind;
        EXPECT_EQ(OnlyPictures(Webm({{kind, {}, "\x10"}})), OnlyPictures(Webm({{"V_VP8", {}, "\x10"}})));
        EXPECT_THROW(OnlyPictures(Webm({{kind, {}, QByteArray::fromHex("0000009d012a8813d007")}})), TooLargeFilmError);
    }
}

TEST(FilmsTest, KeepNothingButTheirPictures)
{
    // The word "spare" marks all that has to go: a sound before the film, a second track of
    // pictures behind it, and boxes or elements that belong to neither.
    const Track film{.picture = "picture"}, sound{"A_VORBIS", "spare", "spare"}, second{"V_VP9", "spare", "spare"};
    for (const auto& bytes : {Webm({sound, film, second}, Element("1941a469", "spare") + Element("114d9b74", "spare")),
             Mp4({"vp09", {}, "picture"}, TrackOfMp4({"mp4a", "spare"}, 0) + TrackOfMp4({"vp09", "spare"}, 0) +
                                              Box("udta", "spare") + Box("cmov", "spare"))})
    {
        ASSERT_TRUE(bytes.contains("spare"));
        const auto kept = OnlyPictures(bytes);
        EXPECT_FALSE(kept.contains("spare")) << kept.toHex(' ').toStdString();
        // A second pass changes nothing, so the index checked below isn't added twice. It holds
        // the length of "picture", 7, in four bytes between two d8.
        EXPECT_EQ(OnlyPictures(kept), kept);
        // Without such an index a player would look for further pictures within this one.
        EXPECT_TRUE(kept.endsWith(QByteArray("picture\xd8\7\0\0\0\xd8", 13))) << kept.toHex(' ').toStdString();
    }
}

// Players would take far more time or memory for these than for what is seen of them.
TEST(FilmsTest, HoldNoPicturesThatPlayersReadInAnotherWay)
{
    // The mark is 00 00 01, with which pieces begin in the other form of H.264: a player that
    // searches for it would find a further head. In VP8 a picture of the byte 01 is hidden, while
    // 11 is shown.
    const QByteArray h264 = "V_MPEG4/ISO/AVC", picture = Piece("6500", 4);
    const struct
    {
        const char* what;
        QByteArray film;
    } cases[] = {
        {"a mark within a piece", Webm({{h264, HeadWith(Small), picture + Piece("0605000001670000", 4)}})},
        {"a profile that isn't known", Webm({{h264, HeadWith("6790003eda0280be40"), picture}})},
        {"a picture in very many parts", Webm({{h264, HeadWith(Small), picture.repeated(3'000)}})},
        {"pictures that are never shown", FilmInVp8(Block(0, "\1").repeated(20))},
    };
    for (const auto& [what, film] : cases)
        EXPECT_THROW(OnlyPictures(film), FilmError) << what;
    const auto head = HeadWith(Small) + Piece("0c7370617265", 2); // which isn't what belongs there
    // Behind the 0c the hex spells "spare", so both the head and the picture must lose these
    // pieces.
    EXPECT_FALSE(OnlyPictures(Webm({{h264, head, picture + Piece("0c7370617265", 4)}})).contains("spare"));
    // Hidden pictures are fine as long as shown ones come between them.
    EXPECT_NO_THROW(OnlyPictures(FilmInVp8((Block(0, "\1") + Block(0, "\x11")).repeated(20))));
}

// Each kind of file tells them in its own way: here the second picture is shown last, and the film begins at once.
TEST(FilmsTest, KeepTheirTimesAndHowTheyAreTurned)
{
    // There are 12'800 units in a second, so a length of 512 is 40 ms. The delays put the pictures
    // at 1024, 2048 and 1536; less the begin of 1024 this is 0, 80 and 40 ms, the times of the
    // expected film.
    constexpr qsizetype second = 12'800, length = 512, begin = 1024, none = 0xffffffff;
    const auto head = Numbers({0, 0, 0, 7, 0, 0, 0, 0, 0, 0, 0, 0x10000}); // what points right is to point down
    const auto mp4 = [&](const QByteArray& tables, const QByteArray& others) {
        const auto media =
            Box("mdhd", Numbers({0, 0, 0, second})) +
            Within({"stbl", "minf"}, Box("stsd", Numbers({0, 1}) + Box("vp08", QByteArray(78, '\0'))) + tables);
        return Box("ftyp", "isom") + Box("mdat", "\x10\x11\x12") +
               Box("moov", Box("mvhd", Numbers({0, 0, 0, second})) +
                               Box("trak", Box("tkhd", head) + Box("mdia", media) + others));
    };
    const auto delays = {begin, begin + length, begin - length};
    const auto first = qsizetype(Box("ftyp", "isom").size() + 8);
    const auto tables = Box("stts", Numbers({0, 1, 3, length})) +
                        Box("ctts", Numbers({0, 3, 1, begin, 1, begin + length, 1, begin - length})) +
                        Box("stsc", Numbers({0, 1, 1, 3, 1})) + Box("stsz", Numbers({0, 1, 3})) +
                        Box("stco", Numbers({0, 1, first}));
    // The first entry shows nothing for a second, which has to vanish from the result. The next
    // shows one picture's length from begin on, and the last shows two from the given place.
    const auto cut = [&](qsizetype from) { // in two, of which the second begins there
        return mp4(
            tables, Within({"elst", "edts"}, Numbers({0, 3, second, none, 1, length, begin, 1, 2 * length, from, 1})));
    };
    // The first part ends at begin + length, so the second goes on without a gap. Nine lengths in
    // the next check leave out eight.
    const auto whole = cut(begin + length);
    EXPECT_FALSE(IsSpliced(whole));
    EXPECT_TRUE(IsSpliced(cut(begin + 9 * length))) << "players would see what is between";
    constexpr qsizetype tellsBegin = 1, tellsLength = 8, tellsSize = 0x10, tellsDelays = 0x800;
    // The pictures stay in the mdat of the film in front, since the piece gives their place from
    // the start of the file. It claims to begin after five seconds, which must not count either.
    const auto inPieces =
        mp4({}, {}) +
        Within({"traf", "moof"}, Box("tfhd", Numbers({tellsBegin | tellsLength | tellsSize, 7, 0, first, length, 1})) +
                                     Box("tfdt", Numbers({0, 5 * second})) +
                                     Box("trun", Numbers({tellsDelays, 3}) + Numbers(delays)));
    // What stands before the cluster may differ between the films, so only the part from there on
    // is compared.
    const auto picturesOf = [](const QByteArray& film) { return film.sliced(film.indexOf("\x1f\x43\xb6\x75")); };
    const auto expected = OnlyPictures(FilmInVp8(Block(0, "\x10") + Block(80, "\x11") + Block(40, "\x12")));
    EXPECT_EQ(picturesOf(OnlyPictures(whole)), picturesOf(expected));
    EXPECT_EQ(picturesOf(OnlyPictures(inPieces)), picturesOf(expected));
    for (const auto& film : {expected, OnlyPictures(whole), OnlyPictures(inPieces)}) {
        // The number lies ten bytes behind the beginning of its name. The last picture is shown at
        // 80 ms for 40 ms, which gives 120.
        const auto length = film.indexOf("\x44\x89") + 10;
        EXPECT_EQ(qFromBigEndian<double>(film.data() + length), 120) << "else its end would be waited for";
    }
    EXPECT_EQ(LookOf(whole).turn, 90);
}

// A film may tell it, and its pictures, too.
TEST(FilmsTest, KeepTheShapeOfTheirPixels)
{
    const auto film = ReadFile(SOURCE_FOLDER "/tests/story/stage/cut_wide.mp4"); // 64 x 72 pixels, each 2 x 1
    const auto told = QByteArray("pasp") + Numbers({2, 1});
    ASSERT_TRUE(film.contains(told));
    // Each replacement has as many bytes as the original, so all places in the film stay right. A
    // box called free is skipped. With 3 to 2 the 64 pixels count as 96, and square pixels give 0,
    // as nothing has to be stretched.
    const auto aspect = [&](const QByteArray& other) { return LookOf(QByteArray(film).replace(told, other)).aspect; };
    EXPECT_NEAR(aspect(told), 128. / 72, 0.01);
    EXPECT_NEAR(aspect("free" + Numbers({2, 1})), 128. / 72, 0.01) << "only its pictures tell it";
    EXPECT_NEAR(aspect("pasp" + Numbers({3, 2})), 96. / 72, 0.01) << "the film counts";
    EXPECT_EQ(aspect("pasp" + Numbers({1, 1})), 0);
}

// Players lose them: such a film would show nothing at all.
TEST(FilmsTest, ArentSlowerThanPlayersCanBear)
{
    // The argument is the time between two shown pictures in milliseconds. Five groups of four
    // come in the order 4, 2, 1, 3, so neither the blocks' order nor the first difference gives
    // the speed. The latest time, 20 * 1'100, still fits into a block.
    const auto film = [](qsizetype second) {
        QByteArray blocks;
        for (qsizetype begin = 0; begin < 20 * second; begin += 4 * second)
            for (const auto next : {4, 2, 1, 3})
                blocks += Block(begin + next * second, "\x11");
        return FilmInVp8(blocks);
    };
    EXPECT_NO_THROW(OnlyPictures(film(900)));
    EXPECT_THROW(OnlyPictures(film(1'100)), SlowFilmError);
}

TEST(FilmsTest, KeepForThePlayerWhatWasCutOffAtTheBeginning)
{
    // The new film has to tell its beginning itself: the second pass knows nothing else and must
    // return the same bytes.
    const auto film = OnlyPictures(ReadFile(SOURCE_FOLDER "/tests/story/stage/cut_wide.mp4"));
    EXPECT_EQ(LookOf(film).begin, 1'000);
    EXPECT_EQ(OnlyPictures(film), film);
}
