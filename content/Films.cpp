#include "content/Films.h"

#include "content/FilmPictures.h"
#include "platform/ContentBudget.h"

#include <QtEndian>

#include <map>
#include <set>

namespace Code {

namespace {

[[noreturn]] void FailToRead()
{
    throw FilmError("the film is damaged");
}

[[noreturn]] void FailToShow()
{
    throw FilmKindError("the film has no pictures in H.264, VP8 or VP9");
}

// Finds the pictures of a film, and makes all else that it holds empty space.
class FilmFile
{
protected:
    explicit FilmFile(QByteArray& film) : _film(film), _left(film.size()) { film.detach(); }

    void Empty(QByteArrayView part) { std::fill_n(Place(part), part.size(), '\0'); }
    char* Place(QByteArrayView part) { return _film.data() + (part.data() - _film.constData()); }
    void Look(quint64 at, quint64 size)
    {
        const auto all = quint64(_film.size());
        if ((_left -= qint64(std::max<quint64>(size, 1))) < 0) // the same bytes again and again would take hours
            FailToRead();
        if (at < all)
            _pictures.Look(QByteArrayView(_film).sliced(qsizetype(at), qsizetype(std::min(size, all - at))));
    }

    QByteArray& _film;
    FilmPictures _pictures;

private:
    qint64 _left;
};

struct Box
{
    QByteArrayView name, content;
    qsizetype head;
};

// An MP4 consists of boxes, which may hold further boxes. Each has a size, a name and its content.
std::vector<Box> ReadBoxes(QByteArrayView in)
{
    std::vector<Box> boxes;
    while (in.size() >= 8) {
        quint64 size = qFromBigEndian<quint32>(in.data()), head = 8;
        if (size == 1 && in.size() >= 16)
            size = qFromBigEndian<quint64>(in.data() + 8), head = 16;
        if (size == 0)
            size = quint64(in.size()); // to the end
        if (size < head || size > quint64(in.size()))
            FailToRead();
        const auto whole = in.first(qsizetype(size));
        boxes.push_back({in.sliced(4, 4), whole.sliced(qsizetype(head)), qsizetype(head)});
        in = in.sliced(whole.size());
    }
    return boxes;
}

QByteArrayView Find(QByteArrayView in, std::initializer_list<QByteArrayView> path)
{
    for (const auto name : path) {
        const auto boxes = ReadBoxes(in);
        const auto found = std::ranges::find(boxes, name, &Box::name);
        in = found == boxes.end() ? QByteArrayView() : found->content;
    }
    return in;
}

// Numbers of four bytes. Past the end all are 0.
struct Table
{
    QByteArrayView bytes{};

    quint64 Number(quint64 at) const
    {
        return at + 4 <= quint64(bytes.size()) ? qFromBigEndian<quint32>(bytes.data() + at) : 0;
    }
    quint64 Large(quint64 at) const { return Number(at) << 32 | Number(at + 4); }
    quint64 Count(int bytesOfOne) const { return std::min(Number(4), quint64(bytes.size() / bytesOfOne)); }
};

class Mp4Film : FilmFile
{
public:
    explicit Mp4Film(QByteArray& film) : FilmFile(film) {}
    FilmPictures Take();

private:
    void Keep(QByteArrayView name, QByteArrayView content);
    void Remove(const Box& box)
    {
        Empty(box.content);
        std::memcpy(Place(box.name), "free", 4);
    }
    bool TakeTrack(QByteArrayView track);
    void LookAtRows(QByteArrayView tables);
    bool LookAtPiece(QByteArrayView piece, quint64 begin);

