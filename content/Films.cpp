/*
 * Strips a film down to one track of pictures. OnlyPictures looks at the first bytes, lets Mp4Film
 * or MatroskaFilm walk the bytes, and both hand each picture with its time in milliseconds to a
 * PlainFilm, whose Finish gives the result. The first track that PlainFilm's Begin accepts is the
 * one that is read. Both readers work on views into the caller's bytes, so these must outlive
 * them. Sizes that don't fit end in FilmError. ReadLook goes the other way and takes turn, aspect
 * and beginning out of a finished Matroska file.
 */
#include "content/Films.h"

#include "content/Matroska.h"
#include "content/PlainFilm.h"

#include <QtEndian>

namespace Code {

namespace {

[[noreturn]] void FailToRead()
{
    throw FilmError("the film is damaged");
}

struct Box
{
    QByteArrayView name, content;
    // How many bytes stand before the content, 8 or 16. Mp4Film::Read needs it to get from the
    // content back to where the box begins.
    qsizetype head;
};

// An MP4 consists of boxes, which may hold further boxes. Each has a size, a name and its content.
std::vector<Box> ReadBoxes(QByteArrayView in)
{
    std::vector<Box> boxes;
    while (in.size() >= 8) {
        // A size counts its own head: 16 means 8 bytes of head and 8 of content. The value 1 says
        // that the real size follows the name in eight bytes.
        quint64 size = qFromBigEndian<quint32>(in.data()), head = 8;
        if (size == 1 && in.size() >= 16)
            size = qFromBigEndian<quint64>(in.data() + 8), head = 16;
        if (size == 0)
            size = quint64(in.size()); // to the end
        // A size below its head would also keep the loop from moving on. Fewer than 8 bytes left
        // over at the end are ignored.
        if (size < head || size > quint64(in.size()))
            FailToRead();
        const auto whole = in.first(qsizetype(size));
        boxes.push_back({in.sliced(4, 4), whole.sliced(qsizetype(head)), qsizetype(head)});
        in = in.sliced(whole.size());
    }
    return boxes;
}

// Goes down one level for each name and takes the first box so called. Where one is missing, the
// view becomes empty and stays so, and a Table of it reads as zeros: callers needn't check each
// step.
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
    // The number of rows that the table claims, but no more than its bytes could hold, so a false
    // claim can't make a loop run for billions of rounds. The 8 bytes of head aren't deducted; a
    // row too many reads as zeros.
    quint64 Count(int bytesOfOne) const { return std::min(Number(4), quint64(bytes.size() / bytesOfOne)); }
    bool IsLong() const { return Number(0) >> 24 == 1; } // its times take eight bytes
};

// A table that tells how many pictures in a row have which number.
class Rows
{
public:
    explicit Rows(QByteArrayView table) : _table{table} {}
    qint32 Next()
    {
        // Row 0 is the table's head, so the first real row is 1, at byte 8. Rows (2, 100) and (1,
        // 50) give 100, 100, 50, and then 50 for as long as one asks. Without a table it gives 0.
        while (_left == 0 && _row < _table.Count(8))
            _left = _table.Number(8 * ++_row);
        _left -= _left > 0;
        return qint32(_table.Number(8 * _row + 4));
    }

private:
    Table _table;
    quint64 _row = 0, _left = 0;
};

class Mp4Film
{
public:
    explicit Mp4Film(QByteArrayView film) : _film(film), _plain(film.size()) {}
    PlainFilm Read();
    bool IsSpliced() const { return _isSpliced; }

private:
    void ReadTrack(QByteArrayView track);
    void ReadPictures(QByteArrayView tables);
    quint64 ReadPiece(QByteArrayView piece, quint64 begin, quint64 last);
    void ReadCuts(const Table& cuts);
    void Add(quint64 at, quint64 size, qint32 delay);

