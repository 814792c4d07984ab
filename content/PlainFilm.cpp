/*
 * Writes coded pictures into a Matroska film held in memory. Begin writes the head, with zeros for
 * numbers that aren't known yet, and remembers where those numbers end. Add holds each picture
 * back until the next one comes, because a picture is written together with the time that follows
 * it. Finish writes the last picture, fills in the numbers and puts the index between the head and
 * the clusters. So the order is Begin, Add for each picture, then Finish once.
 */
#include "content/PlainFilm.h"

#include "content/Films.h"
#include "content/Matroska.h"
#include "platform/ContentBudget.h"

#include <QtEndian>

namespace Code {

namespace {

constexpr int BytesOfName = 4, BytesOfSize = 8; // of a cluster

// A size takes eight bytes whatever its value, so that one written as 0 can be overwritten later
// without moving anything. The set bit 56 is Matroska's mark for that width: 5 becomes 01 00 00 00
// 00 00 00 05.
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

// A name is written without its leading zero bytes: 0xA3 has 24 zero bits in front, so three bytes
// are dropped and one remains.
QByteArray Part(int name, const QByteArray& content)
{
    const auto bytes = ToBytes(name);
    return bytes.sliced(std::countl_zero(uint(name)) / 8) + ToSize(content.size()) + content;
}

QByteArray Numbers(const std::map<int, qint64>& numbers)
{
    QByteArray elements;
    for (const auto& [name, number] : numbers)
        elements += Part(name, ToBytes(number));
    return elements;
}

} // namespace

// Both allowances shrink in Add, whatever the film says of its own length.
PlainFilm::PlainFilm(qint64 bytes) : _bytes(bytes), _bytesLeft(bytes), _picturesLeft(ContentBudget::Packets(bytes)) {}

bool PlainFilm::Begin(const FilmKind& kind)
{
    using namespace Matroska;
    auto [head, read, pixel, isFullRange] = ReaderOfPictures(kind.name, kind.head);
    if (!read)
        return false;
    _read = std::move(read);
    auto numbers = kind.shape;
    // Matroska takes the shown shape, not that of a pixel: 720 by 576 with pixels of 16 by 15
    // becomes 11520 by 8640, which is 4 to 3.
    if (!numbers.contains(SeenWidth) && pixel.width() != pixel.height())
        numbers[SeenWidth] = numbers[Width] * pixel.width(), numbers[SeenHeight] = numbers[Height] * pixel.height();
    auto colours = kind.colours;
    if (colours.empty() && isFullRange) {
        const int usual = numbers[Height] > 576 ? 1 : 6; // as players take it
        colours = {{Mixing, usual}, {Brightness, usual}, {Primaries, usual}, {Range, 2}};
    }
    const auto shape = Numbers(numbers) + Part(Colours, Numbers(colours));
    const auto track = Numbers({{TrackNumber, 1}, {TrackId, 1}, {TrackType, 1}}) + Part(Kind, kind.name) +
                       Part(Head, head) + Part(Shape, shape);
    // Eight bytes of zeros, as wide as the numbers that Finish puts in their place.
    const auto empty = ToBytes(0.);
    _film = Part(File, Part(Format, "matroska")) + Part(Segment, {});
    // The end of the segment's size is also where its content begins. The index counts its places
    // from here.
    _segment = _film.size();
    _film.reserve(_bytes);
    _film += Part(Info, Numbers({{NanosecondsOfOne, 1'000'000}}) + Part(Length, empty));
    _length = _film.size();
    _film += Part(Tracks, Part(Track, track + Part(Unseen, empty) + Part(NanosecondsOfPicture, empty)));
    _lengthOfPicture = _film.size();
    // The length of a picture is the track's last part, so stepping back over it gives the end of
    // the number before it.
    _unseen = _lengthOfPicture - Part(NanosecondsOfPicture, empty).size();
    return true;
}

// Needs a successful Begin, as _read is empty until then and calling it would throw.
void PlainFilm::Add(QByteArrayView bytes, double time)
{
    constexpr double longest = 1e9; // eleven days
    constexpr int mostHidden = 16;
    constexpr qint64 oldest = 3'000; // players take what comes later than that for lost
    _bytesLeft -= bytes.size();
    auto picture = _read(bytes);
    _hidden = std::max(0ll, _hidden + picture.hidden);
    // The same bytes again and again, or pictures that are never shown, would take hours.
    if (_bytesLeft < 0 || --_picturesLeft < 0 || _hidden > mostHidden)
        throw FilmError("the film is damaged");
    _pixels = std::max(_pixels, picture.pixels);
    time = std::clamp(time, -longest, longest);
    _begin = _count ? _begin : time;
    // Times count from the first picture decoded. One that belongs before it is moved to 0.
    const auto after = std::max(0ll, std::llround(time - _begin));
    _last = std::max(_last, after);
    // After a picture at 10000, one at 6500 is 3500 behind and counts as lost, one at 7500
    // doesn't.
    _lost += _last - after > oldest;
    if (_count++ > 0)
        WriteNext(after);
    _next = std::move(picture), _timeOfNext = after;
}

void PlainFilm::WriteNext(qint64 timeOfFollowing)
{
    using namespace Matroska;
    constexpr qint64 usual = 1'000, farthest = 30'000; // two bytes tell a picture's time within its cluster
    constexpr char track = char(0x81), whole = char(0x80);
    const auto distance = _timeOfNext - _time, until = timeOfFollowing - _timeOfNext;
    // The first picture is indexed even if it isn't whole, so the index has an entry. Later ones
    // need to be whole and at least a second into their cluster.
    const bool isIndexed = _wholeOnes.empty() || (_next.isWhole && distance >= usual);
    // The distance has to fit a signed 16-bit number. A cluster begun just for that gets no entry
    // in the index.
    if (isIndexed || std::abs(distance) > farthest)
        BeginCluster(_timeOfNext);
    // Comes after BeginCluster, which sets the _cluster stored here.
    if (isIndexed)
        _wholeOnes.emplace(_timeOfNext, _cluster);
    const auto head = track + ToBytes(qint16(_timeOfNext - _time));
    // With 40 ms to the following picture a simple block does; with 2500 a group states the
    // length. A negative distance, from pictures decoded out of order, also ends up here.
    if (until < usual) {
        _film += Part(SimpleBlock, head + (_next.isWhole ? whole : '\0') + _next.bytes);
        return;
    }
    // Players take a long pause for an end, and lose what they were decoding, unless they are told of it.
    std::map<int, qint64> about{{MillisecondsOfBlock, until}};
    // A block in a group has no mark for whole pictures. Naming a former block tells that this one
    // depends on others.
    if (!_next.isWhole)
        about[FormerBlock] = 0;
    _film += Part(Group, Part(Block, head + '\0' + _next.bytes) + Numbers(about));
}

void PlainFilm::BeginCluster(qint64 time)
{
    // Must come first: it measures the old cluster by the film's present end.
    EndCluster();
    _time = time;
    _film += Part(Matroska::Cluster, {});
    _cluster = _film.size();
    _film += Part(Matroska::Time, ToBytes(time));
}

void PlainFilm::EndCluster()
{
    // 0 means that no cluster has begun yet.
    if (_cluster)
        Correct(_cluster, ToSize(_film.size() - _cluster));
}

// Overwrites as many bytes as the number has, ending at `end`, so all places remembered stay
// right.
void PlainFilm::Correct(qsizetype end, const QByteArray& number)
{
    _film.replace(end - number.size(), number.size(), number);
}

// Without an index players don't find the last picture.
QByteArray PlainFilm::Index(qsizetype moved) const
{
    using namespace Matroska;
    QByteArray entries;
    for (const auto& [time, cluster] : _wholeOnes) {
        // Steps back from the end of the cluster's size to the start of its name. With the cluster
        // at 500, the segment at 60 and an index of 100 bytes: 500 - 8 - 4 - 60 + 100 = 528.
        const auto begin = cluster - BytesOfSize - BytesOfName - _segment + moved;
        entries += Part(
            Entry, Numbers({{EntryTime, time}}) + Part(EntryPlace, Numbers({{EntryTrack, 1}, {EntryCluster, begin}})));
    }
    return Part(Matroska::Index, entries);
}

QByteArray PlainFilm::Finish()
{
    if (_count == 0)
        throw FilmError("the film has no pictures");
    if (_pixels > ContentBudget::FilmPixels(_bytes - _bytesLeft))
        throw TooLargeFilmError("the film's pictures are too large");
    // Of 100 pictures 10 may be lost, but not 11.
    if (_lost > _count / 10)
        throw SlowFilmError("the film's pictures are too rare");
    // It lasts as long as its pictures. One that said more would be waited for at its end.
    const double gap = _count > 1 ? double(_last) / double(_count - 1) : 100;
    WriteNext(_timeOfNext);
    Correct(_length, ToBytes(double(_last) + gap));
    // A film that begins at -80 ms has 80 ms to skip, written in nanoseconds. One that begins at 0
    // or later has none.
    Correct(_unseen, ToBytes(std::clamp(std::llround(-_begin), 0ll, _last) * 1'000'000));
    Correct(_lengthOfPicture, ToBytes(std::llround(gap * 1e6)));
    // Before the index goes in, as that shifts the clusters away from _cluster.
    EndCluster();
    // The index moves the clusters by its own size, which it must therefore know. Its numbers are
    // all eight bytes wide, so a trial with 0 has the right size.
    _film.insert(_lengthOfPicture, Index(Index(0).size()));
    // Last, since the segment's size includes the index.
    Correct(_segment, ToSize(_film.size() - _segment));
    return std::move(_film);
}

} // namespace Code