    quint64 _track = 0, _usualSize = 0;
};

FilmPictures Mp4Film::Take()
{
    Keep("", _film);
    for (const auto& [name, content, head] : ReadBoxes(_film)) {
        const auto begin = quint64(content.data() - head - _film.constData());
        for (const auto& box : ReadBoxes(name == "moov" || name == "moof" ? content : QByteArrayView())) {
            if (box.name == "trak" && (!_pictures.IsEmpty() || !TakeTrack(box.content)))
                Remove(box);
            if (box.name == "traf" && (_pictures.IsEmpty() || !LookAtPiece(box.content, begin)))
                Remove(box);
        }
        for (const auto& usual : ReadBoxes(Find(name == "moov" ? content : QByteArrayView(), {"mvex"})))
            if (const Table table{usual.content}; usual.name == "trex" && table.Number(4) == _track)
                _usualSize = table.Number(16);
    }
    return _pictures;
}

// Removes everything that a player doesn't need to show pictures. Of each part only the first stays, except for those
// in `repeated`.
void Mp4Film::Keep(QByteArrayView name, QByteArrayView content)
{
    static const std::map<QByteArrayView, std::set<QByteArrayView>> needed{
        {"", {"ftyp", "moov", "moof", "mdat", "mfra"}}, {"moov", {"mvhd", "trak", "mvex"}}, {"mvex", {"trex"}},
        {"moof", {"mfhd", "traf"}}, {"traf", {"tfhd", "tfdt", "trun"}}, {"trak", {"tkhd", "edts", "mdia"}},
        {"edts", {"elst"}}, {"mdia", {"mdhd", "hdlr", "minf"}}, {"minf", {"vmhd", "stbl"}},
        {"stbl", {"stsd", "stts", "ctts", "stss", "stsc", "stsz", "stco", "co64"}},
        {"a kind of pictures", {"avcC", "vpcC", "colr", "pasp"}}};
    static const std::set<QByteArrayView> repeated{"mdat", "moof", "traf", "trun", "trak", "trex"};
    const auto parts = needed.find(name);
    if (parts == needed.end())
        return;
    std::set<QByteArrayView> seen;
    for (const auto& box : ReadBoxes(content))
        if (parts->second.contains(box.name) && (repeated.contains(box.name) || seen.insert(box.name).second))
            Keep(box.name, box.content);
        else
            Remove(box);
}

bool Mp4Film::TakeTrack(QByteArrayView track)
{
    const auto tables = Find(track, {"mdia", "minf", "stbl"}), kinds = Find(tables, {"stsd"});
    FilmPictures pictures;
    for (const auto& kind : ReadBoxes(kinds.sliced(std::min<qsizetype>(8, kinds.size())))) {
        const auto parts = kind.content.sliced(std::min<qsizetype>(78, kind.content.size()));
        if (!pictures.AddKind(kind.name, kind.name.startsWith("avc") ? Find(parts, {"avcC"}) : QByteArrayView()))
            return false;
        Keep("a kind of pictures", parts);
    }
    if (pictures.IsEmpty())
        return false;
    _pictures = pictures;
    const Table head{Find(track, {"tkhd"})}, film{Find(_film, {"moov", "mvhd"})};
    const bool isLong = head.Number(0) >> 24 == 1, isFilmLong = film.Number(0) >> 24 == 1;
    _track = head.Number(isLong ? 20 : 12);
    if (!isLong && !isFilmLong && film.bytes.size() > 20) // the film lasts as long as its pictures, not as its sound
        qToBigEndian(quint32(head.Number(20)), Place(film.bytes) + 16);
    LookAtRows(tables);
    return true;
}

// One table tells where rows of pictures begin, one how many stand in a row, from which row on, and one their sizes.
void Mp4Film::LookAtRows(QByteArrayView tables)
{
    const Table near{Find(tables, {"stco"})}, far{Find(tables, {"co64"})}, counts{Find(tables, {"stsc"})},
        sizes{Find(tables, {"stsz"})};
    if (!near.bytes.isEmpty() && !far.bytes.isEmpty())
        FailToRead();
    const auto all = sizes.Number(8);
    for (quint64 row = 0, kind = 0, picture = 0; row < near.Count(4) + far.Count(8); ++row) {
        while (kind + 1 < counts.Count(12) && counts.Number(8 + 12 * (kind + 1)) <= row + 1)
            ++kind;
        auto at = far.bytes.isEmpty() ? near.Number(8 + 4 * row) : far.Large(8 + 8 * row);
        for (auto left = counts.Number(12 + 12 * kind); left > 0 && picture < all; --left, ++picture) {
            const auto size = sizes.Number(4) ? sizes.Number(4) : sizes.Number(12 + 4 * picture);
            Look(at, size);
            at += size;
        }
    }
}

// Films may come in pieces that each tell of their own pictures. Flags say what is told.
bool Mp4Film::LookAtPiece(QByteArrayView piece, quint64 begin)
{
    const Table head{Find(piece, {"tfhd"})};
    if (head.Number(4) != _track)
        return false;
    const auto bytesOf = [](quint64 flags, quint64 which) { return 4 * quint64(std::popcount(flags & which)); };
    const auto flags = head.Number(0);
    const bool tellsBegin = flags & 1, tellsSize = flags & 0x10;
    if (tellsBegin)
        begin = head.Large(8);
    const auto usualSize = tellsSize ? head.Number(8 + 8 * tellsBegin + bytesOf(flags, 0x0a)) : _usualSize;
    auto at = begin;
    for (const auto& box : ReadBoxes(piece)) {
        const Table run{box.name == "trun" ? box.content : QByteArrayView()};
        const auto told = run.Number(0);
        if (told & 1)
            at = begin + quint64(qint32(run.Number(8)));
        const auto first = 8 + bytesOf(told, 5), bytesOfOne = bytesOf(told, 0xf00);
        for (quint64 picture = 0; picture < run.Number(4); ++picture) {
            const auto size =
                told & 0x200 ? run.Number(first + picture * bytesOfOne + bytesOf(told, 0x100)) : usualSize;
            Look(at, size);
            at += size;
        }
    }
    return true;
}

// One part of a WebM: a name, a size, the content.
struct Element
{
    enum Name : quint64
    {
        Segment = 0x18538067,
        Info = 0x1549a966,
        Length = 0x4489,
        Index = 0x1c53bb6b,
        Tracks = 0x1654ae6b,
        Track = 0xae,
        TrackNumber = 0xd7,
        Kind = 0x86,
        Head = 0x63a2,
        Packing = 0x6d80,
        Cluster = 0x1f43b675,
        Time = 0xe7,
        Group = 0xa0,
        Block = 0xa1,
        Duration = 0x9b,
        Reference = 0xfb,
        SimpleBlock = 0xa3
    };
    quint64 name;
    QByteArrayView content;
    qsizetype head;
    bool isEndless; // nobody knows how long a live film will be
};

// Reads a number whose first bits tell how many bytes it has.
quint64 ReadNumber(QByteArrayView& in, bool withFirstBits)
{
    const auto first = in.isEmpty() ? 0u : uchar(in.front());
    const auto length = std::countl_zero(uchar(first)) + 1;
    if (length > 8 || length > in.size())
        FailToRead();
    quint64 number = withFirstBits ? first : first & (0xffu >> length);
    for (int i = 1; i < length; ++i)
        number = number << 8 | uchar(in[i]);
    in = in.sliced(length);
    return number;
}

Element ReadElement(QByteArrayView in)
{
    auto rest = in;
    const auto name = ReadNumber(rest, true);
    const auto bytesBefore = rest.size();
    const auto size = ReadNumber(rest, false);
    const bool isEndless = size == (1ull << 7 * (bytesBefore - rest.size())) - 1;
    if (!isEndless && size > quint64(rest.size()))
        FailToRead();
    return {name, isEndless ? rest : rest.first(qsizetype(size)), in.size() - rest.size(), isEndless};
}

std::map<quint64, QByteArrayView> ReadParts(QByteArrayView in)
{
    std::map<quint64, QByteArrayView> parts;
    while (!in.isEmpty()) {
        const auto part = ReadElement(in);
        parts[part.name] = part.content;
        in = in.sliced(part.head + part.content.size());
    }
    return parts;
}

qint64 ToNumber(QByteArrayView bytes)
{
    quint64 number = 0;
    for (const char byte : bytes)
        number = number << 8 | uchar(byte);
    return qint64(number);
}

class WebmFilm : FilmFile
{
public:
    explicit WebmFilm(QByteArray& film) : FilmFile(film) {}
    FilmPictures Take();

private:
    void Remove(QByteArrayView whole);
    bool TakeTrack(QByteArrayView track);
    bool TakeBlock(QByteArrayView block);
    void TellLength();