    QByteArrayView _film;
    PlainFilm _plain;
    // The id of the chosen track, and how many pictures all pieces together have told of so far,
    // those of other tracks included.
    quint64 _track = 0, _samples = 0;
    std::map<quint64, Table> _usual;    // what is so of each track's samples where nothing else is told
    // Where the next picture is decoded, in units of the track. When it is seen, its delay comes
    // on top.
    double _time = 0, _second = 1;      // so many units last a second
    double _begin = 0, _end = HUGE_VAL; // what is cut off lies before and behind
    bool _isOver = false, _isSpliced = false;
};

// Works only once, as it moves the film out; IsSpliced tells something only afterwards. Pieces
// ("moof") count once a track was chosen, so their "moov" must come before them.
PlainFilm Mp4Film::Read()
{
    for (const auto& [name, content, head] : ReadBoxes(_film)) {
        // Places in a piece are counted from the first byte of its "moof", head included. `end`
        // goes from one track's part to the next, whose data may follow directly.
        const auto begin = quint64(content.data() - head - _film.data());
        auto end = begin;
        for (const auto& box : ReadBoxes(name == "moov" || name == "moof" ? content : QByteArrayView()))
            if (box.name == "trak" && !_plain.HasBegun())
                ReadTrack(box.content);
            else if (box.name == "traf" && _plain.HasBegun())
                end = ReadPiece(box.content, begin, end);
        for (const auto& box : ReadBoxes(Find(name == "moov" ? content : QByteArrayView(), {"mvex"})))
            if (const Table usual{box.content}; box.name == "trex")
                _usual[usual.Number(4)] = usual;
    }
    return std::move(_plain);
}

// The numbers stand at fixed places; what else is known follows in boxes.
FilmKind ReadKind(const Box& box)
{
    using namespace Matroska;
    static const std::map<QByteArrayView, QByteArray> names{
        {"vp08", "V_VP8"}, {"vp09", "V_VP9"}, {"avc1", "V_MPEG4/ISO/AVC"}, {"avc3", "V_MPEG4/ISO/AVC"}};
    const auto name = names.find(box.name);
    if (name == names.end())
        return {};
    // The fixed fields take 78 bytes. Width and height share the four bytes at 24: 0x07800438 is
    // 1920 by 1080.
    const auto parts = box.content.sliced(std::min<qsizetype>(78, box.content.size()));
    const auto head = Find(parts, {"avcC"}), colours = Find(parts, {"colr"});
    const Table pixel{Find(parts, {"pasp"})};
    const auto sides = Table{box.content}.Number(24);
    FilmKind kind{name->second, head.toByteArray(), {{Width, sides >> 16}, {Height, sides & 0xffff}}};
    // Only the ratio of the two matters: 720 by 576 with pixels of 16:15 becomes 11520 by 8640,
    // which is 4:3.
    if (pixel.Number(0) && pixel.Number(4))
        kind.shape[SeenWidth] = kind.shape[Width] * pixel.Number(0),
        kind.shape[SeenHeight] = kind.shape[Height] * pixel.Number(4);
    // Behind the four letters come three numbers of two bytes each, of which the lower byte is
    // taken.
    if (colours.startsWith("ncl") && colours.size() >= 10)
        kind.colours = {{Primaries, colours[5]}, {Brightness, colours[7]}, {Mixing, colours[9]},
            {Range, colours.back() < 0 ? 2 : 1}}; // its last byte has one bit for that
    return kind;
}

void Mp4Film::ReadTrack(QByteArrayView track)
{
    const auto tables = Find(track, {"mdia", "minf", "stbl"}), kinds = Find(tables, {"stsd"});
    const auto formats = ReadBoxes(kinds.sliced(std::min<qsizetype>(8, kinds.size())));
    const auto isFirst = [&](const Box& one) {
        return one.name == formats[0].name && one.content == formats[0].content;
    };
    // Begin gets one head for the whole track, so a track whose formats differ is passed over. As
    // nothing has begun then, the next track gets its turn.
    if (formats.empty() || !std::ranges::all_of(formats, isFirst))
        return;
    const Table head{Find(track, {"tkhd"})}, times{Find(track, {"mdia", "mdhd"})};
    auto kind = ReadKind(formats[0]);
    const auto matrix = head.IsLong() ? 52 : 40;
    const auto across = qint32(head.Number(matrix)), down = qint32(head.Number(matrix + 4));
    // The first two numbers of the matrix tell where the picture's upper edge points: across 0 and
    // down 1 is a turn by 90 degrees.
    kind.shape[Matroska::Turn] = down > 0 ? 90 : down < 0 ? 270 : across < 0 ? 180 : 0;
    if (!_plain.Begin(kind))
        return;
    _track = head.Number(head.IsLong() ? 20 : 12);
    // At least 1, since times are divided by it. It must be known before ReadCuts, and the cuts
    // before ReadPictures, because Add uses both.
    _second = std::max(1., double(times.Number(times.IsLong() ? 20 : 12)));
    ReadCuts({Find(track, {"edts", "elst"})});
    ReadPictures(tables);
}

// An editor may have cut off a beginning and an end, but left them in the file.
void Mp4Film::ReadCuts(const Table& cuts)
{
    constexpr quint64 nothing = 0xffffffff; // a time without pictures
    const Table film{Find(_film, {"moov", "mvhd"})};
    const auto second = double(film.Number(film.IsLong() ? 20 : 12));
    const int number = cuts.IsLong() ? 8 : 4, row = 2 * number + 4;
    // A row holds a length, a beginning and a speed of four bytes: 12 bytes in all, or 20 where
    // times are long.
    const auto read = [&](quint64 at) { return cuts.IsLong() ? cuts.Large(at) : cuts.Number(at); };
    bool isFirst = true;
    for (quint64 at = 8; at < 8 + row * cuts.Count(row); at += row) {
        const auto length = read(at), begin = read(at + number);
        if (quint32(begin) == nothing)
            continue;
        _begin = isFirst ? double(begin) : _begin;
        // Lengths are in units of the whole film, beginnings in those of the track: 3000 at 1000 a
        // second are 270000 at 90000 a second. A length of 0 means up to the end.
        const auto end = length && second > 0 ? double(begin) + double(length) / second * _second : HUGE_VAL;
        // Only one stretch can be kept, from the first beginning to the last end. A part that
        // begins more than a tenth of a second away from the end so far therefore marks the film
        // as spliced.
        _isSpliced |= !isFirst && std::abs(double(begin) - _end) > _second / 10;
        // The first end replaces the infinite one; the larger of both would stay infinite.
        _end = std::exchange(isFirst, false) ? end : std::max(_end, end);
    }
}

// One table tells where rows of pictures begin, one how many stand in a row, from which row on, others their sizes and
// times.
void Mp4Film::ReadPictures(QByteArrayView tables)
{
    const Table near{Find(tables, {"stco"})}, far{Find(tables, {"co64"})}, counts{Find(tables, {"stsc"})},
        sizes{Find(tables, {"stsz"})};
    Rows lengths(Find(tables, {"stts"})), delays(Find(tables, {"ctts"}));
    const auto all = sizes.Number(8);
    // Only one of the two tables of places is expected, and a missing one counts 0 rows.
    for (quint64 row = 0, kind = 0, picture = 0; row < near.Count(4) + far.Count(8); ++row) {
        // Rows in "stsc" are counted from 1 and hold until the next one begins: (1, 3) and (4, 1)
        // mean three pictures in each of the rows 1 to 3, and one in each from the fourth on.
        while (kind + 1 < counts.Count(12) && counts.Number(8 + 12 * (kind + 1)) <= row + 1)
            ++kind;
        auto at = far.bytes.isEmpty() ? near.Number(8 + 4 * row) : far.Large(8 + 8 * row);
        for (auto left = counts.Number(12 + 12 * kind); left > 0 && picture < all; --left, ++picture) {
            // A size in the head holds for all pictures; 0 there means that each has its own.
            const auto size = sizes.Number(4) ? sizes.Number(4) : sizes.Number(12 + 4 * picture);
            Add(at, size, delays.Next());
            _time += lengths.Next();
            at += size;
        }
    }
}

// Films may come in pieces that each tell of their own pictures. Flags say what is told. Gives the end of its data,
// where those of the next track begin unless it says something else.
quint64 Mp4Film::ReadPiece(QByteArrayView piece, quint64 begin, quint64 last)
{
    const Table head{Find(piece, {"tfhd"})}, time{Find(piece, {"tfdt"})};
    const auto track = head.Number(4);
    const auto usual = _usual[track];
    // Fields that aren't told take no room, so a field's place depends on the flags before it.
    // With flags 0x1a the size lies behind two fields of four bytes, 8 bytes further.
    const auto bytesOf = [](quint64 flags, quint64 which) { return 4 * quint64(std::popcount(flags & which)); };
    const auto flags = head.Number(0);
    const bool tellsBegin = flags & 1, tellsLength = flags & 8, tellsSize = flags & 0x10, isCounted = flags & 0x20000;
    const auto rest = 8 + 8 * tellsBegin;
    const auto usualLength = tellsLength ? head.Number(rest + bytesOf(flags, 2)) : usual.Number(12);
    const auto usualSize = tellsSize ? head.Number(rest + bytesOf(flags, 0x0a)) : usual.Number(16);
    // Without a time of its own, a piece goes on where the last one ended.
    if (track == _track && !time.bytes.isEmpty())
        _time = double(time.IsLong() ? time.Large(4) : time.Number(4));
    begin = tellsBegin ? head.Large(8) : isCounted ? begin : last;
    auto at = begin;
    for (const auto& box : ReadBoxes(piece)) {
        const Table run{box.name == "trun" ? box.content : QByteArrayView()};
        const auto told = run.Number(0);
        // The offset may be negative. A run without one follows the run before it.
        if (told & 1)
            at = begin + quint64(qint32(run.Number(8)));
        auto row = 8 + bytesOf(told, 5);
        for (quint64 sample = 0; sample < run.Number(4); ++sample, row += bytesOf(told, 0xf00)) {
            // Rows may have no bytes at all, so a tiny box could claim billions of pictures. No
            // film has more of them than bytes.
            if (++_samples > quint64(_film.size()))
                FailToRead();
            const auto size = told & 0x200 ? run.Number(row + bytesOf(told, 0x100)) : usualSize;
            if (track == _track) {
                Add(at, size, told & 0x800 ? qint32(run.Number(row + bytesOf(told, 0x700))) : 0);
                _time += double(told & 0x100 ? run.Number(row) : usualLength);
            }
            // Also for other tracks, since the next one's data may begin where theirs end.
            at += size;
        }
    }
    return at;
}

void Mp4Film::Add(quint64 at, quint64 size, qint32 delay)
{
    const auto all = quint64(_film.size());
    // Compared this way round because at + size could overflow.
    if (at > all || size > all - at)
        FailToRead();
    // Once one lies behind the end, all that follow stay out too. Those before the beginning are
    // kept, with times below 0, as later ones are built on them.
    _isOver |= _time + delay >= _end; // what is decoded later may need this one
    if (!_isOver)
        _plain.Add(_film.sliced(qsizetype(at), qsizetype(size)), 1000 * (_time + delay - _begin) / _second);
}

// One part of a Matroska film: a name, a size, the content.
struct Element
{
    int name;
    QByteArrayView content;
    qsizetype head;
};

// Reads a number whose first bits tell how many bytes it has.
quint64 ReadNumber(QByteArrayView& in, bool withFirstBits)
{
    const auto first = in.isEmpty() ? 0u : uchar(in.front());
    // The zeros in front count the further bytes: 0x40 0x02 has one zero, so two bytes, and is 2
    // without its first bits, 0x4002 with them. Empty input gives a length of 9 and fails.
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
    auto size = ReadNumber(rest, false);
    // All bits set means an unknown size, such as 127 in one byte; the element then reaches to the
    // end of what holds it.
    if (size == (1ull << 7 * (bytesBefore - rest.size())) - 1) // nobody knew how long a live film would be
        size = quint64(rest.size());
    if (size > quint64(rest.size()))
        FailToRead();
    // Longer names are capped rather than cut, so that they can't turn into a known one.
    return {int(std::min<quint64>(name, INT_MAX)), rest.first(qsizetype(size)), in.size() - rest.size()};
}

std::map<int, QByteArrayView> ReadParts(QByteArrayView in)
{
    std::map<int, QByteArrayView> parts;
    while (!in.isEmpty()) {
        const auto part = ReadElement(in);
        // Of several parts with one name the last counts.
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

// Behind a zero there is none of it any more: some programs end it with one.
QByteArray ToText(QByteArrayView bytes)
{
    const auto end = bytes.indexOf('\0');
    return (end < 0 ? bytes : bytes.first(end)).toByteArray();
}

std::map<int, qint64> ReadNumbers(QByteArrayView in, std::initializer_list<int> names)
{
    std::map<int, qint64> numbers;
    for (const auto& [name, bytes] : ReadParts(in))
        if (std::ranges::find(names, name) != names.end())
            numbers[name] = ToNumber(bytes);
    return numbers;
}

class MatroskaFilm
{
public:
    explicit MatroskaFilm(QByteArrayView film) : _film(film), _plain(film.size()) {}
    PlainFilm Read();

private:
    void ReadTrack(QByteArrayView track);
    void ReadBlock(QByteArrayView block);

    QByteArrayView _film;
    PlainFilm _plain;
    quint64 _track = 0;
    double _time = 0, _unit = 1; // which lasts so many milliseconds
    double _begin = 0;           // in milliseconds: what comes before that isn't seen
};

PlainFilm MatroskaFilm::Read()
{
    using namespace Matroska;
    const auto head = ReadElement(_film);
    const auto segment = ReadElement(_film.sliced(head.head + head.content.size()));
    if (segment.name != Segment)
        FailToRead();
    for (auto rest = segment.content; !rest.isEmpty();) {
        const auto [name, content, head] = ReadElement(rest);
        const bool isOpened = name == Tracks || name == Cluster || name == Group; // what is in them comes next
        // Of an opened element only the head is skipped, so its children come up in this same
        // loop. That also finds the next cluster where the size of the former was unknown.
        rest = rest.sliced(head + (isOpened ? 0 : content.size()));
        if (name == Info) {
            if (const auto units = ReadNumbers(content, {NanosecondsOfOne}); !units.empty())
                _unit = double(units.begin()->second) / 1e6;
        } else if (name == Track && !_plain.HasBegun())
            ReadTrack(content);
        else if (name == Time)
            _time = double(ToNumber(content));
        else if (name == Block || name == SimpleBlock)
            ReadBlock(content);
    }
    return std::move(_plain);
}

void MatroskaFilm::ReadTrack(QByteArrayView track)
{
    using namespace Matroska;
    auto parts = ReadParts(track);
    const auto shape = parts[Shape];
    // ReadBlock hands on the bytes as they stand, so a track with Packing is passed over.
    if (!parts.contains(Packing) &&
        _plain.Begin({ToText(parts[Kind]), parts[Head].toByteArray(),
            ReadNumbers(shape, {Width, Height, SeenWidth, SeenHeight, Turn}),
            ReadNumbers(ReadParts(shape)[Colours], {Mixing, Range, Brightness, Primaries})}))
        _track = quint64(ToNumber(parts[TrackNumber])), _begin = double(ToNumber(parts[Unseen])) / 1e6;
}

void MatroskaFilm::ReadBlock(QByteArrayView block)
{
    constexpr int time = 2, flags = 1, manyInOne = 6;
    // ReadNumber cuts the track's number off the block, so the size must be compared after it. A
    // block without content is left out.
    if (!_plain.HasBegun() || ReadNumber(block, false) != _track || block.size() <= time + flags)
        return;
    if (block[time] & manyInOne)
        FailToRead();
    // The block's time is signed and counts from its cluster's: 5000 and -40 give 4960 units.
    _plain.Add(block.sliced(time + flags), _unit * (_time + qFromBigEndian<qint16>(block.data())) - _begin);
}

bool IsMatroska(const QByteArray& bytes)
{
    return bytes.startsWith("\x1a\x45\xdf\xa3");
}

bool BeginsLikeFilm(const QByteArray& bytes)
{
    return IsMatroska(bytes) || bytes.mid(4, 4) == "ftyp";
}

} // namespace

bool IsSpliced(const QByteArray& film)
{
    if (IsMatroska(film) || !BeginsLikeFilm(film))
        return false;
    Mp4Film mp4(film);
    mp4.Read();
    return mp4.IsSpliced();
}

FilmLook ReadLook(const QString& path)
{
    using namespace Matroska;
    QFile file(path);
    // A file that can't be opened or mapped gives an empty view, and so a look of zeros.
    const auto* bytes = file.open(QFile::ReadOnly) ? file.map(0, file.size()) : nullptr;
    try {
        QByteArrayView part(bytes, bytes ? file.size() : 0);
        for (const int name : {Segment, Tracks, Track})
            part = ReadParts(part)[name];
        auto shape = ReadNumbers(ReadParts(part)[Shape], {Width, Height, SeenWidth, SeenHeight, Turn});
        const auto ratio = [&](int width, int height) { return double(shape[width]) / double(shape[height]); };
        const auto aspect = ratio(SeenWidth, SeenHeight);
        // The negation also catches a missing shape, where 0 / 0 is no number. Differences under
        // one percent count as rounding.
        const bool isSquare = !(aspect > 0) || std::abs(aspect / ratio(Width, Height) - 1) < 0.01;
        // A quarter turn swaps the sides: 4:3 at 90 degrees becomes 0.75.
        return {.turn = int(shape[Turn]),
            .aspect = isSquare ? 0 : std::clamp(shape[Turn] % 180 ? 1 / aspect : aspect, 0.1, 10.),
            .begin = ReadNumbers(part, {Unseen})[Unseen] / 1'000'000};
    } catch (const FilmError&) {
        return {};
    }
}

bool BeginsLikeMedia(const QByteArray& bytes)
{
    const QByteArray beginnings[] = {"RIFF", "\x89PNG", "\xff\xd8", "ID3", "OggS", "fLaC"};
    // Sound without a tag begins with eleven set bits. A JPEG's second byte, 0xd8, is below 0xe0.
    const bool isMp3 = bytes.size() > 1 && uchar(bytes[0]) == 0xff && uchar(bytes[1]) >= 0xe0;
    return isMp3 || BeginsLikeFilm(bytes) ||
           std::ranges::any_of(beginnings, [&](const QByteArray& one) { return bytes.startsWith(one); });
}

QByteArray OnlyPictures(const QByteArray& film)
{
    if (!BeginsLikeFilm(film))
        throw FilmError("this is no film");
    auto plain = IsMatroska(film) ? MatroskaFilm(film).Read() : Mp4Film(film).Read();
    if (!plain.HasBegun())
        throw FilmKindError("the film has no pictures in H.264, VP8 or VP9");
    return plain.Finish();
}

} // namespace Code
