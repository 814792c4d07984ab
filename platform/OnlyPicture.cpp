#include "platform/OnlyPicture.h"

#include "platform/ContentBudget.h"
#include "platform/Images.h"

#include <QColorSpace>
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

// It stands behind its name and how it is packed, and is cut off where it is longer than any that can be read.
QByteArray UnpackProfile(QByteArrayView packed)
{
    packed = packed.sliced(std::min(packed.indexOf('\0') + 2, packed.size()));
    uLongf size = ContentBudget::ColourProfile;
    QByteArray profile(qsizetype(size), '\0');
    uncompress(reinterpret_cast<Bytef*>(profile.data()), &size, reinterpret_cast<const Bytef*>(packed.data()),
        uLong(packed.size()));
    return profile.first(qsizetype(size));
}

// Without texts: nobody sees them, and a few kilobytes of them may unpack to gigabytes.
OnlyPicture OnlyPictureOfPng(const QByteArray& png)
{
    OnlyPicture picture{"png", png.left(8)};
    for (const auto part : PartsOfPng(png)) {
        const auto name = part.sliced(4, 4), content = part.sliced(8).chopped(4);
        const bool isNeeded = name.front() >= 'A' && name.front() <= 'Z'; // PNG marks needed parts by a capital
        if (isNeeded || name == "tRNS")
            picture.bytes += part;
        if (name == "iCCP" && picture.profile.isEmpty())
            picture.profile = UnpackProfile(content);
        if (name == "eXIf")
            picture.turn = ReadTurn(content);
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

// Where its colours come one after another, or ever finer, all are kept until the last has come: two bytes for each
// value, beside the picture itself. Some colours may have fewer values than pixels.
int BytesOfPixel(QByteArrayView frame)
{
    constexpr qsizetype head = 6, colour = 3;
    int values = 0, across = 1, down = 1;
    for (auto at = head; at + colour <= frame.size(); at += colour) {
        const int inRow = uchar(frame[at + 1]) >> 4, rows = frame[at + 1] & 15;
        values += inRow * rows;
        across = std::max(across, inRow), down = std::max(down, rows);
    }
    return 4 + 2 * values / (across * down);
}

// Without remarks, each of which costs more time than the last, and without the film that phones put behind a picture.
// One with arithmetic coding, which takes a hundred times as long, is left without its frame: nothing decodes it.
OnlyPicture OnlyPictureOfJpeg(const QByteArray& jpeg)
{
    constexpr char scan = '\xda', notes = '\xe1', profile = '\xe2', end = '\xd9', everFiner = '\xc2';
    constexpr qsizetype headOfProfile = 14;
    constexpr QByteArrayView frames = "\xc0\xc1\xc2", others = "\xc4\xdb\xdd\xe0\xee"; // tables, kinds of colours
    OnlyPicture picture{"jpg", jpeg.left(2)};
    int scans = 0, colours = 0, bytesOfKept = 0;
    bool hasNotes = false;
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
        if (isFrame && content.size() > 5)
            colours = name == everFiner ? INT_MAX : uchar(content[5]), bytesOfKept = BytesOfPixel(content);
        if (name == scan && !content.isEmpty() && uchar(content[0]) < colours) // not all at once
            picture.bytesOfPixel = std::max(picture.bytesOfPixel, bytesOfKept);
        if (name == notes && !hasNotes && content.startsWith("Exif"))
            hasNotes = true, picture.turn = ReadTurn(content);
        if (name == profile && picture.profile.isEmpty() && content.startsWith("ICC_PROFILE"))
            picture.profile = content.sliced(std::min(headOfProfile, content.size())).toByteArray();
    }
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
        else if (name == "ICCP")
            picture.profile = content.first(std::min(content.size(), ContentBudget::ColourProfile)).toByteArray();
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

std::optional<QColorTransform> ToScreen(const QByteArray& profile)
{
    if (profile.isEmpty())
        return QColorTransform();
    constexpr int nearlyWhite = 240;
    const auto colours = QColorSpace::fromIccProfile(profile);
    const auto toScreen = colours.transformationToColorSpace(QColorSpace::SRgb);
    // In a damaged one white isn't white.
    const bool isSound = colours.isValid() && qGray(toScreen.map(qRgb(255, 255, 255))) > nearlyWhite;
    return isSound ? std::optional(toScreen) : std::nullopt;
}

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
