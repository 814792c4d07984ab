/*
 * Feeds the game's readers with damaged and with extravagant input and checks that they either
 * cope or refuse. One half takes whole samples from AllInputs(), each with the function that reads
 * and shows it, and lets Damage() spoil them by a seeded generator. The other half builds small
 * files, some of them bit by bit, and measures memory and processor time while they are read, or
 * compares the outcome with the one expected. A refusal is a std::runtime_error; other exceptions,
 * such as std::logic_error or std::bad_alloc, make a test fail.
 */
#include "characters/actors/PersonPicture.h"
#include "content/Films.h"
#include "content/bundles/BundleRecords.h"
#include "core/BundleXmlParser.h"
#include "features/mail/MailRecords.h"
#include "platform/Bundle.h"
#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"
#include "platform/Mixer.h"
#include "platform/Text.h"
#include "platform/skeleton/SkeletonPose.h"
#include "platform/skeleton/SkeletonReader.h"
#include "story/model/SlideDto.h"
#include "story/model/StoryModel.h"
#include "tests/support/Setting.h"

#include <QBuffer>
#include <QColorSpace>
#include <QImageWriter>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QtEndian>

#include <gtest/gtest.h>

#include <random>
#include <thread>

#include <ogg/ogg.h>
#include <sndfile.hh>
#include <webp/encode.h>
#include <zip.h>

using namespace Code;

