#include "content/PlainFilm.h"

#include "content/Films.h"
#include "content/Matroska.h"
#include "platform/ContentBudget.h"

#include <QtEndian>

namespace Code {

namespace {

constexpr int BytesOfSize = 8;

QByteArray ToSize(qsizetype size)
{
    QByteArray bytes(BytesOfSize, '\0');
    qToBigEndian(quint64(size) | 1ull << 7 * BytesOfSize, bytes.data());
    return bytes;
}

template <class Number>
QByteArray ToBytes(Number number)
{
    QByteArray bytes(sizeof(Number), '\0');
    qToBigEndian(number, bytes.data());
    return bytes;
}

QByteArray Element(int name, const QByteArray& content)
{
    const auto bytes = ToBytes(name);
    return bytes.sliced(std::countl_zero(uint(name)) / 8) + ToSize(content.size()) + content;
}

QByteArray Numbers(const std::map<int, qint64>& numbers)
{
    QByteArray elements;
    for (const auto& [name, number] : numbers)
        elements += Element(name, ToBytes(number));
    return elements;
}

} // namespace

PlainFilm::PlainFilm(qint64 bytes) : _bytesLeft(bytes), _picturesLeft(ContentBudget::Packets(bytes)) {}

bool PlainFilm::Begin(const FilmKind& kind)
{
    using namespace Matroska;
    _read = ReaderOfPictures(kind.name, kind.head);
    if (!_read)
        return false;
    const auto shape = Numbers(kind.shape) + Element(Colours, Numbers(kind.colours));
    const auto track = Numbers({{TrackNumber, 1}, {TrackId, 1}, {TrackType, 1}}) + Element(Kind, kind.name) +
                       Element(Head, kind.head) + Element(Shape, shape);
    const auto empty = ToBytes(0.);
    _film = Element(File, Element(Format, "matroska")) + Element(Segment, {});
    _segment = _film.size();
    _film.reserve(_bytesLeft);
    _film += Element(Info, Numbers({{NanosecondsOfOne, 1'000'000}}) + Element(Length, empty));
    _length = _film.size();
    _film += Element(Tracks, Element(Track, track + Element(NanosecondsOfPicture, empty)));
    _lengthOfPicture = _film.size();
    return true;
}

void PlainFilm::Add(QByteArrayView bytes, double time)
{
    constexpr double longest = 1e9;        // eleven days
    constexpr qint64 farthest = 30'000; // two bytes tell a picture's time within its cluster
    constexpr char track = char(0x81), whole = char(0x80);
    _bytesLeft -= bytes.size();
    if (_bytesLeft < 0 || --_picturesLeft < 0) // the same bytes again and again would take hours
        throw FilmError("the film is damaged");
    const auto picture = _read(bytes);
    _pixels = std::max(_pixels, picture.pixels);
    time = std::clamp(time, 0., longest); // what was cut off at the beginning may still be needed
    _begin = _count ? _begin : time;
    const auto after = std::max(0ll, std::llround(time - _begin));
    _last = std::max(_last, after);
    if (_count++ == 0 || picture.isWhole || std::abs(after - _time) > farthest)
        BeginCluster(after);
    _film += char(Matroska::SimpleBlock) + ToSize(4 + bytes.size() + picture.end.size()) + track +
             ToBytes(qint16(after - _time)) + (picture.isWhole ? whole : '\0');
    _film.append(bytes).append(picture.end);
}

void PlainFilm::BeginCluster(qint64 time)
{
    EndCluster();
    _time = time;
    _film += Element(Matroska::Cluster, {});
    _cluster = _film.size();
    _film += Element(Matroska::Time, ToBytes(time));
}

void PlainFilm::EndCluster()
{
    if (_cluster)
        Correct(_cluster, ToSize(_film.size() - _cluster));
}

void PlainFilm::Correct(qsizetype end, const QByteArray& number)
{
    _film.replace(end - number.size(), number.size(), number);
}

QByteArray PlainFilm::Finish()
{
    if (_pixels > ContentBudget::FilmPixels(_film.size()))
        throw TooLargeFilmError("the film's pictures are too large");
    // It lasts as long as its pictures. One that said more would be waited for at its end.
    const double gap = _count > 1 ? double(_last) / double(_count - 1) : 100;
    Correct(_length, ToBytes(double(_last) + gap));
    Correct(_lengthOfPicture, ToBytes(std::llround(gap * 1e6)));
    EndCluster();
    Correct(_segment, ToSize(_film.size() - _segment));
    return std::move(_film);
}

} // namespace Code
