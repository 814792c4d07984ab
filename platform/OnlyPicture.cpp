#include "platform/OnlyPicture.h"

#include "platform/ContentBudget.h"
#include "platform/Images.h"

#include <QScopeGuard>
#include <QtEndian>

#include <array>
#include <vector>

#include <zlib.h>

namespace Code {

namespace {

// Cameras note down a list of entries, each of twelve bytes.
int ReadTurn(QByteArrayView notes)
{
    constexpr QByteArrayView mark("Exif\0\0", 6);
    constexpr quint32 turn = 0x112;
    if (notes.startsWith(mark))
        notes = notes.sliced(mark.size());
    const bool isBigFirst = notes.startsWith('M');
    const auto number = [&](qint64 at, int bytes) { // past the end all are 0
        quint32 value = 0;
        for (int i = 0; i < bytes && at + bytes <= notes.size(); ++i)
            value = value << 8 | uchar(notes[at + (isBigFirst ? i : bytes - 1 - i)]);
        return value;
    };
    const qint64 list = number(4, 4), end = list + 2 + 12LL * number(list, 2);
    for (qint64 entry = list + 2; entry < end; entry += 12)
        if (const auto found = number(entry + 8, 2); number(entry, 2) == turn && found >= 1 && found <= 8)
            return int(found);
    return 1;
}

// Each part has its length before its name, and a checksum at its end.
std::vector<QByteArrayView> PartsOfPng(QByteArrayView png)
{
    constexpr qsizetype signature = 8, around = 12;
    std::vector<QByteArrayView> parts;
    for (auto rest = png.sliced(std::min(signature, png.size())); rest.size() >= around;) {
        parts.push_back(rest.first(std::min(rest.size(), around + qsizetype(qFromBigEndian<quint32>(rest.data())))));
        rest = rest.sliced(parts.back().size());
    }
    return parts;
}

// Without texts and profiles: nobody sees them, and a few kilobytes of them may unpack to gigabytes.
OnlyPicture OnlyPictureOfPng(const QByteArray& png)
{
    OnlyPicture picture{"png", png.left(8)};
    for (const auto part : PartsOfPng(png)) {
        const auto name = part.sliced(4, 4);
        const bool isNeeded = name.front() >= 'A' && name.front() <= 'Z'; // PNG marks needed parts by a capital
        if (isNeeded || name == "tRNS")
            picture.bytes += part;
        if (name == "IHDR")
            picture.isDeep = part.size() > 16 && part[16] == 16; // bits of each colour
        if (name == "eXIf")
            picture.turn = ReadTurn(part.sliced(8));
    }
    return picture;
}

// Where a JPEG's next part begins: with 0xff and its name. Among pixels, too, there is 0xff, before a zero or a mark
// from which they can be read anew.
qsizetype FindPartOfJpeg(const QByteArray& jpeg, qsizetype from)
{
    for (auto at = jpeg.indexOf('\xff', from); at >= 0 && at + 1 < jpeg.size(); at = jpeg.indexOf('\xff', at + 1))
        if (const auto name = uchar(jpeg[at + 1]); name >= 0xc0 && name < 0xff && (name < 0xd0 || name > 0xd7))
            return at;
    throw ImageError("the picture is cut off");
}

// Without remarks, each of which costs more time than the last, and without the film that phones put behind a picture.
// One with arithmetic coding, which takes a hundred times as long, is left without its frame: nothing decodes it.
OnlyPicture OnlyPictureOfJpeg(const QByteArray& jpeg)
{
    constexpr char scan = '\xda', notes = '\xe1', profile = '\xe2', end = '\xd9';
    constexpr QByteArrayView frames = "\xc0\xc1\xc2", others = "\xc4\xdb\xdd\xe0\xee"; // tables, kinds of colours
    OnlyPicture picture{"jpg", jpeg.left(2)};
    int scans = 0;
    bool hasNotes = false, hasProfile = false;
    for (qsizetype at = FindPartOfJpeg(jpeg, 2), next = 0; jpeg[at + 1] != end; at = next) {
        const char name = jpeg[at + 1];
        // Where no length follows, no part does, either.
        const auto length = qFromBigEndian<quint16>(jpeg.data() + std::min(at + 2, jpeg.size() - 2));
        const auto pixels = at + 2 + std::max<qsizetype>(2, length);
        next = FindPartOfJpeg(jpeg, pixels);
        const auto part = QByteArrayView(jpeg).sliced(at, (name == scan ? next : pixels) - at);
        const auto content = part.sliced(std::min<qsizetype>(4, part.size()));
        const bool isFrame = frames.contains(name);
        if (name == scan && ++scans > ContentBudget::Scans) // nothing stops Qt while it decodes
            throw ImageError("the picture has too many scans");
        if (isFrame || name == scan || others.contains(name))
            picture.bytes += part;
        picture.isDeep |= isFrame && content.size() > 5 && content[5] == 4; // colours
        if (name == notes && !hasNotes && content.startsWith("Exif"))
            hasNotes = true, picture.turn = ReadTurn(content);
        hasProfile |= name == profile && content.startsWith("ICC_PROFILE");
    }
    picture.isForPrint = picture.isDeep && hasProfile;
    picture.bytes += "\xff\xd9";
    return picture;
}

// Three bytes, the lowest first.
int NumberInWebp(QByteArrayView at)
{
    return uchar(at[0]) | uchar(at[1]) << 8 | uchar(at[2]) << 16;
}

// A picture's transparency may come apart, before its colours. Each part has its length behind its name.
void ReadWebp(QByteArrayView parts, OnlyPicture& picture)
{
    constexpr qsizetype head = 8, sheet = 10, frame = 16;
    for (bool hasColours = false; parts.size() > head;) {
        const auto name = parts.first(4);
        const auto length = std::min<qsizetype>(qFromLittleEndian<quint32>(parts.data() + 4), parts.size() - head);
        const auto whole = parts.first(std::min(head + length + length % 2, parts.size()));
        const auto content = parts.sliced(head, length);
        parts = parts.sliced(whole.size());
        if (name == "EXIF")
            picture.turn = ReadTurn(content);
        else if (name == "VP8X" && length >= sheet)
            picture.sheet = {NumberInWebp(content.sliced(4)) + 1, NumberInWebp(content.sliced(7)) + 1};
        else if (name == "ANMF" && length > frame) {
            if (!picture.place.isNull())
                throw MovingPictureError("the picture moves");
            picture.place = {2 * NumberInWebp(content), 2 * NumberInWebp(content.sliced(3)),
                NumberInWebp(content.sliced(6)) + 1, NumberInWebp(content.sliced(9)) + 1};
            ReadWebp(content.sliced(frame), picture);
        } else if (!hasColours && (name == "ALPH" || name.startsWith("VP8"))) {
            picture.bytes += whole;
            hasColours = name != "ALPH";
        }
    }
}

OnlyPicture OnlyPictureOfWebp(const QByteArray& webp)
{
    constexpr qsizetype beginning = 12;
    OnlyPicture picture{"webp"};
    ReadWebp(QByteArrayView(webp).sliced(beginning), picture);
    return picture;
}

} // namespace

OnlyPicture OnlyPictureOf(const QByteArray& file)
{
    if (file.startsWith("RIFF") && file.mid(8, 7) == "WEBPVP8")
        return OnlyPictureOfWebp(file);
    if (file.startsWith("\x89PNG"))
        return OnlyPictureOfPng(file);
    if (file.startsWith("\xff\xd8"))
        return OnlyPictureOfJpeg(file);
    throw ImageError("this is no picture");
}

void CheckRows(QByteArrayView png, QSize whole)
{
    const auto most = 8 * (qint64(whole.width()) + 1) * whole.height(); // no pixel takes more than eight bytes
    z_stream unpacking{};
    inflateInit(&unpacking);
    const auto end = qScopeGuard([&] { inflateEnd(&unpacking); });
    std::array<Bytef, 1 << 16> rows;
    for (const auto part : PartsOfPng(png)) {
        if (part.sliced(4, 4) != "IDAT")
            continue;
        unpacking.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(part.data() + 8));
        unpacking.avail_in = uInt(part.size() - 12);
        do {
            unpacking.next_out = rows.data();
            unpacking.avail_out = uInt(rows.size());
            const int result = inflate(&unpacking, Z_NO_FLUSH);
            if (result != Z_OK && result != Z_BUF_ERROR) // that only wants the next part
                return;
            if (qint64(unpacking.total_out) > most)
                throw ImageError("the picture has more rows than it says");
        } while (unpacking.avail_out == 0);
    }
}

} // namespace Code