namespace {

const QString Content = SOURCE_FOLDER "/devserver/content/";

// What the network brings, whole, and who reads and shows it: as something sound, or not at all.
struct Input
{
    std::vector<QByteArray> samples;
    std::function<void(const QByteArray&)> read;
};

template <class T>
void ReadRecords(const QByteArray& json)
{
    // Unreadable JSON counts as an empty list here. What was read is also written again, so that
    // both directions are tried.
    Json::Write(Json::Read<std::vector<T>>(json).value_or(std::vector<T>()));
}

void ReadLetters(const QByteArray& json)
{
    Json::ReadFitting<MailUserResponseDto>(json);
}

void ReadTables(const QByteArray& bundle)
{
    StoryRecords().ReadConfigs(*Bundle::Open(bundle));
}

void ReadAssets(const QByteArray& bytes)
{
    const auto bundle = Bundle::Open(bytes);
    for (const auto& name : bundle->GetAllAssetNames())
        bundle->Read(name);
}

// All the ways that a person's layer and a background go until they are seen.
void Draw(const QByteArray& bytes)
{
    auto picture = DecodeImage(bytes);
    const auto person = ComposePerson({Trim(picture), Trim(picture)}, {24, 16});
    EXPECT_EQ(person.size(), QSize(24, 16));
    // Halving 24 x 16 four times brings the height down to 1, and a damaged picture may be smaller
    // still, yet something must remain.
    for (int i = 0; i < 4; ++i)
        picture = Halve(picture);
    EXPECT_FALSE(picture.isNull());
}

// As music, which begins anew at its end.
void Loop(const QByteArray& bytes)
{
    Mixer mixer;
    AudioSource source(mixer);
    const auto clip = OpenSound(bytes, "sound");
    source.SetClip(clip);
    source.SetLoop(true);
    source.Play();
    std::vector<float> heard(2 * 7000);
    // The bound is included, so a clip below the limit is played past its end: one of 10,000
    // frames gets two rounds, 14,000 frames. Longer ones stop after about 12 seconds.
    for (size_t frame = 0; frame <= std::min<size_t>(clip->Frames(), 12 * Clip::Rate); frame += 7000)
        mixer.Render(heard);
    EXPECT_TRUE(source.IsPlaying());
}

void Animate(const std::shared_ptr<const SkeletonData>& skeleton)
{
    SkeletonPose pose(skeleton);
    const float end = skeleton->animation ? skeleton->animation->seconds : 1;
    // Returns to 0 as a loop does, so the pose must also go back in time. A skeleton without an
    // animation is tried up to moment 1.
    for (const float moment : {0.f, end / 3, end, 0.f}) {
        pose.Set(moment);
        // Slots with a shape below 0 are passed over. For a shape that isn't there at() throws
        // std::out_of_range, which is a std::logic_error, so the test fails instead of taking it
        // for a refusal.
        for (size_t i = 0; i < skeleton->order.size(); ++i)
            if (const int shape = pose.Slot(i).shape; shape >= 0)
                for (const auto& corner : skeleton->shapes.at(size_t(shape)).corners)
                    pose.Place(corner, skeleton->order[i].bone);
    }
}

void ReadMarkup(const QByteArray& text)
{
    // The tags that MarkupToQt() may put out. Once they are removed, any '<' that is left has come
    // through unescaped.
    static const QRegularExpression own(
        R"re(<br>|</?[bi]>|<font color="#[0-9a-f]+">|</font>|<a href="[^"<>]*">|</a>)re");
    EXPECT_FALSE(MarkupToQt(QString::fromUtf8(text)).remove(own).contains('<')) << text.toStdString();
    MarkupToPlain(QString::fromUtf8(text));
}

QByteArray Box(const QByteArray& name, const QByteArray& content)
{
    // The length takes four bytes, the highest first, and counts itself and the name: four bytes
    // of content give 12, written as 0000000c.
    return QByteArray::fromHex(QByteArray::number(content.size() + 8, 16).rightJustified(8, '0')) + name + content;
}

// What an MP4 says of its picture, which begins at the file's ninth byte.
QByteArray SmallFilm()
{
    const auto head = QByteArray::fromHex("0142003effe1000a6742003eda0280be4001");
    const auto format = Box("avc1", QByteArray(78, '\0') + Box("avcC", head));
    // stsz and stco tell of one picture of four bytes at offset 8. There lies the word isom, the
    // content of ftyp, so the film needs no further data.
    auto film = Box("stsd", QByteArray(8, '\0') + format) +
                Box("stsc", QByteArray::fromHex("0000000000000001000000010000000100000001")) +
                Box("stsz", QByteArray::fromHex("000000000000000400000001")) +
                Box("stco", QByteArray::fromHex("000000000000000100000008"));
    for (const auto* around : {"stbl", "minf", "mdia", "trak", "moov"})
        film = Box(around, film);
    return Box("ftyp", "isom") + film;
}

QByteArray Lossless(const QImage& image)
{
    uint8_t* packed = nullptr;
    const auto size =
        WebPEncodeLosslessRGBA(image.constBits(), image.width(), image.height(), int(image.bytesPerLine()), &packed);
    // Copied, because the memory is libwebp's and has to go back through WebPFree(). If encoding
    // fails, the size is 0 and the result empty.
    const QByteArray bytes(reinterpret_cast<char*>(packed), qsizetype(size));
    WebPFree(packed);
    return bytes;
}

// What both Vorbis and lossless WebP are made of.
class Bits
{
public:
    Bits() { oggpack_writeinit(&_bits); }
    ~Bits() { oggpack_writeclear(&_bits); }
    // A copy would share the buffer and release it twice.
    Bits(const Bits&) = delete;

    struct Number
    {
        unsigned long value;
        int bits;
    };
    // Writes each value with its lowest bit first, and the whole list as many times as asked. With
    // times 0 it writes nothing, which CodeBooks() relies on when there are no pairs.
    Bits& Add(std::initializer_list<Number> numbers, int times = 1)
    {
        for (; times > 0; --times)
            for (const auto& [value, bits] : numbers)
                oggpack_write(&_bits, value, bits);
        return *this;
    }
    // An unfinished last byte is filled up with zeros. The bytes are copied, so the result
    // outlives a temporary Bits.
    operator QByteArray()
    {
        return QByteArray(reinterpret_cast<char*>(oggpack_get_buffer(&_bits)), oggpack_bytes(&_bits));
    }

private:
    oggpack_buffer _bits{};
};

// The lowest byte is written first, so 0x62726f76 becomes the letters v, o, r, b.
constexpr Bits::Number Vorb{0x62726f76, 32}, Is{0x7369, 16};

// Pages have checksums, so what is damaged from outside never comes as far as a decoder.
QByteArray Ogg(std::vector<QByteArray> packets, int silent, int framesOfPacket)
{
    QByteArray file;
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);
    for (int i = 0, count = int(packets.size()); i < count; ++i) {
        // The time stays at 0 up to the packet whose number is silent and then grows with each
        // one. With 3 and 128, packet 4 has time 128 and packet 12 has 1152.
        ogg_packet packet{reinterpret_cast<unsigned char*>(packets[i].data()), packets[i].size(), i == 0,
            i + 1 == count, std::max(0, i - silent) * framesOfPacket, i};
        ogg_stream_packetin(&stream, &packet);
        // Flushed after each packet, so no page holds two of them; the tests that cut out pages
        // need this. A long packet takes several pages, hence the loop.
        for (ogg_page page; ogg_stream_flush(&stream, &page);)
            file.append(reinterpret_cast<char*>(page.header), page.header_len)
                .append(reinterpret_cast<char*>(page.body), page.body_len);
    }
    ogg_stream_clear(&stream);
    return file;
}

// Silent.
QByteArray SoundWith(const QByteArray& codeBooks, unsigned channels = 1, int framesOfPacket = 128)
{
    std::vector<QByteArray> packets(13, QByteArray(1, '\0'));
    // Both block sizes are 2^8 = 256. Neighbouring blocks overlap by half and give 128 frames, the
    // default of framesOfPacket. The first block, packet 3, only begins the overlap, which is why
    // 3 is passed as silent below.
    packets[0] = Bits().Add(
        {{1, 8}, Vorb, Is, {0, 32}, {channels, 8}, {22050, 32}, {0, 32}, {0, 32}, {0, 32}, {8, 4}, {8, 4}, {1, 1}});
    packets[1] = Bits().Add({{3, 8}, Vorb, Is, {0, 32}, {0, 32}, {1, 1}});
    packets[2] = codeBooks;
    return Ogg(std::move(packets), 3, framesOfPacket);
}

QByteArray OpusOf(int channels, int streams, int packets = 2, const QByteArray& packet = "\xf8")
{
    // With 0xff the channels are mapped by the table at the end, whose entries are all 0, so each
    // channel takes the first stream. The number of streams can thus be far above that of
    // channels.
    const auto head = "OpusHead\1" + QByteArray(1, char(channels)) + QByteArray(8, '\0') + '\xff' + char(streams) +
                      '\0' + QByteArray(channels, '\0');
    std::vector<QByteArray> all(packets + 2, packet);
    all[0] = head;
    all[1] = "OpusTags" + QByteArray(8, '\0');
    return Ogg(std::move(all), 1, 960);
}

// With the least of all else that a header must have.
QByteArray CodeBooks(int count, int bitsOfWord, int valuesOfWord, int residues, int pairs = 0)
{
    const auto words = 1ul << bitsOfWord;
    Bits bits;
    bits.Add({{5, 8}, Vorb, Is, {unsigned(count - 1), 8}});
    // All words of a book have the same length, so a single count describes them instead of a
    // length for each: 93 bits are enough for 2^18 = 262,144 words, and 100 such books take less
    // than 1.2 kilobytes.
    bits.Add({{0x564342, 24}, {unsigned(valuesOfWord), 16}, {words, 24}, {1, 1}, {unsigned(bitsOfWord - 1), 5},
                 {words, bitsOfWord + 1}, {0, 4}},
        count);
    bits.Add({{0, 6}, {0, 16}, {0, 6}, {1, 16}, {0, 5}, {0, 2}, {0, 4}, {unsigned(residues - 1), 6}});
    // Each residue has two classes and finds them through book 0. With bitsOfWord equal to
    // valuesOfWord the book has exactly one word for each combination: 13 values of two classes
    // give 2^13 = 8192.
    bits.Add({{0, 16}, {0, 24}, {0, 24}, {0, 24}, {1, 6}, {0, 8}, {0, 4}, {0, 4}}, residues);
    // Without pairs their count is written with 0 bits, that is, not at all, so the wrapped value
    // of pairs - 1 doesn't matter. A pair names its channels with one bit each, which fits two
    // channels only.
    bits.Add({{0, 6}, {0, 16}, {0, 1}, {pairs > 0, 1}, {unsigned(pairs - 1), pairs ? 8 : 0}})
        .Add({{0, 1}, {1, 1}}, pairs);
    bits.Add({{0, 2}, {0, 24}, {0, 6}, {0, 1}, {0, 16}, {0, 16}, {0, 8}, {1, 1}});
    return bits;
}

QByteArray Webp(const QByteArray& parts)
{
    return "RIFF" + QByteArray(Bits().Add({{unsigned(parts.size() + 4), 32}})) + "WEBP" + parts;
}

QByteArray PartOfWebp(const QByteArray& name, const QByteArray& content)
{
    // A part of odd length is followed by a byte that its size doesn't count.
    return name + QByteArray(Bits().Add({{unsigned(content.size()), 32}})) + content +
           QByteArray(content.size() % 2, 0);
}

// Of one colour, or as transparent everywhere. Each block of 4 x 4 pixels has tables of its own.
QByteArray PictureOfTables(int side, bool isTransparency = false)
{
    // Sides are stored less one. A side should be divisible by 4 and at most 1024, where 256 x 256
    // blocks use up the two bytes of a block's number.
    const auto last = unsigned(side - 1);
    Bits bits;
    bits.Add({{0x2f, 8}, {last, 14}, {last, 14}, {0, 4}, {0, 2}, {1, 1}, {0, 3}, {0, 1}});
    // The first alphabet has 24 letters more than the second, for the lengths of copies, and they
    // get no word.
    for (const int others : {24, 0}) // a number has two bytes, each of them 256 letters of the same length
        bits.Add({{0, 1}, {8, 4}, {0, 6}, {1, 3}, {0, 24}, {1, 3}, {0, 1}}).Add({{1, 1}}, 256).Add({{0, 1}}, others);
    bits.Add({{1, 4}}, 3);
    // Letter 1 becomes 10000000, which is 128, and letter 6 becomes 96.
    const auto word = [](int letter) { // its highest bit comes first
        unsigned long word = 0;
        for (int bit = 0; bit < 8; ++bit)
            word = word << 1 | (letter >> bit & 1);
        return Bits::Number{word, 8};
    };
    // Each block names the table with its own number, low byte first; a side of 768 asks for 192 x
    // 192 = 36,864 of them.
    for (int block = 0; block < side / 4 * side / 4; ++block)
        bits.Add({word(block), word(block >> 8)});
    // Five codes of a single letter for each of 65,536 blocks, the most that can be numbered. A
    // single letter takes no bits, so nothing has to follow for the points themselves.
    const QByteArray packed = bits.Add({{1, 4}}, 5 << 16);
    if (!isTransparency)
        return Webp(PartOfWebp("VP8L", packed));
    QImage plain(side, side, QImage::Format_RGB32);
    plain.fill(Qt::gray);
    // ALPH goes without signature and sizes: 8 + 14 + 14 + 4 bits are 5 bytes. The 12 bytes cut
    // from the plain picture are RIFF, its size and WEBP, which Webp() writes anew.
    constexpr int beginning = 12, sizeOfPicture = 5;
    return Webp(PartOfWebp("VP8X", Bits().Add({{16, 32}, {last, 24}, {last, 24}})) +
                PartOfWebp("ALPH", '\1' + packed.sliced(sizeOfPicture)) + EncodeWebp(plain).sliced(beginning));
}

// Alone, on a larger sheet that lies on its side.
QByteArray OneThatMoves(const QImage& picture)
{
    const auto numbers = [](std::initializer_list<unsigned> numbers) {
        Bits bits;
        for (const auto number : numbers)
            bits.Add({{number, 24}});
        return QByteArray(bits);
    };
    const auto width = unsigned(picture.width()), height = unsigned(picture.height());
    // Sides are stored less one and places halved: a picture of 24 x 16 lies on a sheet of 34 x
    // 26, at 2, 4.
    return Webp(PartOfWebp("VP8X", QByteArray("\x1a\0\0\0", 4) + numbers({width + 9, height + 9})) +
                PartOfWebp("ANMF", numbers({1, 2, width - 1, height - 1, 0}) + '\0' + Lossless(picture).sliced(12)) +
                PartOfWebp("EXIF", QByteArray::fromHex("49492a0008000000010012010300010000000600000000000000")));
}

std::map<std::string, Input> AllInputs()
{
    QImage picture(24, 16, QImage::Format_RGBA8888);
    picture.fill(QColor(200, 100, 50, 128));
    picture.setColorSpace(QColorSpace::AdobeRgb);
    const auto as = [&](const char* format) {
        QBuffer buffer;
        picture.save(&buffer, format);
        return buffer.data();
    };
    const QTemporaryDir folder;
    const auto sound = [&](int format, int frames = 3000) {
        // Each sound overwrites the one before. The inner block closes the handle, so the file is
        // whole when it is read.
        const auto path = folder.filePath("sound");
        {
            SndfileHandle file(path.toStdString(), SFM_WRITE, format, 1, 22050);
            const std::vector<int16_t> samples(frames, 500);
            file.write(samples.data(), sf_count_t(samples.size()));
        }
        return ReadFile(path);
    };
    Bundle::Write(folder.filePath("bundle"), {{"a/lamp.json", QByteArray(900, '{')}, {"a/lamp.png", as("png")}});
    const auto vorbis = sound(SF_FORMAT_OGG | SF_FORMAT_VORBIS);
    // The third header, up to the next page. It is damaged alone and only then packed by
    // SoundWith(), which gives it pages with right checksums. It comes from a sound with one
    // channel at 22,050 Hz, as SoundWith() announces.
    const auto books = vorbis.indexOf("\5vorbis");
    const auto usualBooks = vorbis.sliced(books, vorbis.indexOf("OggS", books) - books);
    const auto atlas = ReadFile(Content + "animations/lantern/lantern.txt");
    const std::map<QString, QImage> pages{{"lantern.png", QImage(1024, 1024, QImage::Format_RGBA8888_Premultiplied)}};

    // The folder is deleted on return, so all samples are in memory by now, and the readers hold
    // atlas, json and pages by value because they are called later.
    return {{"slides", {{ReadFile(Content + "api/Data/Slides/104.json")}, ReadRecords<SlideDto>}},
        {"stories", {{ReadFile(Content + "api/Data/Stories.json")}, ReadRecords<StoryDto>}},
        {"letters", {{R"([{"mailID": 1, "status": 0, "date": "2024-05-01T00:00:00Z"}])"}, ReadLetters}},
        {"film", {{SmallFilm(), ReadFile(Content + "media/video/ballroom.webm"),
                      ReadFile(SOURCE_FOLDER "/tests/story/stage/cut_wide.mp4")},
                     OnlyPictures}},
        {"bundle", {{ReadFile(folder.filePath("bundle"))}, ReadAssets}},
        {"picture", {{EncodeWebp(picture), Lossless(picture), as("png"), as("jpg"), OneThatMoves(picture)}, Draw}},
        {"sound", {{sound(SF_FORMAT_WAV | SF_FORMAT_PCM_16), sound(SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1), vorbis,
                       sound(SF_FORMAT_FLAC | SF_FORMAT_PCM_16), ReadFile(Content + "media/audio/sound/choice.mp3")},
                      Loop}},
        {"long sound",
            {{sound(SF_FORMAT_WAV | SF_FORMAT_PCM_U8, 250'000), sound(SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 250'000),
                 sound(SF_FORMAT_OGG | SF_FORMAT_VORBIS, 250'000)},
                Loop}},
        {"code books", {{usualBooks}, [](auto& books) { Loop(SoundWith(books)); }}},
        {"skeleton", {{ReadFile(Content + "animations/lantern/lantern.json")},
                         [=](auto& json) { Animate(ReadSkeleton(json, atlas, pages)); }}},
        {"atlas", {{atlas}, [=, json = ReadFile(Content + "animations/lantern/lantern.json")](
                                auto& damaged) { Animate(ReadSkeleton(json, damaged, pages)); }}},
        {"markup", {{"<b>Vera</b> <i>sat</i> <color=#ff0000>down</color><br><link=\"lamp\">there</link> & <img src=x>"},
                       ReadMarkup}}};
}

QByteArray Damage(QByteArray bytes, std::mt19937& chance)
{
    static const QByteArray pieces[] = {"\xef\xbb\xbf", "\\ud83d", "1e999", "-1", "null", "\"", "{", "[", ",",
        "<link=\"", "</b>", ">", QByteArray(4, '\xff'), QByteArray(4, '\0'), QByteArray("\x7f\xff\xff\xff", 4)};
    // mt19937 gives the same numbers everywhere, which the standard distributions don't promise,
    // so with the plain remainder a seed means the same damage on each machine. The count must be
    // above 0.
    const auto pick = [&](qsizetype count) { return qsizetype(chance() % size_t(count)); };
    for (auto changes = 1 + pick(4); changes > 0 && !bytes.isEmpty(); --changes) {
        // Most of a format's own words stand at its beginning.
        const auto at = pick(pick(2) ? bytes.size() : std::min<qsizetype>(bytes.size(), 64));
        // 4 and 5 both go to the default, so changing a single byte is twice as likely as any
        // other damage.
        switch (pick(6)) {
        case 0: bytes.insert(at, pieces[pick(std::size(pieces))]); break;
        case 1: bytes.remove(at, 1 + pick(16)); break;
        case 2: bytes.insert(at, bytes.mid(pick(bytes.size()), 32)); break;
        case 3: bytes.replace(at, 4, pieces[pick(std::size(pieces))]); break;
        default: bytes[at] = char(chance());
        }
    }
    // One time in eight the end is cut off, and nothing at all may be left.
    return pick(8) ? bytes : bytes.left(pick(bytes.size() + 1));
}

qint64 MemoryInUse()
{
    QFile pages("/proc/self/statm");
    // The second number is that of the pages in memory. Where the file can't be opened, each
    // measurement is 0 and the limit on memory can't be broken.
    return pages.open(QFile::ReadOnly) ? pages.readAll().split(' ').at(1).toLongLong() * 4096 : 0;
}

qint64 PeakOf(const std::function<void()>& read)
{
    const auto before = MemoryInUse();
    auto peak = before;
    std::jthread watch([&](const std::stop_token& stop) {
        while (!stop.stop_requested())
            peak = std::max(peak, MemoryInUse());
    });
    read();
    // Assigning an empty thread asks the watcher to stop and waits for it, so peak is no longer
    // written when it is read below. If read() throws, the destructor does the same.
    watch = {};
    return peak - before;
}

QByteArray ZipOf(const std::map<QByteArray, QByteArray>& files, int method)
{
    const QTemporaryDir folder;
    const auto path = folder.filePath("zip");
    auto* archive = zip_open(path.toUtf8(), ZIP_CREATE, nullptr);
    for (const auto& [name, bytes] : files) {
        // The archive only points to the bytes until zip_close(), so the caller's map has to
        // outlive it.
        const auto index =
            zip_file_add(archive, name, zip_source_buffer(archive, bytes.constData(), size_t(bytes.size()), 0), 0);
        zip_set_file_compression(archive, zip_uint64_t(index), method, 0);
    }
    zip_close(archive);
    return ReadFile(path);
}

double ProcessorSeconds() // of this thread
{
    timespec time{};
    // Neither waiting nor the watcher of PeakOf() counts, and nor would work that a reader hands
    // to other threads.
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

TEST(SmallInputTest, CostsLittle)
{
    // 200,000 records in 600,001 bytes. The ten tables below hold two million of them together.
    const QByteArray records = '[' + QByteArray("{},").repeated(199'999) + "{}]";
    std::map<QByteArray, QByteArray> tables;
    for (const auto* name : {"costumes", "sliced_costumes", "hairstyles", "appearances", "accessories", "makeup",
             "characters", "items", "glossary_articles", "stat_groups"})
        tables[name + QByteArray("_config.json")] = records;
    QByteArray attributes;
    // Numbers to the base of 36 keep the names different, as XML demands, and short: an attribute
    // has at most nine bytes, which makes less than 990,000 in all.
    for (int i = 0; i < 110'000; ++i)
        attributes += " a" + QByteArray::number(i, 36) + "=''";
    const auto decode = [](const QByteArray& bytes) { DecodeSound(bytes, "sound"); };
    // Unpacked once, 80 MiB stay below the limit of 130 MiB; a second copy would break it.
    const QByteArray nothing(80 << 20, '\0');
    // Inputs with this reader must be decoded, while the others may also be refused.
    const auto decodeWhole = [](const QByteArray& bytes) { EXPECT_NO_THROW(DecodeImage(bytes)); };
    // The one with 16 bits unpacks to 2480 x 3508 x 8, nearly 70 million bytes, so two whole
    // copies of it would already be above the limit on memory.
    const auto drawing = [](QSize size, QImage::Format kind, const char* format) {
        QImage plain(size, kind);
        plain.fill(QColor(200, 100, 50, 128));
        plain.setColorSpace(QColorSpace::DisplayP3);
        QBuffer picture;
        QImageWriter writer(&picture, format);
        writer.setProgressiveScanWrite(true);
        writer.write(plain);
        return picture.data();
    };
    const struct
    {
        const char* what;
        QByteArray bytes;
        std::function<void(const QByteArray&)> read;
    } inputs[] = {
        {"boxes within boxes", Box("ftyp", "") + QByteArray("\0\0\0\0moov", 8).repeated(100'000), OnlyPictures},
        {"elements within elements",
            "\x1a\x45\xdf\xa3\x80\x18\x53\x80\x67\xff" +
                QByteArray("\xa0\x01\xff\xff\xff\xff\xff\xff\xff").repeated(90'000),
            OnlyPictures},
        {"tables of empty records", ZipOf(tables, ZIP_CM_DEFLATE), ReadTables},
        {"letters of members", "[{" + QByteArray(R"("a":{},)").repeated(140'000) + R"("a":0}])",
            ReadRecords<Json::Value>},
        {"empty letters", records, ReadLetters},
        {"slides that are null", '[' + QByteArray("null,").repeated(190'000) + "null]", ReadRecords<SlideDto>},
        {"texts within texts", QByteArray("<a>").repeated(340'000),
            [](auto& bytes) { BundleXmlParser::Parse(bytes, "texts"); }},
        {"a text's element of attributes", "<a" + attributes + "/>",
            [](auto& bytes) { BundleXmlParser::Parse(bytes, "texts"); }},
        {"a text's type that repeats itself",
            "<!DOCTYPE a [<!ENTITY b '" + QByteArray(4000, 'b') + "'>" +
                QByteArray("<!ATTLIST a c CDATA '&b;'>").repeated(20'000) + "]><a/>",
            [](auto& bytes) { BundleXmlParser::Parse(bytes, "texts"); }},
        {"a sound of code words", SoundWith(CodeBooks(100, 18, 1, 1)), decode},
        {"a sound that uses its words again and again", SoundWith(CodeBooks(1, 15, 15, 64)), decode},
        {"a table without an end",
            ZipOf({{"items_config.json", '[' + QByteArray(R"({"a":1},)").repeated(700'000)}}, ZIP_CM_DEFLATE),
            ReadTables},
        {"a drawing that comes ever finer", drawing({4000, 4000}, QImage::Format_RGB32, "jpg"), decodeWhole},
        {"a drawing with 16 bits for each colour", drawing({2480, 3508}, QImage::Format_RGBA64, "png"), decodeWhole},
        {"a picture of code tables", PictureOfTables(768), Draw},
        {"a zip of nothing", ZipOf({{"a.png", nothing}}, ZIP_CM_DEFLATE), ReadAssets},
        {"one packed in an unusual way", ZipOf({{"a.png", nothing}}, ZIP_CM_BZIP2), ReadAssets},
    };
    for (const auto& [what, bytes, read] : inputs) {
        ASSERT_LT(bytes.size(), 1 << 20) << what;
        double seconds = 0;
        const auto peak = PeakOf([&] {
            // Measured inside the function that PeakOf() runs, up to behind the catch, so that the
            // cost of a refusal counts too.
            const auto before = ProcessorSeconds();
            try {
                read(bytes);
            } catch (const std::runtime_error&) {
            }
            seconds = ProcessorSeconds() - before;
        });
        EXPECT_LT(peak, 130 << 20) << what;
        EXPECT_LT(seconds, 10) << what << ", even with sanitizers";
    }
}

TEST(SmallInputTest, PicturesHaveNoMoreCodeTablesThanEncodersMake)
{
    // A side of 200 asks for 2500 tables and is taken; 208 asks for 52 x 52 = 2704 and is refused,
    // in colours and in transparency alike.
    for (const bool isTransparency : {false, true}) {
        EXPECT_EQ(DecodeImage(PictureOfTables(200, isTransparency)).width(), 200); // 50 x 50
        EXPECT_THROW(DecodeImage(PictureOfTables(208, isTransparency)), ImageError);
    }
}

// What encoders never write may take minutes, though hardly a sample comes of it.
TEST(SmallInputTest, AnOggFileIsReadAsEncodersWriteIt)
{
    const auto usual = SoundWith(CodeBooks(1, 1, 1, 1));
    // Each packet of sound has a page of its own, so a cut at these places takes away exactly one:
    // the last or the one before it.
    const auto lastPage = usual.lastIndexOf("OggS"), pageBefore = usual.lastIndexOf("OggS", lastPage - 1);
    const char *good = "", *refused = "sound: this is no sound for the game, too long, or a part of it is missing";
    // The Opus packets of two bytes hold six blocks of 960 samples each, while their time grows by
    // 960 only: 7500 of them tell of 150 seconds and hold 900.
    const std::tuple<const char*, QByteArray, const char*> cases[] = {{"mono", usual, good},
        {"stereo", SoundWith(CodeBooks(1, 1, 1, 1, 1), 2), good}, {"Opus", OpusOf(1, 1), good},
        {"another sound and a tag behind it", usual + usual + "TAG", good},
        {"two pairs of two channels", SoundWith(CodeBooks(1, 1, 1, 1, 2), 2), refused},
        {"words without values", SoundWith(CodeBooks(1, 1, 0, 1)), refused},
        {"a large table of words for each residue", SoundWith(CodeBooks(1, 13, 13, 64)), refused},
        {"255 streams for a channel", OpusOf(1, 255), refused},
        {"Opus with more samples than its times tell", OpusOf(1, 1, 7500, "\xfb\6"), refused},
        {"a page missing", usual.first(pageBefore) + usual.sliced(lastPage), refused},
        {"the last page missing", usual.first(lastPage), refused},
        {"time that runs backwards", SoundWith(CodeBooks(1, 1, 1, 1), 1, -128), refused},
        {"nine channels", SoundWith(CodeBooks(1, 1, 1, 1), 9), refused}};
    for (const auto& [what, bytes, told] : cases)
        try {
            // Success is compared with the empty text and a refusal with its message, so the wrong
            // outcome fails either way.
            DecodeSound(bytes, "sound");
            EXPECT_STREQ("", told) << what;
        } catch (const SoundError& error) {
            EXPECT_STREQ(error.what(), told) << what;
        }
}

// DAMAGED_ROUNDS=100000 for many more, DAMAGED_SEED=17 DAMAGED_ROUNDS=1 for one again.
TEST(DamagedInputTest, IsPlayedOrRefused)
{
    FrameLoop loop;
    const int first = Setting("DAMAGED_SEED", 1), rounds = Setting("DAMAGED_ROUNDS", 150);
    for (const auto& [name, input] : AllInputs()) {
        // Whole samples come first and must be read: if they were refused already, refusals
        // further down would say nothing about damage.
        for (const auto& sample : input.samples)
            EXPECT_NO_THROW(input.read(sample)) << name;
        for (int seed = first; seed < first + rounds; ++seed) {
            SCOPED_TRACE(name + ", DAMAGED_SEED=" + std::to_string(seed));
            // A new generator for each seed lets one round be repeated alone. The order of the
            // samples counts, though, as each takes up the generator where the one before has left
            // it.
            std::mt19937 chance{unsigned(seed)};
            for (const auto& sample : input.samples)
                try {
                    input.read(Damage(sample, chance));
                } catch (const std::runtime_error&) {
                }
        }
    }
}

} // namespace
