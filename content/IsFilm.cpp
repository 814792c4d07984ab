#include "content/IsFilm.h"

#include "platform/ContentBudget.h"

#include <QtEndian>

#include <functional>

namespace Code {

namespace {

constexpr qint64 NoFilm = std::numeric_limits<qint64>::max();

// What stands in a film is packed into each other: a name, a size, the content.
using Take = std::function<void(quint32 name, QByteArrayView content)>;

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
    const auto length = first ? std::countl_zero(uchar(first)) + 1 : 9;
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

void ForEachElement(QByteArrayView in, const Take& take)
{
    while (!in.isEmpty()) {
        const auto name = quint32(ReadNumber(in, true));
        const auto size = std::min(ReadNumber(in, false), quint64(in.size())); // of a live one it is unknown, and huge
        take(name, in.first(qsizetype(size)));
        in = in.sliced(qsizetype(size));
    }
}

qint64 CountPixelsOfMp4(QByteArrayView in, int level = 0)
{
    if (level > ContentBudget::FilmLevels)
        return NoFilm;
    qint64 most = 0;
    ForEachBox(in, [&](quint32 name, QByteArrayView content) {
        switch (name) {
        case 0x6d6f6f76: // moov
        case 0x7472616b: // trak
        case 0x6d646961: // mdia
        case 0x6d696e66: // minf
        case 0x7374626c: // stbl
            most = std::max(most, CountPixelsOfMp4(content, level + 1));
            break;
        case 0x73747364: // stsd
            ForEachBox(content.sliced(std::min<qsizetype>(8, content.size())), [&](quint32, QByteArrayView format) {
                if (format.size() >= 28) // of a sound the second number is 0
                    most = std::max<qint64>(most, qint64(qFromBigEndian<quint16>(format.data() + 24)) *
                                                      qFromBigEndian<quint16>(format.data() + 26));
            });
        }
    });
    return most;
}

qint64 CountPixelsOfWebm(QByteArrayView in, int level = 0)
{
    if (level > ContentBudget::FilmLevels)
        return NoFilm;
    qint64 most = 0, width = 1, height = 0;
    ForEachElement(in, [&](quint32 name, QByteArrayView content) {
        const auto number = [&] {
            quint64 read = 0;
            for (const char byte : content.first(std::min<qsizetype>(content.size(), 4)))
                read = read << 8 | uchar(byte);
            return qint64(read);
        };
        switch (name) {
        case 0x18538067: // segment
        case 0x1654ae6b: // tracks
        case 0xae:       // track
        case 0xe0:       // its picture
            most = std::max(most, CountPixelsOfWebm(content, level + 1));
            break;
        case 0xb0: width = std::min<qint64>(number(), 1 << 20); break;
        case 0xba: height = std::min<qint64>(number(), 1 << 20);
        }
    });
    return std::max(most, width * height);
}

bool IsWebm(const QByteArray& bytes)
{
    return bytes.startsWith("\x1a\x45\xdf\xa3");
}

qint64 CountPixels(const QByteArray& bytes)
{
    return IsWebm(bytes) ? CountPixelsOfWebm(bytes) : CountPixelsOfMp4(bytes);
}

bool BeginsLikeFilm(const QByteArray& bytes)
{
    return IsWebm(bytes) || bytes.mid(4, 4) == "ftyp";
}

} // namespace

bool BeginsLikeMedia(const QByteArray& bytes)
{
    const QByteArray beginnings[] = {"RIFF", "\x89PNG", "\xff\xd8", "ID3", "OggS", "fLaC"};
    const bool isMp3 = bytes.size() > 1 && uchar(bytes[0]) == 0xff && uchar(bytes[1]) >= 0xe0;
    return isMp3 || BeginsLikeFilm(bytes) ||
           std::ranges::any_of(beginnings, [&](const QByteArray& one) { return bytes.startsWith(one); });
}

bool IsFilm(const QByteArray& bytes)
{
    return BeginsLikeFilm(bytes) && CountPixels(bytes) != NoFilm;
}

bool IsTooLargeFilm(const QByteArray& bytes)
{
    return CountPixels(bytes) > ContentBudget::FilmPixels(bytes.size());
}

} // namespace Code