    qint64 _track = 0, _time = 0;
    QByteArrayView _length;
    std::vector<double> _times; // of the pictures
};

FilmPictures WebmFilm::Take()
{
    const auto head = ReadElement(_film);
    const auto segment = ReadElement(QByteArrayView(_film).sliced(head.head + head.content.size()));
    if (segment.name != Element::Segment)
        FailToRead();
    auto rest = segment.content;
    _film.truncate(rest.end() - _film.cbegin());
    for (std::vector ends{rest.end()}; !rest.isEmpty();) {
        while (rest.begin() == ends.back())
            ends.pop_back();
        const auto whole = rest.first(ends.back() - rest.begin());
        const auto [name, content, head, isEndless] = ReadElement(whole);
        rest = rest.sliced(head);
        switch (name) {
        case Element::Tracks:
        case Element::Cluster:
        case Element::Group: // what is in them comes next
            if (!isEndless)
                ends.push_back(content.end());
            continue;
        case Element::Block:
        case Element::SimpleBlock:
            if (!TakeBlock(content))
                Remove(whole.first(head + content.size()));
            break;
        case Element::Info: _length = ReadParts(content)[Element::Length]; break;
        case Element::Time: _time = ToNumber(content); break;
        case Element::Index:
        case Element::Duration:
        case Element::Reference: break;
        default:
            if (name != Element::Track || !_pictures.IsEmpty() || !TakeTrack(content))
                Remove(whole.first(head + content.size()));
        }
        rest = rest.sliced(content.size());
    }
    TellLength();
    return _pictures;
}

// The film lasts as long as its pictures, not as its sound.
void WebmFilm::TellLength()
{
    if (_times.size() < 2)
        return;
    const auto [first, last] = std::ranges::minmax(_times);
    const double length = (last - first) * double(_times.size()) / double(_times.size() - 1);
    if (_length.size() == sizeof(double))
        qToBigEndian(length, Place(_length));
    else if (_length.size() == sizeof(float))
        qToBigEndian(float(length), Place(_length));
}

// Puts one empty element in its place, which players skip.
void WebmFilm::Remove(QByteArrayView whole)
{
    Empty(whole);
    auto* place = Place(whole);
    const auto bytesOfSize = std::min<qsizetype>(whole.size() - 1, 8);
    auto size = quint64(whole.size() - 1 - bytesOfSize) | 1ull << 7 * bytesOfSize;
    *place = char(0xec);
    for (auto i = bytesOfSize; i > 0; --i, size >>= 8)
        place[i] = char(size);
}

bool WebmFilm::TakeTrack(QByteArrayView track)
{
    auto parts = ReadParts(track);
    if (parts.contains(Element::Packing) || !_pictures.AddKind(parts[Element::Kind], parts[Element::Head]))
        return false;
    _track = ToNumber(parts[Element::TrackNumber]);
    return true;
}

bool WebmFilm::TakeBlock(QByteArrayView block)
{
    constexpr int time = 2, flags = 1, manyInOne = 6;
    if (_pictures.IsEmpty())
        FailToShow();
    if (qint64(ReadNumber(block, false)) != _track || block.size() <= time + flags)
        return false;
    if (block[time] & manyInOne)
        FailToRead();
    _times.push_back(double(_time) + qFromBigEndian<qint16>(block.data()));
    const auto picture = block.sliced(time + flags);
    Look(quint64(picture.data() - _film.constData()), quint64(picture.size()));
    return true;
}

bool IsWebm(const QByteArray& bytes)
{
    return bytes.startsWith("\x1a\x45\xdf\xa3");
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

QByteArray OnlyPictures(QByteArray film)
{
    if (!BeginsLikeFilm(film))
        throw FilmError("this is no film");
    const auto most = ContentBudget::FilmPixels(film.size());
    const auto pictures = IsWebm(film) ? WebmFilm(film).Take() : Mp4Film(film).Take();
    if (pictures.IsEmpty())
        FailToShow();
    if (pictures.Pixels() > most)
        throw TooLargeFilmError("the film's pictures are too large");
    return film;
}

} // namespace Code
